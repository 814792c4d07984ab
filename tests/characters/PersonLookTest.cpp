/*
 * Checks which pictures make up a person, on a slide and in the wardrobe. The fixture holds one
 * character with items, a saved look, points and a slide, and WhoItIs joins them into a Person
 * anew for each question, so a test only changes the fields. The fixture also plays two roles
 * itself: it answers what the main character wears and what is selected in the wardrobe. Looks are
 * compared as picture names in drawing order, which makes a wrong order fail as well as a wrong
 * picture.
 */
#include "characters/PersonLook.h"
#include "characters/IWardrobeSelection.h"
#include "story/model/SlideModel.h"
#include "tests/story/StoryRules.h"

using namespace Code;
using namespace testing;

namespace {

template <class T>
void Add(std::vector<Shared<T>>& items, T item)
{
    items.push_back(std::make_shared<T>(std::move(item)));
}

// Over an item lies a picture, while a mark is set or a costume is worn.
std::vector<SlideGroupModel> Overlay(const QString& picture, int mark, int costume = 0)
{
    auto layer = std::make_shared<SlideLayerModel>();
    layer->ResolvedPath = picture;
    ConditionModel condition({.charId = mark, .operation = "eq", .points = 1});
    if (mark != 0)
        layer->Conditions = {condition};
    if (costume != 0)
        layer->MainWardrobeCondition.emplace().Costumes = {costume};
    SlideGroupModel group;
    group.Layers = {layer};
    return {group};
}

// Bodies 1 to 3, calm and glad faces for the skins 91 and 92, makeup 8 for the first skin's calm face only. Pictures
// are named for their items.
struct PersonLookTest : StoryRulesTest, IMainCharacterWornItems, IWardrobeSelection
{
    // Ids under which SetPoints stores points and conditions look them up. None may be 0, which
    // Overlay takes for no mark.
    static constexpr int Soot = 120, Rain = 111, Shock = 119;

    std::shared_ptr<StoryModel> story = MakeStory(1);
    std::shared_ptr<CharacterModel> character = std::make_shared<CharacterModel>();
    CompositeCharacterRelatedModels looks{.Character = character};
    Person::SavedLook saved;
    SlideModel slide;
    std::map<WardrobeButtonType, int> selected;
    WardrobeButtonType tab = WardrobeButtonType::Costumes;

    PersonLookTest()
    {
        story->hasChoiceAppearance = story->supportsMakeup = story->supportsAccessories = true;
        story->supportsCharactersWardrobe = true;
        character->Id = 11;
        character->Main = character->SupportsWardrobe = true;
        character->DefaultAppearance = 91;
        Add(looks.Bodies, BodyModel{.id = 1, .main = true, .images = {{"body", 100}}, .variant = 1});
        Add(looks.Bodies, BodyModel{.id = 2, .images = {{"dark_body", 100}}, .variant = 1});
        Add(looks.Bodies, BodyModel{.id = 3, .images = {{"dark_round_body", 100}}, .variant = 2});
        Add(looks.Faces, EmotionModel{.id = 11, .images = {{"calm", 400}}, .main = true, .emotion = 1});
        Add(looks.Faces, EmotionModel{.id = 12, .images = {{"glad", 400}}, .emotion = 2});
        Add(looks.Faces, EmotionModel{.id = 21, .images = {{"dark_calm", 400}}, .emotion = 1});
        Add(looks.Faces, EmotionModel{.id = 22, .images = {{"dark_glad", 400}}, .emotion = 2});
        // Has the same emotion as face 11, and that is how makeup finds it: from calm (1) with
        // makeup 8 to this face. There is none for emotion 2, so a glad face stays unpainted.
        Add(looks.Faces, EmotionModel{.id = 18, .images = {{"painted_calm", 400}}, .emotion = 1, .makeupId = 8});
        for (const auto& [id, name] : {std::pair(31, "coat"), {32, "gown"}}) {
            CompositeCostumeModel costume;
            costume.Id = id, costume.main = id == 31, costume.images = {{name, 300}};
            Add(looks.Costumes, costume);
        }
        CompositeCostumeModel hair;
        hair.Id = 61, hair.main = true, hair.images = {{"hair", 600}};
        Add(looks.HairStyles, hair);
        AccessoryModel mask;
        mask.Id = 71, mask.Images = {{"mask", 700}};
        Add(looks.Accessories.emplace(), mask);
        MakeupModel makeup;
        makeup.Id = 8;
        Add(looks.MakeupModels.emplace(), makeup);
        AppearanceModel light, dark;
        light.Id = 91, light.BodyList = {1}, light.FaceList = {11, 12, 18}, light.Main = true;
        // Body 3 is listed first on purpose. Without a condition on the variant the look must be
        // body 2, so simply taking the first of the list would fail.
        dark.Id = 92, dark.BodyList = {3, 2}, dark.FaceList = {21, 22};
        Add(looks.AllAppearances.emplace(), light);
        // The list exists by now; another emplace would throw away the first skin.
        Add(*looks.AllAppearances, dark);
        looks.WardrobeAppearances = looks.AllAppearances;

        character->TorsoGroup[1] = Overlay("soot", Soot);
        character->CostumeGroup[32] = Overlay("wet_gown", Rain);
        // The gown's own picture shows only at 0 points of Rain, and its wet overlay only at 1. At
        // 2 points neither does, and the item is hidden altogether.
        character->OutfitRootConditions[32] = {ConditionModel({.charId = Rain, .operation = "eq", .points = 0})};
        character->HairGroup[61] = Overlay("tiara", 0, 32);

        slide.character.id = 11;
        // The cases reach these parts by index: 0 body, 1 face, 2 costume, 3 hair. Costume 39 and
        // hair 69 are not among the character's items, so their pictures can come only from the
        // slide. Face 12 makes the usual look a glad one.
        slide.character.bodyParts = {{CharacterLayerEnum::Body, {1, {{"slide_body", 100}}}},
            {CharacterLayerEnum::Emotion, {12, {{"slide_face", 400}}}},
            {CharacterLayerEnum::Costume, {39, {{"slide_clothes", 300}}}},
            {CharacterLayerEnum::HairStyle, {69, {{"slide_hair", 600}}}}};
    }
    // Conditions on the main character's clothes are answered from the same saved look, so saving
    // costume 32 is enough to bring out the tiara.
    std::optional<int> GetFromSaveOrDefault(WornItemKind kind, bool) const override
    {
        return WhoItIs().GetWornId(kind);
    }
    Person WhoItIs() const { return {looks, saved, {relations, this, nullptr, *story, 10}}; }

