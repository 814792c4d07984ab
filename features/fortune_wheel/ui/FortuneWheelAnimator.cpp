/*
 * Plays a spin in two steps: the disc turns to the sector of the first prize, then the sectors of
 * all prizes light up and what they show grows. Tweens drive both steps and write through SetAngle
 * and SetLight, whose signals make QML follow. Construct has to come before a spin, since the turn
 * uses the audio and the input without a check. ResetWheelView takes the place of whatever tween
 * is running and brings disc and lights back to rest.
 */
#include "features/fortune_wheel/ui/FortuneWheelAnimator.h"

#include "content/IMainAudioSource.h"
#include "platform/Log.h"
#include "server/AnalyticsEvent.h"
#include "ui/screens/InputBroadcaster.h"

namespace Code {

namespace {

// Ties the sound to a scope: it stops when the turn's coroutine ends, also by an exception. A copy
// would stop it twice, so there is none.
class SpinSound
{
public:
    explicit SpinSound(IMainAudioSource& audio) : _audio(audio) { _audio.PlayWheelOneShot(AudioClipType::Spin); }
    SpinSound(const SpinSound&) = delete;
    SpinSound& operator=(const SpinSound&) = delete;
    ~SpinSound() { _audio.StopWheelOneShot(); }

private:
    IMainAudioSource& _audio;
};

} // namespace

void FortuneWheelAnimator::Construct(InputBroadcaster& inputBroadcaster, IMainAudioSource& audio)
{
    _inputBroadcaster = &inputBroadcaster;
    _audio = &audio;
}

// The prizes come by value because HighlightSectorsAsync borrows them from this coroutine after
// the turn. No prize, or a first one without a sector, turns to sector 0.
Task<> FortuneWheelAnimator::AnimateSpinAsync(std::vector<FortuneWheelSectorData> prizes, Seconds duration)
{
    co_await TurnTo(prizes.empty() ? 0 : prizes.front().Sector.value_or(0), duration);
    co_await HighlightSectorsAsync(prizes);
}

Task<> FortuneWheelAnimator::TurnTo(int sector, Seconds duration)
{
    constexpr double wholeTurns = 3 * 360, sectorAngle = 360. / FortuneWheelSectors.size();
    // With eight sectors, sector 2 needs 1080 + 90 = 1170 degrees. Sector 0 gets a fourth whole
    // turn, 1440, or its way would be the shortest.
    const double way = wholeTurns + (sector == 0 ? 360 : sector * sectorAngle);
    AnalyticsEvent::FortunaGo();
    const SpinSound sound(*_audio);
    const auto taps = _inputBroadcaster->RegisterCallback([this] { FinishTween(); });
    _turn.Kill();
    _turn = Tween(0, -way, duration, [this](double angle) { SetAngle(angle); }, CreateFastInSlowOutCurve(0.33));
    co_await _turn.Start(Life()).Ended();
}

void FortuneWheelAnimator::FinishTween()
{
    // A tap after the turn's end must not count as a skip.
    if (!_turn.IsRunning())
        return;
    AnalyticsEvent::FortunaSkip();
    _turn.Complete();
}

Task<> FortuneWheelAnimator::HighlightSectorsAsync(const std::vector<FortuneWheelSectorData>& prizes)
{
    _won.clear();
    for (const auto& prize : prizes) {
        if (prize.Sector)
            _won << *prize.Sector;
        else
            Log::Error(QString("no view found for sector, reward: %1, amount: %2")
                    .arg(int(prize.RewardType))
                    .arg(prize.RewardAmount));
    }
    emit wonChanged();
    _lights.Kill();
    // With nothing won the tween holds just the wait below.
    _lights = Tween();
    if (!_won.isEmpty())
        _lights.Then(0, 1, 300ms, [this](double light) { SetLight(light, 0); })
            .Then(0, 1, 300ms, [this](double growth) { SetLight(1, growth); });
    co_await _lights.Wait(1s).Start(Life()).Ended();
}

void FortuneWheelAnimator::ResetWheelView()
{
    _lights.Kill();
    _lights = Tween(_light, 0, 200ms, [this](double light) { SetLight(light, _growth); }).Start(Life());
    _turn.Kill();
    // From -1170 this leaves -90, which looks the same, so the disc turns back by a quarter and
    // not by three turns more.
    const double rest = std::remainder(_angle, 360); // the short way, before anybody looks again
    _turn = Tween(rest, 0, 400ms, [this](double angle) { SetAngle(angle); }, QEasingCurve::InOutCubic).Start(Life());
}

void FortuneWheelAnimator::SetAngle(double angle)
{
    _angle = angle;
    emit turned();
}

void FortuneWheelAnimator::SetLight(double light, double growth)
{
    _light = light;
    _growth = growth;
    emit lightened();
}

// A cubic curve through values with given slopes has its control points at one and two thirds of the way.
QEasingCurve FortuneWheelAnimator::CreateFastInSlowOutCurve(double accelerationPortion)
{
    struct Key
    {
        double Time, Value, SlopeBefore, SlopeAfter;
    };
    const Key keys[] = {{0, 0, 0, 2}, {accelerationPortion, 0.5, 1.5, 1}, {1, 1, 0, 0}};
    QEasingCurve curve(QEasingCurve::BezierSpline);
    for (int i = 1; i < 3; ++i) {
        const auto &from = keys[i - 1], &to = keys[i];
        // For a portion of 0.33 the first third is 0.11, with control points (0.11, 0.22) and
        // (0.22, 0.335) before the end at (0.33, 0.5).
        const double third = (to.Time - from.Time) / 3;
        curve.addCubicBezierSegment({from.Time + third, from.Value + from.SlopeAfter * third},
            {to.Time - third, to.Value - to.SlopeBefore * third}, {to.Time, to.Value});
    }
    return curve;
}

} // namespace Code
