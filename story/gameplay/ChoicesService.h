#pragma once

#include "platform/Container.h"
#include "platform/Observable.h"
#include "platform/Task.h"
#include "story/model/SlideModel.h"

namespace Code {

struct OpenStory;
class IInGamePurchasesService;
class IRelationController;

// Which choices a slide offers, and the countdown of a timed one. There is one countdown at a time; it belongs to the
// dialogue line that started it.
class ChoicesService : public IDisposable
{
public:
    static constexpr int SpeedMilliSeconds = 50;

    ~ChoicesService() override { Dispose(); }
    void Construct(const OpenStory& open, IInGamePurchasesService& purchases, IRelationController& relations);
    void Dispose() override { _timer.request_stop(); }

    // Nothing for a slide without choices; an empty list when none of them is on offer.
    std::optional<std::vector<ChoiceModel>> GetValidChoices(const SlideModel& slide) const;
    // What is taken when the time is up: the first choice that costs nothing (any more).
    const ChoiceModel* GetSelectedChoice(const std::vector<ChoiceModel>& choices) const;
    bool IsChoicePurchased(const ChoiceModel& choice) const;
    // Whether an answer or a thing on the slide costs donuts that the player hasn't paid yet.
    bool AsksForDonuts(const SlideModel& slide) const;

    void SetDelay(int seconds);
    // Goes on where the countdown was stopped. Each line has a number of its own, so none stops another's.
    void StartTimer(int line);
    void StopTimer(int line);
    // The time that has passed; 0 when the countdown is over.
    Observable<float> Seconds;

private:
    bool IsPassOnNumberConditions(const ChoiceModel& choice) const;
    bool IsPassComparisonConditions(const ChoiceModel& choice) const;
    int GetPoints(int characterId) const;
    bool IsHad(const ChoiceModel& choice) const; // for nothing, or paid already
    Task<> CountDown(std::stop_token stop);

    const OpenStory* _open = nullptr;
    IInGamePurchasesService* _purchases = nullptr;
    IRelationController* _relations = nullptr;

    int _delay = 0;
    float _seconds = 0;
    int _line = 0;
    std::stop_source _timer{std::nostopstate};
};

} // namespace Code
