#pragma once

#include "platform/Behaviour.h"
#include "platform/CanvasGroup.h"
#include "platform/Observable.h"
#include "platform/Tween.h"

namespace Code {

class StoryCheatsService;

// Whether the bar is there: what comes to the upper edge of the story makes room for it.
struct StoryUpperEdge
{
    Observable<bool> IsTaken{true};
};

// Fades the menu bar when nobody needs it, and brings it back when the upper edge of the story is touched.
class TopPanelAnimator : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _contentCanvasGroup MEMBER _contentCanvasGroup)
    Q_PROPERTY(double _topPanelFadeDuration MEMBER _topPanelFadeDuration) // seconds, like the next
    Q_PROPERTY(double _topPanelDelayBetweenFades MEMBER _topPanelDelayBetweenFades)
    QML_ELEMENT
public:
    void Construct(StoryCheatsService* cheats, StoryUpperEdge& edge)
    {
        _cheats = cheats;
        _edge = &edge;
    }

    Q_INVOKABLE void OnShowPanelButtonPressed();
    void StartHideTimer();
    // It stays until the timer is started again.
    void StopHideTimer();

protected:
    void Start() override { StartHideTimer(); }

private:
    Tween Fade(double alpha, Seconds duration);

    StoryCheatsService* _cheats = nullptr;
    StoryUpperEdge* _edge = nullptr;
    CanvasGroup* _contentCanvasGroup = nullptr;
    double _topPanelFadeDuration = 1;
    double _topPanelDelayBetweenFades = 5;
    Tween _hiding;
};

} // namespace Code
