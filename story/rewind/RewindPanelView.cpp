/*
 * Turns clicks on the panel into calls to the auto-advance service, and the service's changes back
 * into factorChanged for QML. Open either shows the panel or, where auto-advance isn't available,
 * offers the subscription. Whether the panel was opened is kept apart from whether it is visible,
 * so it can be hidden on one slide and return on the next.
 */
#include "story/rewind/RewindPanelView.h"

#include "economy/ISubscriptionsService.h"
#include "story/cheats/StoryCheatsService.h"
#include "story/gameplay/OpenStory.h"
#include "story/menu_bar/ShowOverStory.h"
#include "story/widgets/choices/StoryStore.h"
#include "ui/screens/InputBroadcaster.h"

namespace Code {

void RewindPanelView::Construct(IStoryScreen& screen, const OpenStory& open, StoryRewindService& rewind,
    IPopupBuilderService& popups, ISubscriptionsService* subscriptions, StoryStore& store, StoryCheatsService* cheats,
    InputBroadcaster& taps)
{
    _screen = &screen;
    _open = &open;
    _rewind = &rewind;
    _popups = &popups;
    _subscriptions = subscriptions;
    _store = &store;
    _cheats = cheats;
    _taps = &taps;
}

void RewindPanelView::Awake()
{
    Hide();
    // Both properties, factor and takesTaps, share this one signal, so it is sent for a change of
    // speed and for IsJustOver alike.
    _listening += _rewind->OnRewindSetActive.Subscribe([this](bool) { emit factorChanged(); });
    _listening += _rewind->IsJustOver.Watch([this](bool) { emit factorChanged(); });
    _listening += _taps->RegisterCallback([this] { OnTap(); });
    if (_subscriptions)
        _listening += _subscriptions->SubscriptionStatus().Watch([this](bool isActive) {
            if (!isActive)
                Close();
        });
}

// A tap anywhere else stops auto-advance: the reader wants to look at something.
void RewindPanelView::OnTap()
{
    // The tap's place is in scene coordinates, while contains expects those of the pill.
    if (!_pill->contains(_pill->mapFromScene(_taps->Place())))
        StopRewind();
}

void RewindPanelView::Open()
{
    if (!IsAvailable())
        return Forget(OfferSubscription());
    // Set before Show, which only makes the panel visible if this is true.
    _isPanelShown = true;
    Show();
}

void RewindPanelView::SetVisibility(bool isVisible)
{
    _canvasGroup->SetShown(isVisible);
    _rewind->IsPanelVisible = isVisible;
}

bool RewindPanelView::IsAvailable() const
{
    // The first chapter is open to everyone; from the second on it takes a subscription or the
    // cheat.
    return (_cheats && _cheats->IsRewindAwalable) || _open->currentChapter->order == 1 ||
           (_subscriptions && _subscriptions->IsSubscriptionActive());
}

Task<> RewindPanelView::OfferSubscription()
{
    auto offer =
        _popups->NewStoryPopup("CreateOpenRewindPopup").WithTitle("Rewind.Title").AddContent("Rewind.Description");
    _store->OfferSubscription(offer);
    return ShowOverStory(*_screen, offer.WithCloseButtons("Rating.Back", false), Life());
}

void RewindPanelView::press(int factor)
{
    // Read before stopping, which sets the factor to 0. While 2 runs, press(2) only stops it, and
    // press(3) stops it and starts 3.
    const bool isRunning = factor == Factor();
    StopRewind();
    if (!isRunning)
        _rewind->Rewind(RewindFactor(factor));
}

void RewindPanelView::StopRewind()
{
    if (_rewind->IsRewindActive())
        _rewind->StopRewind();
}

void RewindPanelView::Close()
{
    StopRewind();
    _isPanelShown = false;
    Hide();
}

} // namespace Code
