#pragma once

#include "features/fortune_wheel/FortuneWheelPrizes.h"
#include "platform/Behaviour.h"
#include "platform/Tween.h"

namespace Code {

class IMainAudioSource;
class InputBroadcaster;

// Turns the disc to a prize and lights up what was won.
class FortuneWheelAnimator : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(double angle MEMBER _angle NOTIFY turned)      // of the disc, clockwise
    Q_PROPERTY(QList<int> won MEMBER _won NOTIFY wonChanged)  // of FortuneWheelSectors
    Q_PROPERTY(double light MEMBER _light NOTIFY lightened)   // on the won sectors, from 0 to 1
    Q_PROPERTY(double growth MEMBER _growth NOTIFY lightened) // of what they show
    QML_ELEMENT
public:
    void Construct(InputBroadcaster& inputBroadcaster, IMainAudioSource& audio);

    // Ends when the lights have been seen for a while. A tap ends the turn.
    Task<> AnimateSpinAsync(std::vector<FortuneWheelSectorData> prizes, Seconds duration);
    void ResetWheelView();

    // Gets faster until that part of the time, when half of the way is done, then slower.
    static QEasingCurve CreateFastInSlowOutCurve(double accelerationPortion);

signals:
    void turned();
    void wonChanged();
    void lightened();

private:
    Task<> TurnTo(int sector, Seconds duration);
    Task<> HighlightSectorsAsync(const std::vector<FortuneWheelSectorData>& prizes);
    void FinishTween();
    void SetAngle(double angle);
    void SetLight(double light, double growth);

    InputBroadcaster* _inputBroadcaster = nullptr;
    IMainAudioSource* _audio = nullptr;
    Tween _turn, _lights;
    double _angle = 0;
    QList<int> _won;
    double _light = 0;
    double _growth = 0;
};

} // namespace Code
