#pragma once

#include "menu/cards/StoryCardData.h"
#include "menu/slots/EditSlotWidget.h"
#include "menu/slots/SlotView.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

class FailedPayments;
class ICurrencyService;
class ILocalizationManager;
class IMainMenuScreensManager;
class IServerWatch;
class IShownSlots;
class ISlotsProgress;
class ISubscriptionsService;
class StoryRestart;

// The save slots of one story, ten tiles of which each shows its state: the active one can be named, another one that
// was played becomes the active one, an open one is begun, a closed one is bought, also to wake a story that rests. The
// strip does one thing at a time, takes no taps meanwhile, and shows in the end what the slots' service knows,
// whichever way it went.
class SlotViewsController : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QQuickItem* _container MEMBER _container)
    Q_PROPERTY(bool isBusy READ IsBusy NOTIFY busyChanged)
    Q_PROPERTY(bool isFilled MEMBER _isFilled NOTIFY filled)
    QML_NAMED_ELEMENT(SlotViewsControllerBehaviour)
public:
    enum class LoadingState
    {
        Started = 0,
        Finished = 1
    };
    enum class DataRefreshType
    {
        StoryIdSet = 0,
        CacheCleared = 1,
        SlotSelected = 2,
        StorySaved = 3
    };

    Event<LoadingState> OnLoading;
    // What the story's card shows has changed. The strip waits for its handlers before it shows the slots.
    Event<Task<>(DataRefreshType)> OnDataRefreshAsync;

    void Construct(ILocalizationManager& localizationManager, IPopupBuilderService& popupBuilderService,
        FailedPayments& failedPayments, const IServerWatch& server, IShownSlots& slotsService,
        const ISlotsProgress& progress, ISubscriptionsService* subscriptionsService, IMainMenuScreensManager* screens,
        const ICurrencyService& currency, StoryRestart* storyRestart, EditSlotWidget::Factory& editSlotWidgetFactory);

    void SetCardData(std::shared_ptr<StoryCardData> cardData);
    Task<> SetStoryIdAsync(int storyId);

signals:
    void busyChanged();
    void filled();

protected:
    void Awake() override;
    void OnDestroy() override;

private:
    class BusyPhase;

    bool IsBusy() const { return _busyPhases > 0; }
    void ToggleLoadingScreen(bool isEnabled);
    SlotViewModels FindModels() const;
    std::optional<SlotViewState> FindState(const SlotViewModels& models, int slotKey) const;
    void RefreshSlotViews();
    // Whether the slot's story is being begun again, and the server hasn't answered yet.
    bool IsUncertain(int slotKey) const;
    QString GetProgressValue(const SlotViewModel& model) const;

    void OnSlotClicked(int slotKey, SlotViewState viewState);
    Task<> Press(int slotKey, SlotViewState shown);
    WaysToSlot FindWays() const;
    void CreateEditWidget(std::shared_ptr<SlotViewModel> model);
    Task<> SaveStoryDataAsync(Ref<EditSlotWidget> widget, std::shared_ptr<SlotViewModel> model);
    Task<> SelectSlotAsync(int slotKey);
    Task<> CreateConfirmWidgetAsync(int slotKey);
    Task<> CreateUnlockWidgetAsync(int slotKey);
    LocalizedString FormatIntermediatePrizeText(const QString& text, const QString& args) const;
    LocalizedString NameSlot(const QString& text, int slotKey) const
    {
        return FormatIntermediatePrizeText(text, QString::number(slotKey));
    }
    Task<> InvokePurchaseAsync(int slotKey, int price);
    void TellLacking(int price);
    Task<> AskAnew(int slotKey);
    Task<> OfferClosed(int slotKey);
    Task<> OnCacheClearedAsync();

    Task<> ActivateSlot(int slotKey);
    Task<> RaiseDataRefreshAsync(DataRefreshType type);
    Task<> ShowUntilClosed(PopupBuilder popup);
    static constexpr Seconds Patience = 10s;
    // False when it failed, which is logged. The strip's end calls off the waiting, not the work; what takes too long
    // goes on behind it.
    Task<bool> Succeeds(Task<> work, Seconds patience = Patience);
    // The same for a change that counts on the device already: a server that is away isn't waited for.
    Task<bool> IsKept(Task<> change);
    Task<bool> HasNotFailed(Task<> work);
    Task<> ShowLater(Task<> work);

    ILocalizationManager* _localizationManager = nullptr;
    IPopupBuilderService* _popupBuilderService = nullptr;
    FailedPayments* _failedPayments = nullptr;
    const IServerWatch* _server = nullptr;
    IShownSlots* _slotsService = nullptr;
    const ISlotsProgress* _progress = nullptr;
    ISubscriptionsService* _subscriptionsService = nullptr;
    IMainMenuScreensManager* _screens = nullptr;
    const ICurrencyService* _currency = nullptr;
    StoryRestart* _storyRestart = nullptr;
    EditSlotWidget::Factory* _editSlotWidgetFactory = nullptr;

    QQuickItem* _container = nullptr;
    std::map<int, SlotView*> _slotViews;
    int _storyId = 0;
    std::shared_ptr<StoryCardData> _storyCardData;
    Ref<IInfoPopupWidget> _popup;
    bool _isQuestionOutdated = false;
    Ref<EditSlotWidget> _editWidget;
    Subscription _edits;
    int _busyPhases = 0;
    bool _isFilled = false;
    Subscriptions _subscriptions;
};

} // namespace Code
