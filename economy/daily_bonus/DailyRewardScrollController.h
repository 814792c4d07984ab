#pragma once

#include "platform/Behaviour.h"
#include "platform/DragArea.h"
#include "platform/Tween.h"

namespace Code {

// Which day of the calendar stands in the middle. It follows the finger and comes to rest on a day: at the earliest on
// yesterday.
class DailyRewardScrollController : public Behaviour
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Code::DragArea* _dragArea MEMBER _dragArea)
    Q_PROPERTY(double step READ GetStep CONSTANT)                       // from one day to the next
    Q_PROPERTY(double position MEMBER _position NOTIFY positionChanged) // in days, from 0
public:
    static constexpr double Step = 303;

    void Init(int todayIndex, int totalItems);

signals:
    void positionChanged();

protected:
    void Awake() override;

private:
    double GetStep() const { return Step; }
    void Place(double position);
    void OnDrag(const Drag& drag);
    void OnEndDrag(const Drag& drag);

    DragArea* _dragArea = nullptr;
    double _position = 0;
    double _first = 0, _last = 0; // that it can rest on
    Tween _snapTween;
    Subscriptions _drags;
};

} // namespace Code
