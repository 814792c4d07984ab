/*
 * Chooses, loads and shows the pictures and particles behind a slide. Show compares the slide's
 * base picture, the points and the file editions with what it noted last time, and describes or
 * loads the layers anew where they differ. Configure does the loading and notes whether all layers
 * came; if not, Complete goes on in the background while the slide is there. For the first slide
 * after coming back, FindOwner follows the log to the slide whose layers were on show.
 */
#include "story/screen/SlideBackgrounds.h"

#include "save/ISlotsProgress.h"
#include "story/gameplay/BackgroundBefore.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"
#include "story/log/StoryChronicleService.h"
#include "story/stage/BackgroundLoader.h"
#include "story/stage/Stage.h"

namespace Code {

namespace {

// A layer is missing if it is marked late, or if it is a picture without an image. Other kinds of
// layers need no image, and without any layers the background counts as whole.
bool IsWhole(const std::vector<BackLayerGroup>& groups)
{
    const auto isThere = [](const BackLayerData& layer) {
        return !layer.IsLate && (layer.PartType != SlideBackInfo::Picture || !layer.Sprite.Image.isNull());
    };
    return std::ranges::all_of(groups, [&](const auto& group) { return std::ranges::all_of(group.Layers, isThere); });
}

} // namespace

void SlideBackgrounds::Construct(const OpenStory& open, IRelationController& relations, ISlotsProgress& slotsService,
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
    // The order of the list decides, as the first match wins. An entry without conditions matches
    // at once and hides those after it.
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

Task<> SlideBackgrounds::Show(Stage& stage, Shared<SlideModel> slide, std::stop_token stop)
{
    // _shown is set at the end of a finished Show, so if the first one is overtaken, the next one
    // restores the view again.
    if (!_shown)
        Begin(stage);
    const auto path = GetBackgroundLayerImagePath(*slide);
    const int revision = _relations->RelationRevision();
    const bool isNew = path != _shown;
    // If another slide has overtaken the last change, what was described isn't what is there.
    const bool isAnew = IsLeft(*slide) ? !_shown : isNew || revision != _shownRevision || !_isWhole;
    if (isAnew)
        _description = Describe(_shown ? *slide : *FindOwner(slide));
    // Without a new description the same layers are loaded again, because some were missing or
    // their files have changed.
    if (isAnew || !_isWhole || _loader->EditionsOf(_loaded) != _editions) {
        const auto layers = co_await Configure(stage, stop);
        _shownRevision = revision;
        // The slide doesn't wait for the missing layers; they are added behind it.
        if (!_isWhole)
            Forget(Complete(stage, layers, stop));
    }
    // After a slide without a background this is an empty path. In the order A, none, A the second
    // A therefore counts as new, though its picture never left.
    _shown = path;
    stage.Show(slide, isNew);
    ShowParticles(stage, *slide, isNew);
    stage.Background().CheckAndShowSubtitlesOnSlide(_open->currentStoryId(), *slide);
}

bool SlideBackgrounds::IsLeft(const SlideModel& slide) const
{
    // An empty path isn't enough: a slide without a base picture can still have layers of its own.
    return GetBackgroundLayerImagePath(slide).isEmpty() && Describe(slide).size() == 1;
}

// For a reader who has just come back to this slide: the one whose layers were seen there when they left. The log tells
// their way, on which layers were chosen anew only with another base picture or with changed points.
Shared<SlideModel> SlideBackgrounds::FindOwner(Shared<SlideModel> slide) const
{
    const auto way = _log ? _log->GetWayTo(_open->Slot(), slide->id) : std::vector<ChoiceData>();
    Shared<SlideModel> owner;
    QString place;
    bool isChanged = false; // the points, since the layers were looked at
    const auto pass = [&](const Shared<SlideModel>& next) {
        const auto path = GetBackgroundLayerImagePath(*next);
        // The same rule as in Show, replayed over the way: a slide becomes the owner if it is the
        // first, has another base picture than the slide before it, or comes after earned points.
        if (!IsLeft(*next) && (!owner || path != place || isChanged))
            owner = next, isChanged = false;
        place = path;
    };
    // The log counts only if its last step leads to this very slide.
    if (!way.empty() && way.back().Next == slide->id)
        for (const auto& step : way) {
            if (const auto passed = FindSlide(*_open->slides, step.Slide))
                pass(passed);
            // Set after the step's slide has passed, since points earned there matter from the
            // next slide on. They count even if that slide is no longer found.
            isChanged |= !step.Earned.empty();
        }
    pass(slide);
    if (!owner)
        owner = FindBackgroundBefore(*_open, slide->id, _log);
    return owner ? owner : slide;
}

std::vector<SlideBackInfo> SlideBackgrounds::Describe(const SlideModel& slide) const
{
    return DescribeBackground(GetBackgroundLayerImagePath(slide), GetAvailableLayers(slide));
}

Task<std::vector<BackLayerGroup>> SlideBackgrounds::Configure(Stage& stage, std::stop_token stop)
{
    _isWhole = false; // if another slide overtakes this one, neither picture is there as a whole
    _loaded = _description;
    // Taken before loading, so a file that changes meanwhile is noticed by the next Show.
    _editions = _loader->EditionsOf(_loaded);
    const auto layers = co_await _loader->Load(_loaded, stop);
    co_await stage.Background().ConfigureLayers(layers, true);
    // A run that was overtaken leaves _isWhole false, which makes the next slide with a background
    // load its layers anew.
    ThrowIfStopped(stop);
    _isWhole = IsWhole(layers);
    co_return layers;
}

// Adds what is missing as soon as it comes, as long as the slide is there.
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
    // In a cutscene the old particles vanish at once even if the place is the same.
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
    // The result isn't kept here. With the base picture already on show nothing is loaded ahead.
    if (path != _shown)
        co_await _loader->Load(Describe(slide), stop);
}

// The reader comes back to the view that they left.
void SlideBackgrounds::Begin(Stage& stage) const
{
    const auto id = _slotsService->GetLastSlideWithZoom(_open->Slot(), _open->currentChapterId);
    const auto& slides = *_open->slides;
    // The list can hold empty entries. If the slide isn't found, the stage starts without one.
    const auto found = std::ranges::find_if(slides, [&](const auto& slide) { return slide && slide->id == id; });
    stage.Initialize(found == slides.end() ? nullptr : found->get());
}

} // namespace Code
