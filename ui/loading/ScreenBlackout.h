#pragma once

#include "platform/Behaviour.h"
#include "platform/CanvasGroup.h"
#include "platform/FrameLoop.h"
#include "platform/Routine.h"

namespace Code {

// The black panel that some screens fade in and out around their transitions.
class ScreenBlackout : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    QML_NAMED_ELEMENT(ScreenBlackoutBehaviour)
public:
    using Complete = std::function<void()>;
    static constexpr double DefaultFadeSpeed = 0.85;

    // From 0 to 1; between them while it fades.
    double Darkness() const { return _canvasGroup->Alpha(); }
    // At once. A fade that runs goes on from there.
    void SetVisibility(bool isVisible, const Complete& complete = {});
    // `execution` ends a running fade, whose `complete` is then never called. Otherwise this one waits for its end, in
    // place of another that waits, without delays and at the default speed.
    void ChangeVisibility(double value, Seconds delayUntil, Seconds delayAfter, bool execution, Complete complete = {},
        double fadeSpeed = DefaultFadeSpeed);
    // Ends as soon as nothing can be seen any more.
    Task<> Darken(std::stop_token stop = {});
    Task<> DoFade(double value, Seconds delayBefore, Seconds delayAfter, Seconds duration, std::stop_token stop = {});

protected:
    void Awake() override { SetVisibility(false); }

private:
    struct FadeRequest
    {
        double value;
        Seconds delayUntil, delayAfter;
        Complete complete;
        double speed;
    };
    void SetDarkness(double darkness);
    void BeginFade(FadeRequest request);
    Task<> Fade(FadeRequest request, std::stop_token stop);

    CanvasGroup* _canvasGroup = nullptr;
    bool _isFading = false;
    std::optional<FadeRequest> _waiting;
    Routine _fading;
};

} // namespace Code
