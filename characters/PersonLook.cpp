/*
 * Works out which pictures a person's body, face, costume, hair and accessory are drawn from, on a
 * slide or in the wardrobe. A slide's look begins with the pictures that the slide names, and
 * Person's rules replace them where the story lets skins or clothes vary. The wardrobe puts the
 * selected items on a copy of the person and then draws through the same Choose. An empty list
 * means that nothing would be seen, and it is what sends the choice on to the next fallback.
 * Neither way changes the person or the slide.
 */
#include "characters/PersonLook.h"

#include "characters/IWardrobeSelection.h"
#include "characters/LookLists.h"
#include "platform/Log.h"
#include "story/model/SlideModel.h"

namespace Code {

namespace {

using Images = Person::Images;
using enum CharacterLayerEnum;

template <class T>
const Images& ImagesOf(const T& item)
{
    // The item types spell this field in two ways; the right one is picked while compiling, which
    // lets the templates below take them all.
    if constexpr (requires { item.Images; })
        return item.Images;
    else
        return item.images;
}

template <class T>
Images Draw(const Person& person, CharacterLayerEnum layer, const T* item)
{
    return item ? person.GetImages(layer, IdOf(*item), ImagesOf(*item)) : Images();
}

// What the slide names, without anything laid over it.
Images Plain(const SlideCharacterModel& character, CharacterLayerEnum layer)
{
    const auto* images = character.GetImagesByLayerOrNull(layer);
    return images ? *images : Images();
}

// What lies over the hero's forced hair is other hair: it takes its place.
Images DrawForced(const Person& person, CharacterLayerEnum layer, const LayerOptionsModel* own)
{
    if (own && layer == HairStyle && person.IsHero())
        if (auto overlays = person.GetImages(layer, own->id, {}); !overlays.empty())
            return overlays;
    return Draw(person, layer, own);
}

// The slide's own piece when it is forced, else the given one. Nobody goes without clothes or hair for want of one.
template <class T>
Images Choose(const Person& person, const SlideCharacterModel& character, CharacterLayerEnum layer, bool isForced,
    const Shared<T>& item)
{
    const auto* own = character.GetBodyPartByLayerOrNull(layer);
    // A forced piece that draws nothing is treated as if it weren't forced, and the given item
    // gets its turn.
    if (isForced)
        if (auto images = DrawForced(person, layer, own); !images.empty())
            return images;
    // A null accessory means that none is worn, so it draws nothing. For the other layers null
    // means that nothing was found, and the slide's own piece is drawn.
    return item || layer == Accessory ? Draw(person, layer, item.get()) : Draw(person, layer, own);
}

Shared<BodyModel> DefaultBody(const Person& person, const Shared<AppearanceModel>& appearance)
{
    // The story's body variant matters only with an appearance; without one the default body is
    // taken as it is.
    const auto mapped =
        appearance ? person.FindBody(*appearance, person.GetBodyVariantFromCharacterConditionsOrDefault()) : nullptr;
    return mapped ? mapped : person.GetDefaultBody();
}

Shared<EmotionModel> DefaultFace(
    const Person& person, const Shared<AppearanceModel>& appearance, const Shared<MakeupModel>& makeup)
{
    const auto calm = person.GetDefaultEmotion();
    // With neither an appearance nor makeup there is nothing to match, and the default face is
    // already the answer. If no match is found, that face is also what remains.
    const auto mapped = calm && (appearance || makeup) ? person.FindFace(appearance, *calm, makeup.get()) : nullptr;
    return mapped ? mapped : calm;
}

// Where the slide forces a body or a face that conditions hide, the hero has her default one.
bool IsDefaultDrawn(const Person& person, const SlideModel& slide)
{
    return person.IsHero() && slide.force_appearance;
}

// What the slide names may belong to another skin than the person's.
Shared<BodyModel> BodyOnSlide(const Person& person, const SlideModel& slide)
{
    const auto* own = slide.character.GetBodyPartByLayerOrNull(Body);
    // Under force_appearance Choose tries the slide's own body first, so for the hero this default
    // is drawn only when that one shows nothing.
    const auto body = IsDefaultDrawn(person, slide) ? person.GetDefaultBody()
                      : own                         ? FindById(person.Looks.Bodies, own->id)
                                                    : nullptr;
    if (!body) {
        Log::Error(QString("Body model not found with id %1!").arg(own ? own->id : 0));
        // Null isn't the end: Choose then tries the slide's own piece, and LookOnSlide gives a
        // default body to whoever must be seen.
        return nullptr;
    }
    const auto appearance = person.GetCurrentAppearance();
    // Keeps the variant of the body and changes the skin. If the slide names a body of variant 2
    // from appearance 1 and the person has appearance 3, the body of variant 2 in appearance 3 is
    // sought.
    const auto mapped = appearance ? person.FindBody(*appearance, body->variant) : nullptr;
    return mapped ? mapped : body;
}

Shared<MakeupModel> MakeupOnSlide(const Person& person, const SlideModel& slide)
{
    const auto& all = ListOf(person.Looks.MakeupModels);
    // The order decides between the flags. For the others makeup_off wins even over force_makeup.
    // For the hero force_makeup wins, and makeup_off alone gives her the main makeup, if there is
    // one, not a bare face.
    if (!person.Story.story.supportsMakeup || (slide.makeup_off && !person.IsHero()))
        return nullptr;
    if (slide.force_makeup)
        return FindWorn(all, slide.character.makeup_id);
    return slide.makeup_off ? FindMain(all) : person.GetMakeup();
}

Shared<EmotionModel> FaceOnSlide(const Person& person, const SlideModel& slide)
{
    const auto* own = slide.character.GetBodyPartByLayerOrNull(Emotion);
    const auto face = IsDefaultDrawn(person, slide) ? person.GetDefaultEmotion()
                      : own                         ? FindById(person.Looks.Faces, own->id)
                                                    : nullptr;
    if (!face) {
        Log::Error(QString("Emotion model not found with id %1!").arg(own ? own->id : 0));
        return nullptr;
    }
    const auto appearance = person.GetCurrentAppearance();
    const auto makeup = MakeupOnSlide(person, slide);
    // FindFace would take a null makeup as a wish for a bare face, and could replace a made-up
    // face that the slide names.
    if (!appearance && !makeup)
        return face;
    const auto mapped = person.FindFace(appearance, *face, makeup.get());
    return mapped ? mapped : face;
}

// Where nobody chooses a skin, the slide's own face stays, in the makeup that they wear.
Images MakeUp(const Person& person, const SlideModel& slide, const Images& plain)
{
    const auto* own = slide.character.GetBodyPartByLayerOrNull(Emotion);
    const auto face = own ? FindById(person.Looks.Faces, own->id) : nullptr;
    // A slide that forces the appearance keeps its face as it is, whatever makeup is worn.
    const auto makeup = face && !slide.force_appearance ? MakeupOnSlide(person, slide) : nullptr;
    if (!makeup || face->makeupId == makeup->Id)
        return plain;
    // Looks through all faces by emotion and makeup alone. For a face of emotion 2 in makeup 1,
    // worn makeup 4 gives the face of emotion 2 in makeup 4; if there is none, the slide's
    // pictures stay.
    const auto madeUp = FindFirst(person.Looks.Faces,
        [&](const EmotionModel& one) { return one.emotion == face->emotion && one.makeupId == makeup->Id; });
    return madeUp ? madeUp->images : plain;
}

// Of somebody who must be seen, whatever the story hides.
template <class T>
Images DrawAnyway(const Person& person, CharacterLayerEnum layer, const Shared<T>& item)
{
    // Conditions and overlays are applied only where the story has a choice of appearance. If that
    // leaves nothing, the item's own pictures are taken past the conditions; a null item still
    // gives an empty list.
    auto images = person.Story.story.hasChoiceAppearance ? Draw(person, layer, item.get()) : Images();
    return images.empty() && item ? ImagesOf(*item) : images;
}

// The others may be mere voices: then the slide gives them nothing to be drawn.
bool IsSeen(const Person& person, const SlideCharacterModel& character)
{
    return person.IsHero() || !character.bodyParts.empty();
}

// The default may be gone: in the wardrobe, where no slide says what else there is, people have the first that is free.
Shared<CompositeCostumeModel> OrFirstFree(const Shared<CompositeCostumeModel>& worn,
    const SlideCharacterModel& character, CharacterLayerEnum layer,
    const std::vector<Shared<CompositeCostumeModel>>& all)
{
    // When the slide names a piece for the layer, null is returned on purpose, because Choose then
    // draws that piece.
    if (worn || character.GetBodyPartByLayerOrNull(layer))
        return worn;
    return FindFirst(all, [](const CompositeCostumeModel& item) {
        return item.Price < 1 && !item.Excluded && !item.IsHidden && !item.Outfit.IsOutfit;
    });
}

// What is shown in the wardrobe, as if it were worn.
class TriedOn
{
public:
    TriedOn(const Person& person, const IWardrobeSelection& wardrobe) : _person(person), _wardrobe(wardrobe)
    {
        // Writes into the copy's saved ids, so the usual getters of Person find the selected items
        // as if they had been saved. The caller's Person stays as it was.
        PutOn(WardrobeButtonType::Costumes, _person.Saved.Costume);
        PutOn(WardrobeButtonType::Hairs, _person.Saved.HairStyle);
        PutOn(WardrobeButtonType::Accessories, _person.Saved.Accessory);
        PutOn(WardrobeButtonType::Makeup, _person.Saved.Makeup);
        // The skin is kept apart from the saved ids because GetCurrentAppearance passes over the
        // saved one where the story has conditions. Zero means that none is selected, and then the
        // current appearance holds.
        int chosen = 0;
        PutOn(WardrobeButtonType::Appearances, chosen);
        _appearance =
            chosen != 0 ? FindById(ListOf(person.Looks.AllAppearances), chosen) : person.GetCurrentAppearance();
    }
    const Person& Dressed() const { return _person; }

