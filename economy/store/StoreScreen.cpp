/*
 * Runs the store's window: one tab is current, and the views bound to it are made when it is first
 * opened and kept for later. Taps on the tab buttons and calls from other code meet in SelectTab,
 * which sets the tab, updates the buttons and switches the contents. Meanwhile WatchStore finds
 * out whether purchases can be made, and storeChanged carries the answer to QML.
 */
#include "economy/store/StoreScreen.h"

#include "core/AppSignals.h"
#include "core/ILocalizationManager.h"
#include "economy/purchases/IPurchasesService.h"
#include "economy/purchases/WebShop.h"
#include "economy/store/ProductPriceManager.h"
#include "platform/SignalBus.h"
#include "platform/StopAfter.h"
#include "server/AnalyticsEvent.h"

namespace Code {

namespace {
constexpr Seconds PatienceForStore = 15s;
}

void StoreScreen::Construct(bool inStory, const AppSettingsConfig& settings, IPurchasesService& purchasesService,
    ProductPriceManager& prices, ILocalizationManager& localization, WebShop& webShop, SignalBus& signalBus,
    std::vector<StoreTabContent*> contents)
{
    _isInsideStory = inStory;
    _settings = &settings;
    _purchasesService = &purchasesService;
    _prices = &prices;
    _localization = &localization;
    _webShop = &webShop;
    _signalBus = &signalBus;
    for (auto* source : contents)
        _contents.push_back({source});
}

void StoreScreen::Awake()
{
    _subscriptions +=
        _toggleButtons->ChangedStoreButtonAction.Subscribe([this](StoreButtonType tab) { SelectTab(tab); });
    _subscriptions += _bannerButton->Clicked.Subscribe([this] {
        AnalyticsEvent::OpenStoreBanner();
        _webShop->Open();
    });
    // hasBanner depends on the locale and is announced by storeChanged, so a new language has to
    // raise it.
    _subscriptions += _localization->OnLocaleChanged.Subscribe([this](const QString&) { emit storeChanged(); });
    Forget(WatchStore());
    Forget(_prices->PullDownMissingPrices());
}

void StoreScreen::OnEnable()
{
    _signalBus->Fire(OpenStoreScreenSignal{_isInsideStory});
}

void StoreScreen::Start()
{
    if (_storeTab == StoreButtonType::None) // whoever opened it had no wish
        OnChangedStoreButtonAction(StoreButtonType::Coffee);
}

bool StoreScreen::HasBanner() const
{
    return _settings->EnableStoreBanner && _localization->CurrentLocaleCode() == "ru";
}

void StoreScreen::SelectTab(StoreButtonType tab)
{
    emit toTop();
    OnChangedStoreButtonAction(tab);
}

void StoreScreen::OnChangedStoreButtonAction(StoreButtonType tab)
{
    // A None passed in becomes Donuts, while Start picks Coffee if no tab was set before it.
    // SelectTab(None) ahead of Start thus ends on Donuts, as _storeTab is no longer None by then.
    _storeTab = tab == StoreButtonType::None ? StoreButtonType::Donuts : tab;
    _toggleButtons->Init(_storeTab);
    ShowContents();
    emit tabChanged();
}

void StoreScreen::ShowContents()
{
    for (auto& [source, view] : _contents) {
        const bool isOpen = source->Tab == _storeTab;
        if (view)
            view->SetActive(false); // the same tab is opened anew, too
        else if (isOpen)
            view = &CreateView(*source);
        if (view)
            view->SetActive(isOpen);
    }
}

Behaviour& StoreScreen::CreateView(const StoreTabContent& source)
{
    auto& view = source.Create();
    view.setParentItem(_tabContents);
    view.setParent(_tabContents);
    const auto fit = [this, &view] { view.setWidth(_tabContents->width()); };
    // The view is the connection's context, so the link goes when the view does. widthChanged
    // reports later changes only, hence the call by hand below.
    connect(_tabContents, &QQuickItem::widthChanged, &view, fit);
    fit();
    return view;
}

Task<> StoreScreen::WatchStore()
{
    const auto tell = [this](bool isAway) {
        _isAway = isAway;
        emit storeChanged();
    };
    // Subscribed before the wait, so a store that gets ready after the 15 seconds still clears
    // isAway.
    _subscriptions += _purchasesService->InitializeEvent.Subscribe([=] { tell(false); });
    const auto& status = _purchasesService->PurchaseInitializationStatus();
    // Ends on success, on a stated reason or when patience runs out. Which of them it was doesn't
    // matter: the status is read again below.
    co_await IsCancelled(WaitUntil(
        [&status] { return status.IsInitialize || !status.Reason.isEmpty(); }, StopAfter(PatienceForStore, Life())));
    tell(!status.IsInitialize);
}

} // namespace Code
