#pragma once

#include "features/rating/RatingWidget.h"
#include "platform/Container.h"

namespace Code {

class SignalBus;
struct EndChapterSignal;

// Asks for stars when a second chapter has been read, until the player has given some.
class RatingRule : public IInitializable
{
public:
    void Construct(SignalBus& signalBus, RatingWidget::Factory& ratingWidgetFactory, RatingService& ratingService);
    void Initialize() override;

private:
    void OnEndChapter(const EndChapterSignal& end);

    SignalBus* _signalBus = nullptr;
    RatingWidget::Factory* _ratingWidgetFactory = nullptr;
    RatingService* _ratingService = nullptr;
    Ref<RatingWidget> _ratingWidget;
    Subscription _endings;
};

} // namespace Code
