/*
 * Runs the strip of save slots for one story: fills the tiles and turns a press into editing,
 * selecting, confirming or unlocking. FindModels and FindState judge what a slot is now;
 * RefreshSlotViews paints that, and Press compares it with what the player saw. Waits for loads,
 * saves and purchases have a limit, after which ShowLater repaints once the work ends. BusyPhase
 * objects nest around the longer operations, and the last to end repaints the strip.
 * SetStoryIdAsync has to give the story first, as nearly all the questions to the services are
 * about it.
 */
#include "menu/slots/SlotViewsController.h"

#include "core/ILocalizationManager.h"
#include "economy/FailedPayments.h"
#include "economy/ICurrencyService.h"
#include "economy/IPaymentService.h"
#include "economy/ISubscriptionsService.h"
#include "menu/description/StoryRestart.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "platform/Text.h"
#include "save/IShownSlots.h"
#include "save/ISlotsProgress.h"
#include "server/IServerWatch.h"
#include "ui/kit/Theme.h"
#include "ui/screens/IMainMenuScreensManager.h"

namespace Code {

namespace {

// When this runs out the purchase isn't given up: it goes on behind a popup that says so.
constexpr Seconds PatienceOfBuyer = 15s;
constexpr Seconds PatienceAfterPurchase = 5s; // the player has already waited for the purchase itself
// The free slot and a subscriber's can't be bought.
constexpr int MostPurchasedSlots = ISlotsProgress::MAX_SLOTS - 1;

// Lets "Season 1, chapter 10 (10 of 24)" break only where its parts end.
QString InParts(QString text)
{
    // All blanks become no-break ones first; then those after a comma and before a bracket are
    // turned back. The example can break into "Season 1,", "chapter 10" and "(10 of 24)", but
    // never between "10" and "of".
    const QString glue = QChar(QChar::Nbsp);
    return text.replace(' ', glue).replace(',' + glue, ", ").replace(glue + '(', " (");
}

} // namespace

// The strip is busy as long as such an object lives.
class SlotViewsController::BusyPhase
{
public:
    // Phases nest: OfferClosed holds one while the unlock question opens another. Only the step
    // from 0 to 1 starts the loading sign, and only the return to 0 ends it.
    explicit BusyPhase(SlotViewsController& strip) : _strip(strip), _life(strip.Life())
    {
        if (_strip._busyPhases++ == 0)
            _strip.ToggleLoadingScreen(true);
    }
    BusyPhase(const BusyPhase&) = delete;
    BusyPhase& operator=(const BusyPhase&) = delete;
    ~BusyPhase()
    {
        // A coroutine may be unwound after the strip has gone. The token was copied for that case,
        // and it is asked first, so that _strip isn't touched any more.
        if (_life.stop_requested() || --_strip._busyPhases > 0)
            return;
        // Painted before the sign goes, so the player doesn't see the old tiles uncovered.
        _strip.RefreshSlotViews();
        _strip.ToggleLoadingScreen(false);
    }

private:
    SlotViewsController& _strip;
    const std::stop_token _life;
};

// The services passed as pointers may be null: without subscriptions, screens or a restart service
// the strip works on, and just leaves out what depends on them. The references have to outlive it.
void SlotViewsController::Construct(ILocalizationManager& localizationManager,
    IPopupBuilderService& popupBuilderService, FailedPayments& failedPayments, const IServerWatch& server,
    IShownSlots& slotsService, const ISlotsProgress& progress, ISubscriptionsService* subscriptionsService,
    IMainMenuScreensManager* screens, const ICurrencyService& currency, StoryRestart* storyRestart,
    EditSlotWidget::Factory& editSlotWidgetFactory)
{
    _localizationManager = &localizationManager;
    _popupBuilderService = &popupBuilderService;
    _failedPayments = &failedPayments;
    _server = &server;
    _slotsService = &slotsService;
    _progress = &progress;
    _subscriptionsService = subscriptionsService;
    _screens = screens;
    _currency = &currency;
    _storyRestart = storyRestart;
    _editSlotWidgetFactory = &editSlotWidgetFactory;
}

void SlotViewsController::Awake()
{
    for (auto* item : _container->childItems())
        if (auto* view = qobject_cast<SlotView*>(item)) {
            // Tiles are numbered by their order in the container, from 1. Other children are
            // skipped and don't use up a number, so the order in QML decides which slot a tile
            // shows.
            const int slot = int(_slotViews.size()) + 1;
            view->SetKey(slot);
            _slotViews[slot] = view;
            _subscriptions += view->OnClicked.Subscribe(
                [this](int slotKey, SlotViewState viewState) { OnSlotClicked(slotKey, viewState); });
        }
    _subscriptions += _slotsService->OnSlotModelsCacheCleared.Subscribe([this] { Forget(OnCacheClearedAsync()); });
}

void SlotViewsController::OnDestroy()
{
    if (_popup)
        _popup->Close();
    if (_editWidget)
        _editWidget->Close();
}

void SlotViewsController::SetCardData(std::shared_ptr<StoryCardData> cardData)
{
    _storyCardData = std::move(cardData);
    // Before the first filling there is nothing to repaint, and during a busy phase its end
    // repaints anyway.
    if (_isFilled && !IsBusy())
        RefreshSlotViews();
}

void SlotViewsController::ToggleLoadingScreen(bool isEnabled)
{
    emit busyChanged();
    OnLoading(isEnabled ? LoadingState::Started : LoadingState::Finished);
}

// What the device knows of the slots can be used at once: what the player does with them counts, also when the server
// tells later that they have changed. What another one costs depends on the subscription, too.
Task<> SlotViewsController::SetStoryIdAsync(int storyId)
{
    // Set before anything else, because FindModels asks for the slots of _storyId.
    _storyId = storyId;
    const auto known = FindModels();
    // One slot without a StoryModel is enough to make the player wait for the loading; so is an
    // empty list, for which all_of alone would be true.
    const bool isKnown = !known.empty() && std::ranges::all_of(known,
                                               [](const auto& slot) { return slot.second->StoryModel != nullptr; });
    const auto loading = _slotsService->LoadSlotsAsync(storyId, SlotsLoadingMode::Default);
    if (_subscriptionsService)
        Forget(_subscriptionsService->LoadDataAndCheckStoreAsync(false, true));
    // The tiles are painted from the cache without a busy phase, and the load that was already
    // started repaints them when it ends.
    if (isKnown) {
        RefreshSlotViews();
        co_return Forget(ShowLater(loading));
    }
    const BusyPhase busy(*this);
    co_await Succeeds(loading);
    co_await RaiseDataRefreshAsync(DataRefreshType::StoryIdSet);
}

// The subscription has changed, and with it the number of slots and the price of the next one.
Task<> SlotViewsController::OnCacheClearedAsync()
{
    if (_storyId == 0)
        co_return;
    const BusyPhase busy(*this);
    if (_popup) {
        // Set before Close, as closing wakes the coroutine that waits in ShowUntilClosed. Its
        // caller then reads the flag to tell an outdated question from one that the player
        // dismissed.
        _isQuestionOutdated = true;
        _popup->Close();
    }
    co_await Succeeds(_slotsService->LoadSlotsAsync(_storyId, SlotsLoadingMode::ClearCache));
    co_await RaiseDataRefreshAsync(DataRefreshType::CacheCleared);
}

Task<> SlotViewsController::RaiseDataRefreshAsync(DataRefreshType type)
{
    // The event returns one task for each handler. They are awaited in turn, each with its own
    // patience, and a failed one is logged without keeping the next from being awaited.
    for (const auto handlers = OnDataRefreshAsync(type); const auto& handler : handlers)
        co_await Succeeds(handler);
}

// False means a failure that was seen. Work that is still running when the patience ends gives
// true, so callers must not take true for finished.
Task<bool> SlotViewsController::Succeeds(Task<> work, Seconds patience)
{
    co_await SettledWithin(patience, work, Life());
    co_return co_await HasNotFailed(work);
}

// Like Succeeds, but the waiting is left to the server watch. It is used for changes that the
// player makes: saving a slot and selecting one.
Task<bool> SlotViewsController::IsKept(Task<> change)
{
    co_await _server->WaitFor(change, Patience, Life());
    co_return co_await HasNotFailed(change);
}

Task<bool> SlotViewsController::HasNotFailed(Task<> work)
{
    // Unfinished work is neither dropped nor reported as failed; ShowLater follows it to its end.
    if (!work.IsDone()) {
        Forget(ShowLater(work));
        co_return true;
    }
    try {
        // The task is done, so this only fetches its outcome. Cancelled is passed on to end the
        // caller too, while other errors are logged and become false.
        co_await work;
        co_return true;
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        Log::Error(QString("story %1: %2").arg(_storyId).arg(error.what()));
        co_return false;
    }
}

// Brings late results to the strip. During a busy phase the painting is left to the end of that
// phase, but the listeners are told in either case.
Task<> SlotViewsController::ShowLater(Task<> work)
{
    co_await OrLogged(work);
    if (!IsBusy())
        RefreshSlotViews();
    co_await RaiseDataRefreshAsync(DataRefreshType::StoryIdSet);
}

// All slots of the story but the closed ones in which nothing was begun: they are like those that were never open.
SlotViewModels SlotViewsController::FindModels() const
{
    auto models = _slotsService->GetSlotViewModels(_storyId);
    // Works on a local map, so the service's own list keeps these slots. One whose StoryModel is
    // missing stays in: it is unknown, not empty.
    std::erase_if(models, [this](const auto& slot) {
        const auto& [index, model] = slot;
        return model->IsResting && model->StoryModel && _progress->GetLastChapter({_storyId, index}) == 0;
    });
    return models;
}

// Nothing for a slot that can't be read, or not yet: it must not be sold or written. What is sold in each closed one is
// the next that opens.
std::optional<SlotViewState> SlotViewsController::FindState(const SlotViewModels& models, int slotKey) const
{
    // A slot missing from a filled list is known to be closed. Missing from an empty list it is
    // unknown, since nothing has been loaded.
    const auto isKnown = [&](int index) {
        const auto found = models.find(index);
        return found == models.end() ? !models.empty() : found->second->StoryModel != nullptr;
    };
    const auto found = models.find(slotKey);
    const bool isClosed = found == models.end() || found->second->IsResting;
    const auto next = _slotsService->GetNextSlot(_storyId);
    // A closed tile needs a known next slot as well. If tile 4 is closed and 3 is next, pressing 4
    // sells 3, so an unread 3 makes 4 unknown too.
    if (!isKnown(slotKey) || (isClosed && !(next && isKnown(*next))))
        return std::nullopt;
    return isClosed ? SlotViewState::Blocked : found->second->ViewState;
}

// Paints all tiles from one reading of the models and the ways, so they agree with each other. A
// tile without a known state looks Blocked but can't be pressed.
void SlotViewsController::RefreshSlotViews()
{
    const auto models = FindModels();
    const auto ways = FindWays();
    for (const auto& [slot, view] : _slotViews) {
        const auto found = models.find(slot);
        const auto* model = found == models.end() ? nullptr : found->second.get();
        const auto state = FindState(models, slot);
        view->SetKnown(state.has_value());
        // The name is the player's own text, so it passes through PlainInMarkup before it becomes
        // a label.
        view->SetLabel(model ? PlainInMarkup(model->SlotName) : QString());
        view->SetProgress(model ? GetProgressValue(*model) : QString());
        view->SetState(state.value_or(SlotViewState::Blocked));
        view->SetResting(model && model->IsResting, ways);
    }
    _isFilled = true;
    emit filled();
}

QString SlotViewsController::GetProgressValue(const SlotViewModel& model) const
{
    // An ellipsis stands in for the progress as long as the outcome of a restart isn't certain.
    if (IsUncertain(model.SlotIndex))
        return QString(QChar(0x2026));
    const auto state = model.ViewState;
    // A resting slot keeps its progress on show though it is closed; an Available one has none to
    // tell.
    const bool isPlayed = model.IsResting || state == SlotViewState::Inactive || state == SlotViewState::Active;
    if (!model.StoryModel || !isPlayed)
        return {};
    if (_storyCardData)
        if (const auto& texts = _storyCardData->SeasonAndChapterAllSlots; texts.contains(model.SlotIndex))
            return InParts(texts.at(model.SlotIndex));
    // Used when the card has no text for this slot: chapter 10 of 24 gives "10/24".
    return QString("%1/%2").arg(model.CurrentChapter).arg(model.ChaptersTotal);
}

bool SlotViewsController::IsUncertain(int slotKey) const
{
    return _storyRestart && _storyRestart->IsUncertain({_storyId, slotKey});
}

void SlotViewsController::OnSlotClicked(int slotKey, SlotViewState viewState)
{
    // Popups are shown within a busy phase, so this also drops presses made while one is open.
    if (IsBusy())
        return;
    if (IsUncertain(slotKey))
        return _storyRestart->TellUncertain();
    Forget(Press(slotKey, viewState));
}

// The menu renews its saves behind the page: what the tile showed may be gone, or not be read again yet.
Task<> SlotViewsController::Press(int slotKey, SlotViewState shown)
{
    // If the tile no longer matches, the slots are loaded again before anything is decided.
    if (FindState(FindModels(), slotKey) != shown)
        co_await SetStoryIdAsync(_storyId);
    // Read afresh, because the wait above may have replaced the models.
    const auto models = FindModels();
    const bool isResting = models.contains(slotKey) && models.at(slotKey)->IsResting;
    const auto state = FindState(models, slotKey);
    if (shown != SlotViewState::Blocked && isResting)
        co_return co_await SelectSlotAsync(slotKey); // which tells so
    // The slot was open on the tile and is closed now, so its price is offered instead of the
    // action that was pressed.
    if (shown != SlotViewState::Blocked && state == SlotViewState::Blocked)
        co_return co_await OfferClosed(slotKey);
    // After any other change nothing is done for the player, who can look at the new tile and
    // press again.
    if (state != shown)
        co_return;
    switch (shown) {
    // Active can only come from a model that was found, so at() has its entry here.
    case SlotViewState::Active: co_return CreateEditWidget(models.at(slotKey));
    case SlotViewState::Inactive: co_return co_await SelectSlotAsync(slotKey);
    case SlotViewState::Available: co_return co_await CreateConfirmWidgetAsync(slotKey);
    case SlotViewState::Blocked: co_return co_await CreateUnlockWidgetAsync(slotKey);
    }
}

void SlotViewsController::CreateEditWidget(std::shared_ptr<SlotViewModel> model)
{
    auto& widget = _editSlotWidgetFactory->Create();
    _editWidget = &widget;
    // The handler passes the widget on as a Ref, since it may be closed before the saving ends.
    _edits = widget.OnSlotEdited.Subscribe([this](EditSlotWidget& edited, std::shared_ptr<SlotViewModel> model) {
        Forget(SaveStoryDataAsync(&edited, std::move(model)));
    });
    widget.SetViewModel(std::move(model), _storyCardData.get());
}

// What the server didn't take yet stays on the device and is sent again.
Task<> SlotViewsController::SaveStoryDataAsync(Ref<EditSlotWidget> widget, std::shared_ptr<SlotViewModel> model)
{
    const BusyPhase busy(*this);
    // The result isn't asked for: the widget closes and the listeners hear of the save either way.
    co_await IsKept(_slotsService->SaveStoryData(model));
    if (widget)
        widget->Close();
    co_await RaiseDataRefreshAsync(DataRefreshType::StorySaved);
}

Task<> SlotViewsController::SelectSlotAsync(int slotKey)
{
    const BusyPhase busy(*this);
    co_await ActivateSlot(slotKey);
}

// Opens no busy phase itself; both callers hold one. If the selection fails, the slots are read
// anew with the cache cleared, and the listeners are told after that.
Task<> SlotViewsController::ActivateSlot(int slotKey)
{
    if (!FindState(FindModels(), slotKey)) // it has become unknown since the question was asked
        co_await Succeeds(_slotsService->LoadSlotsAsync(_storyId, SlotsLoadingMode::Default));
    // Otherwise the strip would name another active slot than the one in which the story opens.
    if (!co_await IsKept(_slotsService->SelectSlotModelView({_storyId, slotKey}, true)))
        co_await Succeeds(_slotsService->LoadSlotsAsync(_storyId, SlotsLoadingMode::ClearCache));
    co_await RaiseDataRefreshAsync(DataRefreshType::SlotSelected);
    const auto models = FindModels();
    const bool hasClosed = FindState(models, slotKey) == SlotViewState::Blocked;
    if (hasClosed && !models.contains(slotKey)) // a save is told to rest, an empty place can only be opened again
        co_await OfferClosed(slotKey);
}

// Mostly the subscription has ended, on which the price depends.
Task<> SlotViewsController::OfferClosed(int slotKey)
{
    const BusyPhase busy(*this);
    if (_subscriptionsService)
        co_await Succeeds(_subscriptionsService->LoadDataAndCheckStoreAsync(false, true));
    // Comes after the subscription has been refreshed, so that the new question shows the ways and
    // the price that hold now.
    co_await AskAnew(slotKey);
}

// While the popup is open, the loading sign is hidden: the popup keeps taps away by itself.
Task<> SlotViewsController::ShowUntilClosed(PopupBuilder popup)
{
    // Cleared for each question, or a change during an earlier one would make this one seem
    // outdated.
    _isQuestionOutdated = false;
    _popup = co_await popup.Create(Life());
    if (!_popup)
        co_return;
    // Calls OnLoading directly: the caller's BusyPhase goes on, so presses are still refused while
    // the sign is hidden. The sign returns after the popup closes, and the end of the phase takes
    // it away.
    OnLoading(LoadingState::Finished);
    Forget(_popup->Show());
    co_await _popup->WaitForClose();
    OnLoading(LoadingState::Started);
}

// The subscription has changed, and with it what the question was about.
Task<> SlotViewsController::AskAnew(int slotKey)
{
    co_await Succeeds(_slotsService->LoadSlotsAsync(_storyId, SlotsLoadingMode::Default));
    // Only Available and Blocked leave something to ask. If the slot has opened or become unknown
    // meanwhile, this ends quietly.
    const auto state = FindState(FindModels(), slotKey);
    if (state == SlotViewState::Available)
        co_await CreateConfirmWidgetAsync(slotKey);
    else if (state == SlotViewState::Blocked)
        co_await CreateUnlockWidgetAsync(slotKey);
}

Task<> SlotViewsController::CreateConfirmWidgetAsync(int slotKey)
{
    const BusyPhase busy(*this);
    // Shared by the button's handler and this coroutine. It stays false when the popup is closed
    // in another way.
    const auto isConfirmed = std::make_shared<bool>(false);
    co_await ShowUntilClosed(_popupBuilderService->NewAnimatedPopup("CreateConfirmWidgetAsync")
            .WithTopCloseButton()
            .WithTitle(NameSlot("UseNewSlotWidget.Header", slotKey))
            .AddContent("UseNewSlotWidget.Description")
            .AddPrimaryButton("UseNewSlotWidget.ContinueWithNewProgress", [isConfirmed](IInfoPopupWidget& popup) {
                *isConfirmed = true;
                popup.Close();
            }));
    // A confirmation counts even if the subscription changed meanwhile; ActivateSlot judges the
    // slot again.
    if (*isConfirmed)
        co_await ActivateSlot(slotKey);
    else if (_isQuestionOutdated)
        co_await AskAnew(slotKey);
}

WaysToSlot SlotViewsController::FindWays() const
{
    WaysToSlot ways;
    // Without a value the slot can't be bought. With MAX_SLOTS at 5, for example, the price would
    // disappear after the fourth purchase.
    if (_slotsService->GetPurchasedSlotsCount(_storyId) < MostPurchasedSlots)
        ways.Price = _slotsService->GetSlotPrice(_storyId);
    ways.IsSubscriptionOnSale =
        _subscriptionsService && _subscriptionsService->IsOnSale() && _screens && _screens->CanOpen(ScreenName::Store);
    return ways;
}

Task<> SlotViewsController::CreateUnlockWidgetAsync(int slotKey)
{
    enum class Way
    {
        None,
        Purchase,
        Subscription
    };
    const BusyPhase busy(*this);
    const auto chosen = std::make_shared<Way>(Way::None);
    const auto choose = [chosen](Way way) {
        return [chosen, way](IInfoPopupWidget& popup) {
            *chosen = way;
            popup.Close();
        };
    };
    // The question is about the next slot to open, not the pressed one: slotKey serves only to ask
    // again.
    const auto next = _slotsService->GetNextSlot(_storyId);
    const auto [price, isSubscriptionOnSale] = FindWays();
    const bool isAnyLeft = next && (price || isSubscriptionOnSale);
    // FindModels leaves out closed slots in which nothing was begun. If the next one is still
    // there, it holds a resting save and gets the texts for that, such as
    // "RestingSlotWidget.Header".
    const QString widget = isAnyLeft && FindModels().contains(*next) ? "RestingSlotWidget." : "UnlockSlotWidget.";
    auto popup = _popupBuilderService->NewAnimatedPopup("CreateUnlockWidgetAsync")
                     .WithTitle(isAnyLeft ? NameSlot(widget + "Header", *next) : "UnlockSlotWidget.NoMoreHeader")
                     .AddContent(widget + (isAnyLeft ? "Description" : "NoMore"))
                     .WithTopCloseButton();
    if (price)
        popup.AddButton(FormatIntermediatePrizeText("UnlockSlotWidget.HardCurrencyButton", Theme::figure(*price)),
            {PopupButtonType::Primary, PopupIconType::Donut, PopupIconType::Disabled}, choose(Way::Purchase));
    if (isSubscriptionOnSale)
        popup.AddButton("UnlockSlotWidget.SubscriptionButton",
            {PopupButtonType::Primary, PopupIconType::Subscription, PopupIconType::Disabled},
            choose(Way::Subscription));
    if (!isAnyLeft)
        popup.AddDefaultCloseButton("GameUpdateWidget.Ok");
    co_await ShowUntilClosed(popup);
    // The popup may have been open for long. Unless the same slot is still next, the price and
    // title shown belong to another one, so neither way is taken and the question is asked anew.
    const bool isStillNext = next == _slotsService->GetNextSlot(_storyId);
    if (*chosen == Way::Purchase && isStillNext)
        co_await InvokePurchaseAsync(*next, *price);
    else if (*chosen == Way::Subscription && isStillNext)
        _slotsService->OpenShop();
    else if (*chosen != Way::None || _isQuestionOutdated)
        co_await AskAnew(slotKey);
}

void SlotViewsController::TellLacking(int price)
{
    // The missing part, not the price: with a price of 50 and 30 in hand the popup names 20.
    const int lacking = price - _currency->hardCurrencyProperty();
    auto popup = _popupBuilderService->NewAnimatedPopup("TellLacking")
                     .WithTopCloseButton()
                     .WithTitle("Offer.Lacking.Title")
                     .AddContent(FormatIntermediatePrizeText("UnlockSlotWidget.Lacking", Theme::figure(lacking)));
    if (_screens && _screens->CanOpen(ScreenName::Store))
        popup.AddPrimaryButton("MenuWidget.ToShop.Exclamation", [this](IInfoPopupWidget& widget) {
            widget.Close();
            _screens->OpenStoreScreen(StoreButtonType::Donuts, "Slot");
        });
    else
        popup.AddDefaultCloseButton("GameUpdateWidget.Ok");
    Forget(popup.CreateAndShow(Life()));
}

LocalizedString SlotViewsController::FormatIntermediatePrizeText(const QString& text, const QString& args) const
{
    // The text is localized first and then filled, so "{0}" has to stand in each translation that
    // shows the figure. The result is wrapped as a constant, ready to be shown.
    return ToConstantLocalizedString(_localizationManager->GetLocalizedValueWithoutAsync(text).replace("{0}", args));
}

Task<> SlotViewsController::InvokePurchaseAsync(int slotKey, int price)
{
    // Counted before the purchase, to notice below whether slots have opened or closed in the
    // meantime.
    const int open = _slotsService->GetOpenSlotsCount(_storyId);
    const auto buying = _slotsService->BuySlotAsync(_storyId, price);
    co_await SettledWithin(PatienceOfBuyer, buying, Life());
    if (!buying.IsDone()) {
        // The purchase may still succeed, so its end is awaited in the background and the strip
        // repainted then. No failure is told here.
        Forget(ShowLater(Settled(buying)));
        Forget(NewSimpleOkPopup(*_popupBuilderService, "Purchase.Late.Header", "UnlockSlotWidget.Late",
            "GameUpdateWidget.Ok", "UnlockSlotWidget.Late")
                .CreateAndShow(Life()));
        co_return;
    }
    // Stays so if the purchase throws, and the player is then told Refused.
    auto result = SlotPurchaseResult::Failed;
    try {
        result = co_await buying;
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        Log::Error(QString("buying a slot of story %1: %2").arg(_storyId).arg(error.what()));
    }
    static const std::map<SlotPurchaseResult, PaymentResult> failures = {
        {SlotPurchaseResult::Failed, PaymentResult::Refused},
        {SlotPurchaseResult::Unreached, PaymentResult::Unreached},
        {SlotPurchaseResult::Unknown, PaymentResult::Unknown},
        {SlotPurchaseResult::PriceChanged, PaymentResult::PriceChanged},
    };
    // Has a popup of its own, which names the missing sum, and so isn't in the table above.
    if (result == SlotPurchaseResult::TooLittle)
        co_return TellLacking(price);
    if (const auto failure = failures.find(result); failure != failures.end())
        co_return Forget(_failedPayments->Tell(failure->second));
    // The old list doesn't have the new slot, hence the cleared cache. The shorter patience lets
    // the strip go on if the server is slow; ShowLater brings the rest.
    co_await Succeeds(_slotsService->LoadSlotsAsync(_storyId, SlotsLoadingMode::ClearCache), PatienceAfterPurchase);
    co_await RaiseDataRefreshAsync(DataRefreshType::StoryIdSet);
    // After a purchase the player goes straight on to begin in the new slot, if it already shows
    // as Available. With None the question returns only when the number of open slots has changed,
    // say from 2 to 3.
    if (result == SlotPurchaseResult::HardCurrencyPurchase &&
        FindState(FindModels(), slotKey) == SlotViewState::Available)
        co_await CreateConfirmWidgetAsync(slotKey);
    else if (result == SlotPurchaseResult::None && _slotsService->GetOpenSlotsCount(_storyId) != open)
        co_await AskAnew(slotKey);
}

} // namespace Code
