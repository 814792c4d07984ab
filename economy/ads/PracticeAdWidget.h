/*
 * Declares the widget that PracticeAds opens as an overlay and QML draws. Watched tells that the
 * countdown ran out, which is separate from the closing of the widget.
 */
#pragma once

#include "platform/Countdown.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// Stands in for an advertisement: says so, and counts down.
class PracticeAdWidget : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(PracticeAdWidgetBehaviour)
    Q_PROPERTY(int secondsLeft READ SecondsLeft NOTIFY secondsLeftChanged)
    Q_PROPERTY(bool isRewarded MEMBER _isRewarded CONSTANT)
public:
    struct Factory : OverlayUIFactory<PracticeAdWidget, bool>
    {
        bool IsSingle() const override { return false; }
    };
    void Construct(bool isRewarded) { _isRewarded = isRewarded; }

    Event<> Watched;

signals:
    void secondsLeftChanged();

protected:
    void Awake() override;

private:
    // Milliseconds are cut to whole seconds: 4999 shows as 4, and anything under 1000 as 0.
    int SecondsLeft() const { return int(_countdown.Left().Value() / 1000); }

    bool _isRewarded = false;
    Countdown _countdown;
    Subscription _ticks;
};

} // namespace Code
