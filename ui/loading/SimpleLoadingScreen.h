#pragma once

#include "platform/CanvasGroup.h"
#include "platform/Routine.h"
#include "platform/Tween.h"
#include "ui/parts/Rotator.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// Lies over a screen or a widget that waits for something: takes its taps at once, and shows a sign when the wait
// lasts.
class SimpleLoadingScreen : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(Code::Rotator* _iconRotator MEMBER _iconRotator)
    Q_PROPERTY(double _fadeDuration MEMBER _fadeDuration)
    Q_PROPERTY(double _delayTime MEMBER _delayTime)
    QML_NAMED_ELEMENT(SimpleLoadingScreenBehaviour)
public:
    // Also restarts the wait for the sign.
    Q_INVOKABLE void Show();
    Q_INVOKABLE void Hide();

protected:
    void Awake() override { _canvasGroup->SetShown(false); }

private:
    void SetInteractivity(bool value);
    Task<> ShowLater(std::stop_token stop);
    void Fade(double alpha, std::function<void()> after = {});

    CanvasGroup* _canvasGroup = nullptr;
    Rotator* _iconRotator = nullptr;
    double _fadeDuration = 0.5; // seconds, as the delay
    double _delayTime = 1;
    Tween _fade;
    Routine _timer;
};

// Keeps a screen covered as long as it lives, whichever way a task goes:
//
//     const LoadingCover cover(*_loadingScreen);
//     co_await _store->Buy(offer);
class [[nodiscard]] LoadingCover
{
public:
    explicit LoadingCover(SimpleLoadingScreen& screen) : _screen(&screen) { screen.Show(); }
    LoadingCover(const LoadingCover&) = delete;
    LoadingCover& operator=(const LoadingCover&) = delete;
    ~LoadingCover()
    {
        if (_screen)
            _screen->Hide();
    }

private:
    Ref<SimpleLoadingScreen> _screen;
};

// The same above everything, for services that have no screen of their own.
class SimpleLoadingScreenContainer : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(Code::SimpleLoadingScreen* _loadingScreen MEMBER _loadingScreen)
    QML_NAMED_ELEMENT(SimpleLoadingScreenContainerBehaviour)
public:
    struct Factory : OverlayUIFactory<SimpleLoadingScreenContainer>
    {
    };

    void Show() { _loadingScreen->Show(); }
    void Close() override;

private:
    SimpleLoadingScreen* _loadingScreen = nullptr;
};

// As LoadingCover, above everything.
class [[nodiscard]] OverlayCover
{
public:
    explicit OverlayCover(SimpleLoadingScreenContainer::Factory& screens) : _screen(&screens.Create())
    {
        _screen->Show();
    }
    OverlayCover(const OverlayCover&) = delete;
    OverlayCover& operator=(const OverlayCover&) = delete;
    ~OverlayCover()
    {
        if (_screen)
            _screen->Close();
    }

private:
    Ref<SimpleLoadingScreenContainer> _screen;
};

} // namespace Code
