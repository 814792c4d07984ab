/*
 * Declares the store window, half of which comes from Construct and half from QML. Construct
 * brings the services and the tab contents, QML assigns the buttons and the container, and Awake
 * needs both. From then on the current tab and the state of the phone's store reach QML through
 * tabChanged and storeChanged.
 */
#pragma once

#include "core/AppSettingsConfig.h"
#include "economy/store/StoreTabContent.h"
#include "economy/store/StoreToggleButtons.h"
#include "platform/Button.h"
#include "ui/screens/UIFactory.h"

namespace Code {

class ILocalizationManager;
class IPurchasesService;
class ProductPriceManager;
class SignalBus;
class WebShop;

// Where coffee, donuts, stars, subscriptions and outfits are bought. The cards buy; here is their shop window.
class StoreScreen : public IStoreScreen
{
    Q_OBJECT
    Q_PROPERTY(Code::StoreToggleButtons* _toggleButtons MEMBER _toggleButtons)
    Q_PROPERTY(Code::Button* _bannerButton MEMBER _bannerButton)
    Q_PROPERTY(QQuickItem* _tabContents MEMBER _tabContents)
    Q_PROPERTY(int tab READ Tab NOTIFY tabChanged)
    Q_PROPERTY(bool isInsideStory MEMBER _isInsideStory CONSTANT)
    Q_PROPERTY(bool hasBanner READ HasBanner NOTIFY storeChanged)
    Q_PROPERTY(bool hasWebShop READ HasWebShop CONSTANT)
    // Nothing can be bought here; the web shop sells all the same.
    Q_PROPERTY(bool isAway MEMBER _isAway NOTIFY storeChanged)
    QML_NAMED_ELEMENT(StoreScreenBehaviour)
public:
    struct Factory : UIFactory<StoreScreen, bool>
    {
        bool IsSingle() const override { return false; }
    };
    struct OverlayFactory : OverlayUIFactory<StoreScreen, bool>
    {
        bool IsSingle() const override { return false; }
    };

    // The services and contents are kept as pointers, so they must outlive the screen.
    void Construct(bool inStory, const AppSettingsConfig& settings, IPurchasesService& purchasesService,
        ProductPriceManager& prices, ILocalizationManager& localization, WebShop& webShop, SignalBus& signalBus,
        std::vector<StoreTabContent*> contents);

    void SelectTab(StoreButtonType tab) override;
    StoreButtonType StoreTab() const { return _storeTab; }

signals:
    void tabChanged();
    void storeChanged();
    // Raised by SelectTab even if the tab stays the same; the first choice made in Start doesn't
    // raise it.
    void toTop();

protected:
    void Awake() override;
    void OnEnable() override;
    void Start() override;

private:
    struct Content
    {
        StoreTabContent* Source = nullptr;
        Ref<Behaviour> View{}; // once its tab was open
    };
    // The enum's own number, not the place in the row of buttons that StoreToggleButtons::current
    // gives.
    int Tab() const { return int(_storeTab); }
    bool HasBanner() const;
    // Declared CONSTANT, so it relies on ReleaseStoreName staying the same while the screen lives.
    bool HasWebShop() const { return _settings->ReleaseStoreName != StoreName::Amazon; }
    void OnChangedStoreButtonAction(StoreButtonType tab);
    void ShowContents();
    Behaviour& CreateView(const StoreTabContent& source);
    Task<> WatchStore();

    bool _isInsideStory = false;
    const AppSettingsConfig* _settings = nullptr;
    IPurchasesService* _purchasesService = nullptr;
    ProductPriceManager* _prices = nullptr;
    ILocalizationManager* _localization = nullptr;
    WebShop* _webShop = nullptr;
    SignalBus* _signalBus = nullptr;

    // Assigned from QML; these three must be set before Awake, which subscribes to the buttons.
    StoreToggleButtons* _toggleButtons = nullptr;
    Button* _bannerButton = nullptr;
    QQuickItem* _tabContents = nullptr;
    // Start takes None as the sign that whoever opened the screen chose no tab.
    StoreButtonType _storeTab = StoreButtonType::None;
    std::vector<Content> _contents;
    // Starts as false: the store counts as present until WatchStore has seen it fail or waited in
    // vain.
    bool _isAway = false;
    Subscriptions _subscriptions;
};

} // namespace Code
