#include "wardrobe/StoryWardrobe.h"

#include "platform/LifeOf.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "server/AnalyticsEvent.h"
#include "server/IAnalyticsService.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/CharacterOutfitModel.h"
#include "story/screen/IStoryScreen.h"
#include "story/screen/SlideDisplay.h"
#include "story/screen/StoryScreenViewModelBinding.h"
#include "wardrobe/items/IWardrobeCharactersOrderService.h"
#include "wardrobe/panels/WardrobeController.h"

namespace Code {

namespace {

// Returns `otherwise` when the task fails, so that the story goes on; the error is logged. A task that was called off
// hasn't failed: that is passed on.
template <class T>
Task<T> OrElse(T otherwise, Task<T> task)
{
    Forget(task);
    try {
        co_return co_await task;
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception&) {
        co_return otherwise;
    }
}

} // namespace

// The wardrobe over the story. It is open as long as this object lives, and nothing of it stays, however that ends.
class StoryWardrobe::OverStory
{
public:
    explicit OverStory(StoryWardrobe& owner)
        : _owner(owner), _hold(owner._story->Hold()), _widget(&owner._widgets->Create())
    {
        auto& screen = *owner._screen;
        _widget->setParentItem(&screen.RootForWardrobe());
        _widget->Begin(screen.Actors(), screen.Blackout());
        owner._display->Cover();
    }
    OverStory(const OverStory&) = delete;
    OverStory& operator=(const OverStory&) = delete;
    ~OverStory()
    {
        if (LifeOf(_owner).stop_requested() || !_owner._screen)
            return;
        _owner._wardrobe->CloseWardrobe();
        if (_widget)
            _widget->Close();
        _owner._display->Uncover();
    }
    WardrobeWidget& Widget() { return *_widget; }

private:
    StoryWardrobe& _owner;
    StoryHold _hold;
    Ref<WardrobeWidget> _widget;
};

void StoryWardrobe::Construct(WardrobeController& wardrobe, WardrobeWidget::Factory& widgets,
    IWardrobeCharactersOrderService& charactersOrder, SlideDisplay& display, IStoryScreen& story, const OpenStory& open,
    IAnalyticsService& analytics)
{
    _wardrobe = &wardrobe;
    _widgets = &widgets;
    _charactersOrder = &charactersOrder;
    _display = &display;
    _story = &story;
    _open = &open;
    _analytics = &analytics;
}

void StoryWardrobe::Begin(StoryScreenViewModelBinding& screen)
{
    _screen = &screen;
    _charactersOrder->Init();
    _wardrobe->Init();
}

void StoryWardrobe::Meet(const SlideModel& slide)
{
    _charactersOrder->AddCharacterToOrderIfNeeded(slide.character);
}

bool StoryWardrobe::AsksForDonuts(const SlideModel& slide) const
{
    return _wardrobe->AsksForDonuts(slide);
}

bool StoryWardrobe::CanOpen() const
{
    const auto& slide = _display->Current();
    return slide && !slide->wardrobe_off && !_display->AsksForClothes();
}

Task<> StoryWardrobe::Open(Shared<CharacterOutfitModel> outfit)
{
    constexpr Seconds patience = 5s; // how long the slide may take to be there as a whole
    const auto cover = _story->Cover();
    AnalyticsEvent::OpenWardrobe(_analytics->GetStoryAnalyticsParam(_open->currentStoryId()), true);
    co_await SettledWithin(patience, _display->Complete(), LifeOf(*this));
    if (!_display->IsComplete() || _display->AsksForClothes()) // a slide that asks opens the wardrobe itself
        co_return;
    bool areClothesNew = false;
    const auto dressing = _wardrobe->OnDressedAnew.Subscribe([&areClothesNew] { areClothesNew = true; });
    if (!co_await IsOpened(outfit ? _wardrobe->OpenWardrobe(*outfit) : _wardrobe->OpenWardrobe()))
        co_return;
    co_await OrElse(End::Worn, Show(nullptr));
    co_await _display->ShowAgain(areClothesNew);
}

Task<bool> StoryWardrobe::Choose(Shared<SlideModel> slide)
{
    const auto hold = _story->Hold();
    if (!co_await IsOpened(_wardrobe->OpenWardrobeChoice(slide)))
        co_return false;
    if (co_await OrElse(End::Worn, Show(slide)) != End::Exit)
        co_return true;
    co_await _story->BackToMainMenuAsync();
    throw Cancelled();
}

// Shows the loading sign until the wardrobe has opened, as the server may be asked first.
Task<bool> StoryWardrobe::IsOpened(Task<bool> opening)
{
    const LoadingCover cover(_story->InGameLoadingScreen());
    co_return co_await OrElse(false, opening);
}

// Shows the wardrobe until the player has chosen or wants to leave, and ends with the screen dark. Another slide calls
// it off.
Task<StoryWardrobe::End> StoryWardrobe::Show(Shared<SlideModel> slide)
{
    const auto left = _display->UntilNext();
    auto& blackout = _screen->Blackout();
    co_await blackout.Darken();
    ThrowIfStopped(left);
    OverStory wardrobe(*this);
    const TaskSource<End> ended;
    const std::stop_callback leaving(left, [ended] { ended.Cancel(); });
    const auto exit = wardrobe.Widget().ExitEvent.Subscribe([ended] { ended.Finish(End::Exit); });
    const auto choice = _wardrobe->OnSuccessfullySelectedItem.Subscribe(
        [ended](bool isSomethingNew) { ended.Finish(isSomethingNew ? End::WornAnew : End::Worn); });
    co_await wardrobe.Widget().Show(slide);
    const auto end = co_await ended.GetTask();
    if (end == End::WornAnew) {
        wardrobe.Widget().Leave();
        co_await Delay(ActorBuilder::ChangeCostumeEffectTime);
    }
    co_await blackout.Darken();
    co_return end;
}

} // namespace Code
