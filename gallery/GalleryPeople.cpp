/*
 * Shows each distinct look of a chapter's people once, at a given number of relation points. Open
 * sets the points first, since a person's appearance can depend on them, then gathers the slides
 * and publishes them to QML. A call of show() with a stage and the index of a slide queues a
 * build, and Open ends by waiting for the queued builds. The slide list and _models grow together,
 * so one index serves both.
 */
#include "gallery/GalleryPeople.h"

#include "characters/CharacterModel.h"
#include "content/IAsyncSpriteCreateService.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"

#include <set>

namespace Code {

namespace {

// A gadget is copied by value into the QVariantList; as it is declared in this source file, the
// moc file is included at the end.
struct SampleSlide
{
    Q_GADGET
    Q_PROPERTY(QString speaker MEMBER speaker)
    Q_PROPERTY(QString text MEMBER text)
    Q_PROPERTY(int side MEMBER side)
    Q_PROPERTY(QImage background MEMBER background)
public:
    QString speaker, text;
    int side;
    QImage background;
};

int SideOf(const SlideCharacterModel& character)
{
    const auto side = GetPlaceOnSlide(character, nullptr).Side;
    return side == ActorSide::Left ? Qt::AlignLeft : side == ActorSide::Right ? Qt::AlignRight : Qt::AlignHCenter;
}

// What makes one slide's person look another than the next one's, as far as the slide says.
auto LookOf(const SlideModel& slide)
{
    const auto& character = slide.character;
    // A face layer decides if there is one, otherwise the emotion; a costume counts only when the
    // slide forces it, else 0 stands in.
    const auto* face = character.GetBodyPartByLayerOrNull(CharacterLayerEnum::Emotion);
    const auto* costume = character.GetBodyPartByLayerOrNull(CharacterLayerEnum::Costume);
    return std::tuple(character.id, face ? face->id : character.emotion,
        slide.force_clothes && costume ? costume->id : 0, character.pos, character.mirrored);
}

void Collect(const std::vector<SlideGroupModel>& groups, std::set<int>& ids)
{
    for (const auto& group : groups) {
        for (const auto& layer : group.Layers)
            for (const auto& condition : layer->Conditions)
                ids.insert(condition.CharId);
        // Subgroups can nest to any depth, and the set drops ids met twice.
        Collect(group.Subgroups, ids);
    }
}

std::set<int> FindDecisivePoints(const CharacterModel& character)
{
    std::set<int> ids;
    for (const auto& entry : character.ConditionsForAppearances)
        for (const auto& condition : entry.Conditions)
            ids.insert(condition.CharId);
    for (const auto* overlays : {&character.TorsoGroup, &character.FaceGroup, &character.CostumeGroup})
        for (const auto& [item, groups] : *overlays)
            Collect(groups, ids);
    return ids;
}

} // namespace

void GalleryPeople::Construct(
    const OpenStory& open, IRelationController& relations, IAsyncSpriteCreateService& asyncSpriteCreateService)
{
    _open = &open;
    _relations = &relations;
    _sprites = &asyncSpriteCreateService;
}

Task<> GalleryPeople::Open(int points)
{
    co_await SetPoints(points);
    std::set<decltype(LookOf(SlideModel()))> looks;
    QVariantList slides;
    for (const auto& slide : *_open->slides) {
        // The order matters: a null slide is never read, and one without a person adds no look. A
        // second slide with the same look is left out even if its text or background differs.
        if (!slide || slide->character.id == 0 || !looks.insert(LookOf(*slide)).second)
            continue;
        const auto background = co_await _sprites->CreateSpriteFromPath(slide->backgroundPath, AssetsGroups::Story);
        _models.push_back(slide);
        slides << QVariant::fromValue(
            SampleSlide{slide->speaker_name.isEmpty() ? slide->character.name : slide->speaker_name, slide->text,
                SideOf(slide->character), background.scaledToHeight(480, Qt::SmoothTransformation)});
    }
    _slides = slides;
    _title = _open->currentChapter->name;
    emit changed();
    // Covers the builds queued by now, such as those from show() calls made while changed() is
    // handled.
    co_await WhenAll(_builds);
}

Task<> GalleryPeople::SetPoints(int points)
{
    for (const auto& character : _open->CharactersModels.value_or(std::vector<Shared<CharacterModel>>()))
        for (const int id : FindDecisivePoints(*character))
            co_await _relations->ApplyRelationOperationToCharacter(
                _open->Slot(), _open->currentChapter, 0, id, {}, points, RelationOperation::Set, false, nullptr);
}

void GalleryPeople::show(ActorBuilder* stage, int slide)
{
    // Each build waits for the last one queued: the third for the second, the second for the
    // first, and the first for a finished task.
    _builds.push_back(Build(_builds.empty() ? Finished() : _builds.back(), stage, _models.at(slide)));
}

// One after the other: the layers of all together would take more room than the game has.
Task<> GalleryPeople::Build(Task<> before, Ref<ActorBuilder> stage, Shared<SlideModel> slide)
{
    co_await Settled(before);
    // The stage may be gone after the wait, so it is checked here and not before.
    if (stage)
        co_await stage->BuildActor({.Slide = slide}, false);
}

} // namespace Code

#include "GalleryPeople.moc"
