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

// The slide's own piece when it is forced, else the given one. Nobody goes without clothes or hair for want of one.
template <class T>
Images Choose(const Person& person, const SlideCharacterModel& character, CharacterLayerEnum layer, bool isForced,
    const Shared<T>& item)
{
    const auto* own = character.GetBodyPartByLayerOrNull(layer);
    if (isForced) {
        const bool mayBeBare = own && layer == Costume && person.IsHero();
        if (auto images = Draw(person, layer, own); mayBeBare || !images.empty())
            return images;
    }
    return item || layer == Accessory ? Draw(person, layer, item.get()) : Draw(person, layer, own);
}

// What the slide names may belong to another skin than the person's.
Shared<BodyModel> BodyOnSlide(const Person& person, const SlideCharacterModel& character)
{
    const auto* own = character.GetBodyPartByLayerOrNull(Body);
    const auto body = own ? FindById(person.Looks.Bodies, own->id) : nullptr;
    if (!body) {
        Log::Error(QString("Body model not found with id %1!").arg(own ? own->id : 0));
        return nullptr;
    }
    const auto appearance = person.GetCurrentAppearance();
    const auto mapped = appearance ? person.FindBody(*appearance, body->variant) : nullptr;
    return mapped ? mapped : body;
}

Shared<MakeupModel> MakeupOnSlide(const Person& person, const SlideModel& slide)
{
    const auto& all = ListOf(person.Looks.MakeupModels);
    if (!person.Story.story.supportsMakeup || (slide.makeup_off && !person.IsHero()))
        return nullptr;
    if (slide.force_makeup)
        return FindWorn(all, slide.character.makeup_id);
    return slide.makeup_off ? FindMain(all) : person.GetMakeup();
}

Shared<EmotionModel> FaceOnSlide(const Person& person, const SlideModel& slide)
{
    const auto* own = slide.character.GetBodyPartByLayerOrNull(Emotion);
    const auto face = own ? FindById(person.Looks.Faces, own->id) : nullptr;
    if (!face) {
        Log::Error(QString("Emotion model not found with id %1!").arg(own ? own->id : 0));
        return nullptr;
    }
    const auto appearance = person.GetCurrentAppearance();
    const auto makeup = MakeupOnSlide(person, slide);
    if (!appearance && !makeup)
        return face;
    const auto mapped = person.FindFace(appearance, *face, makeup.get());
    return mapped ? mapped : face;
}

// What is shown in the wardrobe, as if it were worn.
class TriedOn
{
public:
    TriedOn(const Person& person, const IWardrobeSelection& wardrobe) : _person(person), _wardrobe(wardrobe)
    {
        PutOn(WardrobeButtonType::Costumes, _person.Saved.Costume);
        PutOn(WardrobeButtonType::Hairs, _person.Saved.HairStyle);
        PutOn(WardrobeButtonType::Accessories, _person.Saved.Accessory);
        PutOn(WardrobeButtonType::Makeup, _person.Saved.Makeup);
        int chosen = 0;
        PutOn(WardrobeButtonType::Appearances, chosen);
        if (chosen != 0)
            _appearance = FindById(ListOf(person.Looks.AllAppearances), chosen);
        else if (person.IsHero() || person.HasAppearanceConditions())
            _appearance = person.GetCurrentAppearance();
    }
    const Person& Dressed() const { return _person; }

    Shared<BodyModel> Body() const
    {
        const auto mapped =
            _appearance ? _person.FindBody(*_appearance, _person.GetBodyVariantFromCharacterConditionsOrDefault())
                        : nullptr;
        return mapped ? mapped : _person.GetDefaultBody();
    }
    Shared<EmotionModel> Face() const
    {
        const auto calm = _person.GetDefaultEmotion();
        const auto makeup = Makeup();
        const auto mapped =
            calm && (_appearance || makeup) ? _person.FindFace(_appearance, *calm, makeup.get()) : nullptr;
        return mapped ? mapped : calm;
    }

private:
    void PutOn(WardrobeButtonType tab, int& worn) const
    {
        if (const auto item = _wardrobe.IsButtonActive(tab) ? _wardrobe.SelectedModel(tab) : nullptr)
            worn = item->Id;
    }
    // A skin is chosen without any.
    Shared<MakeupModel> Makeup() const
    {
        if (!_person.Story.story.supportsMakeup)
            return nullptr;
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
    return {Plain(character, Body), Plain(character, Costume), Plain(character, Emotion), Plain(character, HairStyle),
        Plain(character, Accessory)};
}

PersonLayers LookOnSlide(const Person& person, const SlideModel& slide)
{
    const auto& story = person.Story.story;
    const auto& character = slide.character;
    auto look = LookOnSlide(character);
    if (story.hasChoiceAppearance) {
        look.Body = Choose(person, character, Body, slide.force_appearance, BodyOnSlide(person, character));
        look.Emotion = Choose(person, character, Emotion, slide.force_appearance, FaceOnSlide(person, slide));
    }
    const bool isDressed =
        person.IsHero() || (story.supportsCharactersWardrobe && person.Looks.Character->SupportsWardrobe);
    if (isDressed) {
        look.Costume = Choose(person, character, Costume, slide.force_clothes, person.GetCostume());
        look.HairStyle = Choose(person, character, HairStyle, slide.force_clothes, person.GetHairStyle());
        look.Accessory = Choose(person, character, Accessory, slide.force_accessory, person.GetAccessory());
    }
    if (!story.supportsAccessories)
        look.Accessory.clear();
    return look;
}

PersonLayers LookInWardrobe(const Person& person, const IWardrobeSelection& wardrobe, const SlideModel* slide)
{
    const bool isOnSlide = slide && slide->character.id == person.Looks.Character->Id;
    const auto& character = isOnSlide ? slide->character : SlideCharacterModel();
    const TriedOn triedOn(person, wardrobe);
    const auto& dressed = triedOn.Dressed();
    const auto choose = [&](CharacterLayerEnum layer, WardrobeButtonType tab, bool isForced, const auto& item) {
        isForced = isForced && isOnSlide && slide->IsWardrobeChoice && !wardrobe.IsButtonActive(tab);
        return Choose(dressed, character, layer, isForced, item);
    };
    PersonLayers look;
    look.Body = Choose(dressed, character, Body, false, triedOn.Body());
    look.Emotion = Choose(dressed, character, Emotion, false, triedOn.Face());
    const bool isForced = slide && slide->force_clothes;
    look.Costume = choose(Costume, WardrobeButtonType::Costumes, isForced, dressed.GetCostume());
    look.HairStyle = choose(HairStyle, WardrobeButtonType::Hairs, isForced, dressed.GetHairStyle());
    if (person.Story.story.supportsAccessories)
        look.Accessory =
            choose(Accessory, WardrobeButtonType::Accessories, slide && slide->force_accessory, dressed.GetAccessory());
    return look;
}

} // namespace Code
