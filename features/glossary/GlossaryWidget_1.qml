import Game

// The glossary of “The Lamplighter”.
GlossaryPage {
    title: Localisation.text("Glossary.City")

    GlossaryCategoryItem {
        category: GlossaryCategoryItemBehaviour.Courtiers
        name: Localisation.text("Glossary.City.Townspeople")
    }
    GlossaryCategoryItem {
        category: GlossaryCategoryItemBehaviour.Governance
        name: Localisation.text("Glossary.City.Guild")
    }
    GlossaryCategoryItem {
        category: GlossaryCategoryItemBehaviour.EconomyAndGeography
        name: Localisation.text("Glossary.City.City")
    }
    GlossaryCategoryItem {
        category: GlossaryCategoryItemBehaviour.Politics
        name: Localisation.text("Glossary.City.TownHall")
    }
    GlossaryCategoryItem {
        category: GlossaryCategoryItemBehaviour.Culture
        name: Localisation.text("Glossary.City.Customs")
    }
    GlossaryCategoryItem {
        category: GlossaryCategoryItemBehaviour.Other
        name: Localisation.text("Glossary.City.Other")
    }
}
