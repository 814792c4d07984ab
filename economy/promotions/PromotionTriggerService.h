#pragma once

#include "economy/promotions/IPromotionTriggerService.h"
#include "economy/promotions/Promotion.h"
#include "platform/Container.h"
#include "platform/Event.h"
#include "save/IPlayerMemory.h"

#include <set>

namespace Code {

class AppActivityController;
class IScenes;
class PromotionDisplayService;
class PromotionService;
class SignalBus;
class WidgetQueueService;

// Knows the moments for offers, and which one fits each. Each greets in the menu once a run.
class PromotionTriggerService : public IPromotionTriggerService, public IPlayerMemory, public IInitializable
{
public:
    void Construct(PromotionService& promotions, PromotionDisplayService& display, WidgetQueueService& greetings,
        AppActivityController& activity, SignalBus& signalBus, IScenes& scenes);
    void Initialize() override;
    void BeginPlayer() override { _greeted.clear(); }

    // Reads the offers while the menu loads.
    Task<> LoadForMenu();
    Task<> OnMainMenuLoaded();
    Task<> OnInsufficientCurrencyAsync(std::function<void()> whenNoneIsShown) override;
    void OnFirstChapterFinished(int storyId) override;

private:
    Task<> ReadList();
    Task<> GoFirst(Task<> list);
    Task<> ShowAfterFirstChapter(int storyId);
    void TryShowWidgetOnStartup();
    // The offer of this kind, if it belongs to this story; 0 finds one that belongs to none.
    std::shared_ptr<const Promotion> FindFor(PromotionType type, int storyId) const;

    PromotionService* _promotions = nullptr;
    PromotionDisplayService* _display = nullptr;
    WidgetQueueService* _greetings = nullptr;
    AppActivityController* _activity = nullptr;
    SignalBus* _signalBus = nullptr;
    IScenes* _scenes = nullptr;
    std::set<PromotionType> _greeted;
    std::optional<Task<>> _loading;
    Subscriptions _subscriptions;
};

} // namespace Code
