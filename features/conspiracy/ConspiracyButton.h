#pragma once

#include "platform/Button.h"
#include "platform/CanvasGroup.h"
#include "platform/FrameLoop.h"
#include "platform/Routine.h"
#include "story/screen/StoryWidgetFactory.h"

namespace Code {

// A way to the cards below the story's menu bar, which fades when nobody needs it. This button is only there while it
// blinks.
class ConspiracyButton : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(Code::Button* _button MEMBER _button)
    QML_NAMED_ELEMENT(ConspiracyButtonBehaviour)
public:
    using Factory = StoryWidgetFactory<ConspiracyButton>;

    Event<>& Clicked() { return _button->Clicked; }

    // Blinks twice, or with `loop` until it is stopped. If it does so already, it goes on as it is.
    void PlayAnimation(bool loop, Seconds delay);
    void StopAnimation();

protected:
    void Awake() override { _canvasGroup->SetShown(false); }

private:
    Task<> Blink(Seconds delay, std::stop_token newer);
    Task<> FadeOut(std::stop_token newer);
    Task<> Fade(double alpha, std::stop_token newer);

    CanvasGroup* _canvasGroup = nullptr;
    Button* _button = nullptr;
    bool _isBlinking = false;
    bool _loop = false;
    Routine _sequence;
};

} // namespace Code
