/*
 * Turns what a person has, what is saved for them and what the story's conditions say into one
 * body, face, piece or list of pictures. The appearance is settled first, by conditions or by the
 * save, and FindBody and FindFace then seek what belongs to it. GetImages is the last step: it
 * takes the chosen item's own pictures, drops them if its root conditions fail, and adds the
 * overlays. No result is stored, so the conditions are tested again at each call.
 */
#include "characters/Person.h"

#include "characters/LookLists.h"
#include "platform/Log.h"

#include <set>

namespace Code {

namespace {

using Images = Person::Images;

// Of the kinds that have pictures.
template <class T>
const T& Of(CharacterLayerEnum layer, const T& body, const T& face, const T& hair, const T& costume, const T& accessory)
{
    switch (layer) {
    case CharacterLayerEnum::Body: return body;
    case CharacterLayerEnum::Emotion: return face;
    case CharacterLayerEnum::HairStyle: return hair;
    case CharacterLayerEnum::Costume: return costume;
    case CharacterLayerEnum::Accessory: return accessory;
    case CharacterLayerEnum::Makeup: break;
    }
    // GetImages ends here too when it is asked for makeup, so callers must draw makeup through the
    // pictures of a face.
    throw std::invalid_argument("makeup has no layer of its own");
}

Shared<AppearanceModel> MainAppearance(const Person& person)
{
    return FindMain(ListOf(person.Looks.AllAppearances));
}

// Overlays are drawn once, for the hero's first body and bare faces; her others have the same ones.
int FindRootBody(const Person& person, int bodyId)
{
    const auto main = MainAppearance(person);
    const auto body = FindById(person.Looks.Bodies, bodyId);
    // Bodies of the main appearance are their own roots. An unknown body, or a hero without a main
    // appearance, leaves nothing to compare with, so the id goes back unchanged.
    if (!main || !body || std::ranges::count(main->BodyList, bodyId) > 0)
        return bodyId;
    // The root is the main appearance's body of the same variant. If that appearance lists bodies
    // 1 and 2 with variants 0 and 1, body 12 of variant 1 from another skin gives 2.
    for (const int id : main->BodyList)
        if (const auto root = FindById(person.Looks.Bodies, id); root && root->variant == body->variant)
            return id;
    return bodyId;
}

int FindRootFace(const Person& person, int faceId)
{
    const auto& faces = person.Looks.Faces;
    const auto face = FindById(faces, faceId);
    if (!face || face->main)
        return faceId;
    const auto mainMakeup = FindMain(ListOf(person.Looks.MakeupModels));
    const auto makeupId = mainMakeup ? std::optional(mainMakeup->Id) : std::nullopt;
    // Takes the first face with the same emotion in the main makeup, or with no makeup at all
    // where no makeup is main. With main makeup 5, a face of emotion 3 in makeup 8 leads to the
    // face of emotion 3 in makeup 5.
    const auto root = std::ranges::find_if(
        faces, [&](const auto& other) { return other->emotion == face->emotion && other->makeupId == makeupId; });
    return root == faces.end() ? faceId : (*root)->id;
}

int FindRoot(const Person& person, CharacterLayerEnum layer, int itemId)
{
    if (!person.IsHero())
        return itemId;
    if (layer == CharacterLayerEnum::Body)
        return FindRootBody(person, itemId);
    return layer == CharacterLayerEnum::Emotion ? FindRootFace(person, itemId) : itemId;
}

// Nothing for an item that the story lays nothing over.
std::optional<std::vector<SlideGroupModel>> FindOverlays(const Person& person, CharacterLayerEnum layer, int itemId)
{
    const auto& character = *person.Looks.Character;
    const auto& groups = Of(layer, character.TorsoGroup, character.FaceGroup, character.HairGroup,
        character.CostumeGroup, character.AccessoryGroup);
    // Stays without a value until a group is found. A group that is found but empty still gives it
    // one, and then GetImages goes on to test the root conditions.
    std::optional<std::vector<SlideGroupModel>> overlays;
    // The set drops the second id when an item is its own root, so its overlays aren't added
    // twice. It also sorts, so the groups of the smaller id come first, whichever of the two is
    // the root.
    for (const int id : std::set{FindRoot(person, layer, itemId), itemId})
        if (const auto found = groups.find(id); found != groups.end())
            std::ranges::copy(found->second, std::back_inserter(overlays ? *overlays : overlays.emplace()));
    return overlays;
}

} // namespace

Shared<BodyModel> Person::GetDefaultBody() const
{
    return FindMainOrFirst(Looks.Bodies);
}

Shared<EmotionModel> Person::GetDefaultEmotion() const
{
    return FindMainOrFirst(Looks.Faces);
}

Shared<AppearanceModel> Person::GetDefaultAppearance() const
{
    const auto appearance = FindById(ListOf(Looks.AllAppearances), Looks.Character->DefaultAppearance);
    // When the named default isn't found, the hero falls back on her main appearance; the others
    // get null.
    return appearance || !IsHero() ? appearance : MainAppearance(*this);
}

Shared<CompositeCostumeModel> Person::GetCostume() const
{
    return FindWorn(Looks.Costumes, Saved.Costume);
}

Shared<CompositeCostumeModel> Person::GetHairStyle() const
{
    return FindWorn(Looks.HairStyles, Saved.HairStyle);
}

Shared<AccessoryModel> Person::GetAccessory() const
{
    return FindWorn(ListOf(Looks.Accessories), Saved.Accessory);
}

Shared<MakeupModel> Person::GetMakeup() const
{
    return FindWorn(ListOf(Looks.MakeupModels), Saved.Makeup);
}

std::optional<int> Person::GetWornId(WornItemKind kind) const
{
    const auto idOf = [](const auto& item) { return item ? std::optional(item->Id) : std::nullopt; };
    switch (kind) {
    case WornItemKind::Costume: return idOf(GetCostume());
    case WornItemKind::HairStyle: return idOf(GetHairStyle());
    case WornItemKind::Accessory: return idOf(GetAccessory());
    case WornItemKind::Makeup: return idOf(GetMakeup());
    case WornItemKind::Appearance: return idOf(GetCurrentAppearance());
    }
    return std::nullopt;
}

// Conditions count only together with a default appearance, which is what is taken when none of
// them passes. Without one, GetCurrentAppearance goes by the saved id.
bool Person::HasAppearanceConditions() const
{
    return Looks.Character->DefaultAppearance != 0 && !Looks.Character->ConditionsForAppearances.empty();
}

Shared<AppearanceModel> Person::GetCurrentAppearance() const
{
    const auto& character = *Looks.Character;
    // Comes before the save is read: with nothing to choose from, a saved id alone doesn't give an
    // appearance.
    if (character.DefaultAppearance == 0 && character.ConditionsForAppearances.empty() &&
        ListOf(Looks.WardrobeAppearances).empty())
        return nullptr;
    int id = Saved.Appearance;
    if (HasAppearanceConditions()) {
        // The first entry that passes wins, so their order matters, and the saved id is no longer
        // looked at. With default 4 and entries for 7 and 9, the result is 9 if only the second
        // passes and 4 if neither does.
        const auto chosen = std::ranges::find_if(
            character.ConditionsForAppearances, [this](const auto& entry) { return IsPassed(entry.Conditions); });
        id = chosen == character.ConditionsForAppearances.end() ? character.DefaultAppearance : chosen->Appearance;
    }
    if (const auto appearance = FindById(ListOf(Looks.AllAppearances), id))
        return appearance;
    // Zero means that nothing was chosen, which is no error. Either way the default is taken.
    if (id != 0)
        Log::Error(QString("Couldn't find an appearance with id %1").arg(id));
    return GetDefaultAppearance();
}

int Person::GetBodyVariantFromCharacterConditionsOrDefault() const
{
    // The first entry that passes decides, for the hero alone. The others have the variant of
    // their default body, or 0 without a body.
    for (const auto& entry : Looks.Character->ConditionsForBodyVariants)
        if (IsHero() && IsPassed(entry.Conditions))
            return entry.BodyVariant;
    const auto body = GetDefaultBody();
    return body ? body->variant : 0;
}

Shared<BodyModel> Person::FindBody(const AppearanceModel& appearance, int variant) const
{
    const auto bodies = FindAll(Looks.Bodies, appearance.BodyList);
    // A single body serves whatever variant is asked for, and nothing is logged.
    if (bodies.size() == 1)
        return bodies.front();
    if (const auto body = FindFirst(bodies, [&](const BodyModel& one) { return one.variant == variant; }))
        return body;
    Log::Error(QString("Couldn't find a body for appearance = %1(%2) and body variant = %3")
            .arg(appearance.Id)
            .arg(appearance.Name, QString::number(variant)));
    // A missing variant still gives the first of the appearance's bodies. The result is null only
    // when none of them is known.
    return bodies.empty() ? nullptr : bodies.front();
}

Shared<EmotionModel> Person::FindFace(
    const Shared<AppearanceModel>& appearance, const EmotionModel& expression, const MakeupModel* makeup) const
{
    // Without an appearance all the person's faces are searched. A face that names no makeup
    // counts as makeup 0, which is also what a null makeup looks for.
    const auto faces = appearance ? FindAll(Looks.Faces, appearance->FaceList) : Looks.Faces;
    const auto find = [&](int makeupId) {
        return FindFirst(faces, [&](const EmotionModel& face) {
            return face.emotion == expression.emotion && face.makeupId.value_or(0) == makeupId;
        });
    };
    if (const auto face = find(makeup ? makeup->Id : 0))
        return face;
    Log::Error(QString("Couldn't find a face for appearance = %1, emotion = %2, makeup = %3")
            .arg(appearance ? appearance->Id : 0)
            .arg(expression.emotion)
            .arg(makeup ? makeup->Id : 0));
    // Tries the bare face of the same appearance. Without makeup that was the first search
    // already, and without an appearance null lets the caller keep the face it has.
    return appearance && makeup ? find(0) : nullptr;
}

bool Person::IsPassed(const std::vector<ConditionModel>& conditions) const
{
    return SlideGroupModelExtensions::AreConditionsPassed(conditions, Story.relations, Story.chapterId);
}

Images Person::GetImages(CharacterLayerEnum layer, int itemId, const Images& own) const
{
    const auto overlays = FindOverlays(*this, layer, itemId);
    // Root conditions matter only to items with overlays; the others keep their pictures untested.
    if (!overlays)
        return own;
    const auto& character = *Looks.Character;
    const auto& conditions = Of(layer, character.TorsoRootConditions, character.FaceRootConditions,
        character.HairRootConditions, character.OutfitRootConditions, character.AccessoryRootConditions);
    const auto root = conditions.find(itemId);
    // The conditions are looked up by the item's own id, not by its root's. When they fail, the
    // own pictures are dropped but the overlays are still added, so the result may be overlays
    // alone or empty.
    auto images = root == conditions.end() || IsPassed(root->second) ? own : Images();
    std::ranges::copy(
        SlideGroupModelExtensions::CollectAvailableOrderedSprites(*overlays, Story), std::back_inserter(images));
    return images;
}

} // namespace Code