    Shared<CharacterModel> Character() const override { return character; }
    std::optional<WardrobeButtonType> CurrentTab() const override { return tab; }
    bool IsButtonActive(WardrobeButtonType button) const override { return selected.contains(button); }
    // Id 0 stands for an active button with nothing selected and gives null. A button that isn't
    // in the map makes at() throw, so IsButtonActive has to be asked first.
    Shared<BaseWardrobeItemModel> SelectedModel(WardrobeButtonType button) const override
    {
        auto item = std::make_shared<BaseWardrobeItemModel>();
        item->Id = selected.at(button);
        return item->Id == 0 ? nullptr : item;
    }

    static std::string Names(const PersonLayers& look)
    {
        QStringList names;
        for (const auto* kind : look.Kinds())
            for (const auto& image : *kind)
                names << image.ImagePath;
        return names.join(' ').toStdString();
    }
};

TEST_F(PersonLookTest, OnASlideFollowsConditionsAndWhatIsWorn)
{
    // Turns the hero into somebody else who can still be dressed but has no choice of skin.
    const auto friendly = [this] {
        character->Main = false;
        character->DefaultAppearance = 0;
        looks.WardrobeAppearances.reset();
    };
    struct Case
    {
        const char* what;
        std::function<void()> change;
        const char* look;
    };
    // Each case starts from the fixture's state and changes only what it names. With nothing
    // changed, the body, coat and hair are the defaults and the face is the slide's. Soot is tied
    // to body 1, yet it also shows on the hero's body 2 when the other skin is chosen.
    const std::vector<Case> cases{
        {"nothing saved", [] {}, "body coat glad hair"},
        {"a skin was chosen", [&] { saved.Appearance = 92; }, "dark_body coat dark_glad hair"},
        {"the chosen skin is gone", [&] { saved.Appearance = 99; }, "body coat glad hair"},
        {"the points choose the skin",
            [&] {
                saved.Appearance = 91;
                // The points win over the saved skin: 2 is at least 1, so 92 is shown although 91
                // is saved.
                character->ConditionsForAppearances = {
                    ConditionsForAppearanceModel({92, {{.charId = Shock, .operation = "ge", .points = 1}}})};
                SetPoints(Shock, 2);
            },
            "dark_body coat dark_glad hair"},
        {"soot", [&] { SetPoints(Soot, 1); }, "body soot coat glad hair"},
        {"soot on another skin", [&] { saved.Appearance = 92, SetPoints(Soot, 1); },
            "dark_body soot coat dark_glad hair"},
        {"a gown, with what belongs to it", [&] { saved.Costume = 32; }, "body gown glad hair tiara"},
        {"in the rain it is another", [&] { saved.Costume = 32, SetPoints(Rain, 1); }, "body wet_gown glad hair tiara"},
        {"the costume is gone", [&] { saved.Costume = 38; }, "body coat glad hair"},
        {"a mask", [&] { saved.Accessory = 71; }, "body coat glad hair mask"},
        {"no masks in this story", [&] { saved.Accessory = 71, story->supportsAccessories = false; },
            "body coat glad hair"},
        {"makeup", [&] { saved.Makeup = 8, slide.character.bodyParts[1].option.id = 11; },
            "body coat painted_calm hair"},
        {"makeup without a glad face", [&] { saved.Makeup = 8; }, "body coat glad hair"},
        {"makeup off for this slide",
            [&] { saved.Makeup = 8, slide.makeup_off = true, slide.character.bodyParts[1].option.id = 11; },
            "body coat calm hair"},
        {"makeup off for a friend who always has some",
            [&] {
                friendly();
                // A copy is changed, because the saved state below shares the items by pointer and
                // would not bring the old one back.
                auto own = *looks.MakeupModels->front();
                own.IsMain = true;
                Add(looks.MakeupModels.emplace(), own);
                // Face 11 is one that makeup 8 could paint, so the calm face shows that the
                // slide's switch works on makeup worn by default too.
                slide.makeup_off = true, slide.character.bodyParts[1].option.id = 11;
            },
            "body coat calm hair"},
        {"the slide forces clothes", [&] { saved.Costume = 32, slide.force_clothes = true; },
            "body slide_clothes glad slide_hair"},
        {"the slide undresses her",
            [&] { slide.force_clothes = true, slide.character.bodyParts[2].option.images.clear(); },
            "body glad slide_hair"},
        {"the slide forces body and face", [&] { saved.Appearance = 92, slide.force_appearance = true; },
            "slide_body coat slide_face hair"},
        {"a forced body without pictures",
            [&] { slide.force_appearance = true, slide.character.bodyParts[0].option = {5, {}}; },
            "body coat slide_face hair"},
        {"a forced body that is hidden now",
            [&] {
                saved.Appearance = 92, slide.force_appearance = true;
                // Body 4 has no pictures of its own, and at 2 points of Rain both the slide's
                // "round" and the overlay are hidden. The chosen skin's body steps in, and it is
                // body 2, although the hidden one has variant 2 like body 3. The forced face is
                // not affected.
                Add(looks.Bodies, BodyModel{.id = 4, .variant = 2});
                slide.character.bodyParts[0].option = {4, {{"round", 100}}};
                character->TorsoGroup[4] = Overlay("wet", Rain);
                character->TorsoRootConditions[4] = character->OutfitRootConditions[32];
                SetPoints(Rain, 2);
            },
            "dark_body coat slide_face hair"},
        {"a forced face that is hidden now",
            [&] {
                saved.Appearance = 92, slide.force_appearance = true;
                // Hidden in the same way as the body above. What steps in is the calm face of skin
                // 92, not its glad one, although the hidden face was glad.
                character->FaceGroup[12] = Overlay("wet", Rain);
                character->FaceRootConditions[12] = character->OutfitRootConditions[32];
                SetPoints(Rain, 2);
            },
            "slide_body coat dark_calm hair"},
        {"no body named where there is one skin",
            [&] { story->hasChoiceAppearance = false, slide.character.bodyParts.clear(); }, "body coat calm hair"},
        {"makeup where nobody chooses a skin",
            [&] { story->hasChoiceAppearance = false, saved.Makeup = 8, slide.character.bodyParts[1].option.id = 11; },
            "slide_body coat painted_calm hair"},
        {"makeup without a glad face where nobody chooses a skin",
            [&] { story->hasChoiceAppearance = false, saved.Makeup = 8; }, "slide_body coat slide_face hair"},
        {"makeup without a glad face for somebody without a skin",
            [&] {
                // Without skins no list narrows the faces, so face 22 is taken as the slide names
                // it. Makeup 8 has no glad face, and the plain one remains.
                looks.AllAppearances.reset(), looks.WardrobeAppearances.reset(), character->DefaultAppearance = 0;
                saved.Makeup = 8, slide.character.bodyParts[1].option.id = 22;
            },
            "body coat dark_glad hair"},
        {"forced hair, and other hair over it",
            [&] {
                // The saved gown still counts as worn under the slide's clothes, so hair 61 gets
                // its tiara. Over forced hair the overlay stands instead of the picture "long",
                // while hair of her own stays visible below it.
                saved.Costume = 32, slide.force_clothes = true;
                slide.character.bodyParts[3].option = {61, {{"long", 600}}};
            },
            "body slide_clothes glad tiara"},
        {"a mere voice", [&] { friendly(), character->SupportsWardrobe = false, slide.character.bodyParts.clear(); },
            ""},
        {"somebody whose face isn't named",
            [&] { friendly(), slide.character.bodyParts.erase(slide.character.bodyParts.begin() + 1); },
            "body coat calm hair"},
        {"somebody with nothing but clothes",
            [&] {
                // One named part is enough to give a body and a face by default, but no hair. With
                // no parts at all, as for the mere voice, nothing is drawn.
                friendly(), character->SupportsWardrobe = false;
                slide.character.bodyParts = {slide.character.bodyParts[2]};
            },
            "body slide_clothes calm"},
        {"her looks were not loaded", [&] { looks = {.Character = character}; },
            "slide_body slide_clothes slide_face slide_hair"},
        {"somebody with one skin", friendly, "body coat glad hair"},
        {"somebody who can't be dressed", [&] { friendly(), character->SupportsWardrobe = false; },
            "body slide_clothes glad slide_hair"},
        {"overlays of others aren't handed on",
            [&] {
                // The soot belongs to body 1 and the slide names body 2. The hero's soot goes
                // along to another body, a friend's doesn't.
                friendly(), SetPoints(Soot, 1);
                slide.character.bodyParts[0].option.id = 2;
            },
            "dark_body coat glad hair"},
    };
    // Copies the lists and settings but not the items behind the pointers, so a case may replace
    // or add items but must not change one in place.
    const auto before = std::tuple(looks, *character, *story, slide);
    for (const auto& [what, change, look] : cases) {
        SCOPED_TRACE(what);
        change();
        EXPECT_EQ(Names(LookOnSlide(WhoItIs(), slide)), look);
        // Assigns into the existing character and story, since other fields hold pointers to them.
        // The saved look and the points are not part of the copy and are reset separately.
        std::tie(looks, *character, *story, slide) = before;
        saved = {};
        for (const int mark : {Soot, Rain, Shock})
            SetPoints(mark, 0);
    }
}

TEST_F(PersonLookTest, InTheWardrobeShowsWhatIsSelected)
{
    using enum WardrobeButtonType;
    // Reads the fields at each call. The checks below build on one another, so their order
    // matters.
    const auto look = [this] { return Names(LookInWardrobe(WhoItIs(), *this, &slide)); };
    saved.Costume = 32;
    selected = {{Costumes, 0}};
    // The slide names a glad face, but the wardrobe shows the calm one.
    EXPECT_EQ(look(), "body gown calm hair tiara") << "nothing selected: what she wears";
    SetPoints(Soot, 1);
    EXPECT_THAT(look(), StartsWith("body soot"));
    story->hasChoiceAppearance = false;
    EXPECT_THAT(look(), StartsWith("body gown")) << "on slides nothing lies over that skin either";
    story->hasChoiceAppearance = true;
    SetPoints(Soot, 0);
    selected = {{Costumes, 31}, {Makeup, 8}, {Accessories, 71}};
    // The coat is only selected and the gown is still the saved costume, so the tiara, which asks
    // for what is worn, stays.
    EXPECT_EQ(look(), "body coat painted_calm hair tiara mask");
    selected[Appearances] = 92;
    tab = Appearances;
    EXPECT_EQ(look(), "dark_body coat dark_calm hair tiara mask") << "a skin is chosen without makeup";
    // The condition has no points to meet and asks for variant 2, which in skin 92 is body 3.
    character->ConditionsForBodyVariants = {ConditionsForBodyVariantModel({.body_type = 2})};
    EXPECT_THAT(look(), StartsWith("dark_round_body"));

    selected = {{Costumes, 31}};
    saved.Appearance = 92;
    character->Main = false;
    // The condition on the variant is still set from above, yet the body expected here is body 2.
    EXPECT_THAT(look(), StartsWith("dark_body coat")) << "where only clothes are offered the chosen skin stays";
    character->Main = true;
    saved.Appearance = 0;

    selected = {{Accessories, 71}};
    slide.force_clothes = true;
    EXPECT_THAT(look(), HasSubstr("slide_clothes")) << "the slide asks for a mask only";
    // On a slide, forced clothes without pictures leave her undressed; here the saved gown takes
    // their place.
    slide.character.bodyParts[2].option.images.clear();
    EXPECT_THAT(look(), HasSubstr("gown")) << "nobody is undressed there";
    // A costume selected by the player wins over the clothes that the slide forces.
    selected[Costumes] = 31;
    EXPECT_THAT(look(), HasSubstr("coat"));

    slide.character = {};
    // Copied before the list is cleared, as the item may not outlive it. No hair is main now, and
    // the one that is left must still be shown.
    auto hair = *looks.HairStyles.front();
    hair.main = false;
    looks.HairStyles.clear();
    Add(looks.HairStyles, hair);
    EXPECT_THAT(look(), HasSubstr("hair")) << "the default is gone";
}

} // namespace
