#include "story/screen/SlideBackgrounds.h"

#include "save/ISlotsService.h"
#include "story/gameplay/BackgroundBefore.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"
#include "story/stage/BackgroundLoader.h"
#include "story/stage/Stage.h"

namespace Code {

namespace {

bool IsWhole(const std::vector<BackLayerGroup>& groups)
{
    const auto isThere = [](const BackLayerData& layer) {
        return !layer.IsLate && (layer.PartType != SlideBackInfo::Picture || !layer.Sprite.Image.isNull());
    };
    return std::ranges::all_of(groups, [&](const auto& group) { return std::ranges::all_of(group.Layers, isThere); });
}

} // namespace

void SlideBackgrounds::Construct(const OpenStory& open, IRelationController& relations, ISlotsService& slotsService,
    BackgroundLoader& loader, IMainCharacterWornItems& mainCharacter, INonMainCharactersWornItems& others,
    const StoryChronicleService* log)
{
    _open = &open;
    _relations = &relations;
    _slotsService = &slotsService;
    _loader = &loader;
    _mainCharacter = &mainCharacter;
    _others = &others;
    _log = log;
}

QString SlideBackgrounds::GetBackgroundLayerImagePath(const SlideModel& slide) const
{
    const auto isPassed = [this](const ConditionModel& condition) {
        return condition.IsPassCondition(
            _relations->GetRelationsWithCharacter(_open->currentChapterId, condition.CharId));
    };
    const auto found = std::ranges::find_if(slide.backgroundsConditions,
        [&](const auto& background) { return std::ranges::all_of(background.Conditions, isPassed); });
    return found == slide.backgroundsConditions.end() ? slide.backgroundPath : found->Background;
}

LayerConditionsContext SlideBackgrounds::Now() const
{
    return {*_relations, _mainCharacter, _others, *_open->currentStoryModel, _open->currentChapterId};
}

SlideGroupModelExtensions::Layers SlideBackgrounds::GetAvailableLayers(const SlideModel& slide) const
{
    return SlideGroupModelExtensions::GetValidLayerModels(slide.backgroundGroups, Now());
}

Task<> SlideBackgrounds::Show(Stage& stage, std::shared_ptr<SlideModel> slide, std::stop_token stop)
{
    if (!_shown)
        Begin(stage);
    const auto path = GetBackgroundLayerImagePath(*slide);
    const int revision = _relations->RelationRevision();
    const bool isNew = path != _shown;
    const auto own = Describe(*slide);
    const bool isLeft = path.isEmpty() && own.size() == 1;
    if (!isLeft)
        _description = own;
    else if (const auto before = _shown ? nullptr : FindBackgroundBefore(*_open, slide->id, _log))
        _description = Describe(*before);
    const bool isCorrected = _loader->EditionsOf(_loaded) != _editions;
    if (!_isWhole || isCorrected || (isLeft ? !_shown : isNew || revision != _shownRevision)) {
        const auto layers = co_await Configure(stage, stop);
        _shownRevision = revision;
        if (!_isWhole)
            Forget(Complete(stage, layers, stop));
    }
    _shown = path;
    stage.Show(slide, isNew);
    ShowParticles(stage, *slide, isNew);
    stage.Background().CheckAndShowSubtitlesOnSlide(_open->currentStoryId(), *slide);
}

std::vector<SlideBackInfo> SlideBackgrounds::Describe(const SlideModel& slide) const
{
    return DescribeBackground(GetBackgroundLayerImagePath(slide), GetAvailableLayers(slide));
}

Task<std::vector<BackLayerGroup>> SlideBackgrounds::Configure(Stage& stage, std::stop_token stop)
{
    _isWhole = false; // whoever overtakes this slide finds neither picture in its place
    _loaded = _description;
    _editions = _loader->EditionsOf(_loaded);
    const auto layers = co_await _loader->Load(_loaded, stop);
    co_await stage.Background().ConfigureLayers(layers, true);
    ThrowIfStopped(stop);
    _isWhole = IsWhole(layers);
    co_return layers;
}

// What comes later appears then, for as long as the slide is there.
Task<> SlideBackgrounds::Complete(Stage& stage, std::vector<BackLayerGroup> shown, std::stop_token stop)
{
    while (!_isWhole) {
        co_await _loader->UntilMoreIsThere(shown, stop);
        shown = co_await Configure(stage, stop);
    }
}

void SlideBackgrounds::ShowParticles(Stage& stage, const SlideModel& slide, bool isNewPlace) const
{
    auto particles = SlideGroupModelExtensions::CollectAvailableParticleTypes(slide.backgroundGroups, Now());
    stage.UpdateParticles(
        stage.Background().Create(!slide.cutscene, std::move(particles), slide.cutscene || isNewPlace));
}

void SlideBackgrounds::StopParticles(Stage& stage) const
{
    stage.UpdateParticles(stage.Background().Create(false, {}, true));
}

Task<> SlideBackgrounds::Prepare(const SlideModel& slide, std::stop_token stop)
{
    const auto path = GetBackgroundLayerImagePath(slide);
    if (path != _shown)
        co_await _loader->Load(Describe(slide), stop);
}

// The reader comes back to the view that they left.
void SlideBackgrounds::Begin(Stage& stage) const
{
    const auto id = _slotsService->GetLastSlideWithZoom(_open->Slot(), _open->currentChapterId);
    const auto& slides = *_open->slides;
    const auto found = std::ranges::find_if(slides, [&](const auto& slide) { return slide && slide->id == id; });
    stage.Initialize(found == slides.end() ? nullptr : found->get());
}

} // namespace Code