    Shared<BodyModel> Body() const { return DefaultBody(_person, _appearance); }
    Shared<EmotionModel> Face() const { return DefaultFace(_person, _appearance, Makeup()); }

private:
    void PutOn(WardrobeButtonType tab, int& worn) const
    {
        // With an inactive button or no selected item, the id that was there stays.
        if (const auto item = _wardrobe.IsButtonActive(tab) ? _wardrobe.SelectedModel(tab) : nullptr)
            worn = item->Id;
    }
    // A skin is chosen without any.
    Shared<MakeupModel> Makeup() const
    {
        if (!_person.Story.story.supportsMakeup)
            return nullptr;
        // On the appearances tab the main makeup replaces whatever is put on, and null is returned
        // if none is main.
        return _wardrobe.CurrentTab() == WardrobeButtonType::Appearances ? FindMain(ListOf(_person.Looks.MakeupModels))
                                                                         : _person.GetMakeup();
    }

    Person _person;
    const IWardrobeSelection& _wardrobe;
    Shared<AppearanceModel> _appearance;
};

} // namespace

PersonLayers LookOnSlide(const SlideCharacterModel& character)
{
    // The order must follow the fields of PersonLayers. They all have the same type, so swapped
    // layers would still compile.
    return {Plain(character, Body), Plain(character, Costume), Plain(character, Emotion), Plain(character, HairStyle),
        Plain(character, Accessory)};
}

PersonLayers LookOnSlide(const Person& person, const SlideModel& slide)
{
    const auto& story = person.Story.story;
    const auto& character = slide.character;
    // Whatever no step below replaces stays as the slide has it, such as the clothes of somebody
    // who can't be dressed.
    auto look = LookOnSlide(character);
    if (story.hasChoiceAppearance) {
        look.Body = Choose(person, character, Body, slide.force_appearance, BodyOnSlide(person, slide));
        look.Emotion = Choose(person, character, Emotion, slide.force_appearance, FaceOnSlide(person, slide));
    } else {
        look.Emotion = MakeUp(person, slide, look.Emotion);
    }
    // Has to follow the choice above, since hidden pictures or an unknown body can leave the list
    // empty there. The check for the face below is there for the same reason.
    if (look.Body.empty() && IsSeen(person, character))
        look.Body = DrawAnyway(person, Body, DefaultBody(person, person.GetCurrentAppearance()));
    if (look.Emotion.empty() && IsSeen(person, character))
        look.Emotion = DrawAnyway(
            person, Emotion, DefaultFace(person, person.GetCurrentAppearance(), MakeupOnSlide(person, slide)));
    const bool isDressed =
        person.IsHero() || (story.supportsCharactersWardrobe && person.Looks.Character->SupportsWardrobe);
    if (isDressed) {
        const auto* own = character.GetBodyPartByLayerOrNull(Costume);
        const bool mayBeBare = slide.force_clothes && own && person.IsHero();
        // The hero's forced costume is drawn without Choose, which would take an empty result for
        // a failure and put her worn costume back on.
        look.Costume = mayBeBare ? Draw(person, Costume, own)
                                 : Choose(person, character, Costume, slide.force_clothes, person.GetCostume());
        // Hair has no flag of its own and is forced together with the clothes. Unlike the costume,
        // it still falls back on what is worn.
        look.HairStyle = Choose(person, character, HairStyle, slide.force_clothes, person.GetHairStyle());
        look.Accessory = Choose(person, character, Accessory, slide.force_accessory, person.GetAccessory());
    }
    // Comes last, because the slide itself may name an accessory as well as the person wear one.
    if (!story.supportsAccessories)
        look.Accessory.clear();
    return look;
}

PersonLayers LookInWardrobe(const Person& person, const IWardrobeSelection& wardrobe, const SlideModel* slide)
{
    const bool isOnSlide = slide && slide->character.id == person.Looks.Character->Id;
    // A slide that shows somebody else counts as no slide: the empty character has no pieces to
    // offer. Both branches make a temporary, which the reference keeps alive until the function
    // returns.
    const auto& character = isOnSlide ? slide->character : SlideCharacterModel();
    const TriedOn triedOn(person, wardrobe);
    const auto& dressed = triedOn.Dressed();
    const auto choose = [&](CharacterLayerEnum layer, WardrobeButtonType tab, bool isForced, const auto& item) {
        // The slide's force gives way while the button of that kind is active, or the selected
        // item wouldn't be seen. The check for isOnSlide is needed because the flags are read from
        // any slide, even another person's.
        isForced = isForced && isOnSlide && !wardrobe.IsButtonActive(tab);
        return Choose(dressed, character, layer, isForced, item);
    };
    // As on slides, nothing lies over the hero's skin where nobody chooses one.
    const bool isPlain = person.IsHero() && !person.Story.story.hasChoiceAppearance;
    const auto drawSkin = [&](CharacterLayerEnum layer, const auto& item) {
        // The skin is never forced here, so the selected one shows even on a slide with
        // force_appearance. For a plain hero the empty list leads straight to DrawAnyway, which
        // then gives the item's own pictures.
        const auto images = isPlain ? Images() : Choose(dressed, character, layer, false, item);
        return images.empty() ? DrawAnyway(dressed, layer, item) : images;
    };
    PersonLayers look;
    look.Body = drawSkin(Body, triedOn.Body());
    look.Emotion = drawSkin(Emotion, triedOn.Face());
    const bool isForced = slide && slide->force_clothes;
    // The dressed copy is asked, not the person, so a selected costume comes before the saved one
    // and the first free one is the last resort.
    look.Costume = choose(Costume, WardrobeButtonType::Costumes, isForced,
        OrFirstFree(dressed.GetCostume(), character, Costume, dressed.Looks.Costumes));
    look.HairStyle = choose(HairStyle, WardrobeButtonType::Hairs, isForced,
        OrFirstFree(dressed.GetHairStyle(), character, HairStyle, dressed.Looks.HairStyles));
    if (person.Story.story.supportsAccessories)
        look.Accessory =
            choose(Accessory, WardrobeButtonType::Accessories, slide && slide->force_accessory, dressed.GetAccessory());
    return look;
}

} // namespace Code
