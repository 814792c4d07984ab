#pragma once

#include "economy/IPaymentService.h"
#include "platform/Container.h"
#include "platform/Observable.h"
#include "story/model/SlideModel.h"

namespace Code {

class ChapterSteps;
class ChoiceRecords;
class FailedPayments;
struct OpenStory;
class IGoldRushService;
class IInGamePurchasesService;
class IStoryScreen;
class ILocalizationManager;
class IRelationController;
class ISubscriptionsService;
class SlideTexts;
class StatsService;
class StoryStore;

// Takes an answer or a thing for the player. If they can't have it, they stay where they are and are told why.
class StoryOffers : public IInitializable
{
public:
    void Construct(IStoryScreen& screen, ChapterSteps& steps, ChoiceRecords& records, const OpenStory& open,
        IInGamePurchasesService& inGamePurchasesService, FailedPayments& failedPayments, StoryStore& store,
        const StatsService& stats, const IRelationController& relations, const SlideTexts& texts,
        const ILocalizationManager& localization, IGoldRushService* goldRushService,
        ISubscriptionsService* subscriptionsService);
    void Initialize() override;

    // Prices in donuts are struck through: whoever takes it now has it for nothing.
    Observable<bool> IsGoldRush;

    // To be called by whoever is about to show what the slide offers. Where the player was told that the rush isn't for
    // them, the full prices stay until the slide is left, or until they subscribe.
    void Begin(const SlideModel& slide);

    // Owned: it counts, and its slide can be shown.
    Task<Payment> Take(Shared<SlideModel> slide, ChoiceModel choice);
    Task<Payment> Take(ItemChoiceModel item, QString name);

private:
    struct Price
    {
        StoryCurrencyPanel::CurrencyType Currency{};
        int Amount = 0;
        std::optional<int> StatId; // whose points pay
    };
    void ShowPrices(bool areFull);
    void ThrowIfHeld() const;
    bool IsGoldRushFor(StoryCurrencyPanel::CurrencyType currency, bool isSold) const;
    Task<Payment> Pay(Price price, bool isRush, std::function<Task<Payment>(bool)> step);
    template <class T>
    Task<T> Behind(Task<T> work);
    Task<bool> IsStillGoldRush();
    Task<> SayWhyNot(PaymentResult result, Price price);
    QString LackOfPoints(const Price& price) const;

    IStoryScreen* _screen = nullptr;
    ChapterSteps* _steps = nullptr;
    ChoiceRecords* _records = nullptr;
    const OpenStory* _open = nullptr;
    IInGamePurchasesService* _inGamePurchasesService = nullptr;
    FailedPayments* _failedPayments = nullptr;
    StoryStore* _store = nullptr;
    const StatsService* _stats = nullptr;
    const IRelationController* _relations = nullptr;
    const SlideTexts* _texts = nullptr;
    const ILocalizationManager* _localization = nullptr;
    IGoldRushService* _goldRushService = nullptr;
    ISubscriptionsService* _subscriptionsService = nullptr;
    int _slideId = 0;
    bool _areFullPrices = false;
    Subscriptions _rushes;
};

} // namespace Code
