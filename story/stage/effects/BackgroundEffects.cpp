/*
 * Moves the values of a BackgroundMaterial over time. BackgroundEffects::Set starts what a request
 * configures and then stops what it masks. Each start or fade takes its token from
 * _running.Restart(), which ends the effect's former run, so that no two runs write the same
 * value. Glitch and pulsing fog go on frame by frame until then, while shake and zoom come to an
 * end by themselves.
 */
#include "story/stage/effects/BackgroundEffects.h"

#include <QRandomGenerator>

#include <numbers>

namespace Code {

namespace {

constexpr Seconds FogComes = 1.5s;

// From 0 to 1, wandering smoothly.
double Noise(double at)
{
    // Always the same number for the same cell, at least 0 and below 1.
    const auto random = [](double cell) {
        const double big = std::sin(cell * 127.1) * 43758.5453;
        return big - std::floor(big);
    };
    // The weight is flat at whole numbers, so neighbouring cells join without a kink. At 2.5 it is
    // 0.5, halfway between the numbers of cells 2 and 3.
    const double cell = std::floor(at), within = at - cell;
    return std::lerp(random(cell), random(cell + 1), within * within * (3 - 2 * within));
}

// Endless effects move only in every second frame, because each move has the whole window drawn.
bool IsTimeToMove()
{
    return FrameLoop::Current().FrameCount() % 2 == 0;
}

QPointF PivotOf(ZoomPivot pivot)
{
    switch (pivot) {
    case ZoomPivot::UpperLeft: return {0.25, 0.75};
    case ZoomPivot::UpperRight: return {0.75, 0.75};
    case ZoomPivot::BottomLeft: return {0.25, 0.25};
    case ZoomPivot::BottomRight: return {0.75, 0.25};
    default: return {0.5, 0.5};
    }
}

} // namespace

// Slow at both ends: a quarter of the way in time gives about 0.16 of the change.
QEasingCurve SmoothEase()
{
    QEasingCurve ease;
    ease.setCustomType([](double part) { return part * part * (3 - 2 * part); });
    return ease;
}

Seconds DurationAt(double speed, Seconds atOne)
{
    // A speed of 0 or less means at once, and avoids dividing by zero.
    return speed > 0 ? atOne / speed : 0s;
}

void BackgroundEffect::FadeTo(double BackgroundMaterial::* value, double wanted, Seconds duration)
{
    // Starts from the present value, so a fade that cuts off another one doesn't jump.
    Tween(
        _material.*value, wanted, duration, [this, value](double now) { _material.Set(value, now); }, SmoothEase())
        .Start(_running.Restart());
}

void GlitchEffect::Init(const GlitchConfig& config)
{
    // Kept for Stop, which fades out at the same pace.
    _speed = config.Speed;
    Forget(Pulse(config, _running.Restart()));
}

Task<> GlitchEffect::Pulse(GlitchConfig config, std::stop_token stop)
{
    for (;; co_await NextFrame(stop)) {
        // The phase advances in every frame, though the picture changes in every second one, so
        // the tempo stays right. Speed is in radians per second, and a negative one stands still.
        // Going round at a full turn leaves the sine unbroken.
        _phase =
            std::fmod(_phase + FrameLoop::Current().DeltaTime() * std::max(0.f, config.Speed), 2 * std::numbers::pi);
        // Brings the sine from -1..1 to 0..1, so the glitch swings between 0 and the amplitude.
        if (IsTimeToMove())
            _material.Set(&BackgroundMaterial::glitch, config.Amplitude * (0.5 * std::sin(_phase) + 0.5));
    }
}

void GlitchEffect::Stop()
{
    _phase = 0;
    // The time grows with what is left to fade: a glitch of 0.5 at speed 2 takes a quarter of a
    // second.
    FadeTo(&BackgroundMaterial::glitch, 0, DurationAt(_speed, Seconds(_material.glitch)));
}

void GradientEffect::Init(const GradientConfig& config)
{
    _material.Set(&BackgroundMaterial::fogColour, config.Color);
    if (config.Impulse)
        Forget(Pulse(config.Frequency, _running.Restart()));
    else
        FadeTo(&BackgroundMaterial::fog, 1, FogComes);
}

Task<> GradientEffect::Pulse(double frequency, std::stop_token stop)
{
    constexpr double thin = 0.6;
    if (_material.fog < thin) {
        // The phase counts turns. At 0.75 the sine is -1, which makes the fog exactly 0.6, where
        // the tween below ends, so the pulse joins on without a jump.
        _phase = 0.75; // thinnest: from there it thickens
        co_await Tween(
            _material.fog, thin, FogComes, [this](double now) { _material.Set(&BackgroundMaterial::fog, now); },
            SmoothEase())
            .Start(stop);
    }
    for (;; co_await NextFrame(stop)) {
        _phase = std::fmod(_phase + FrameLoop::Current().DeltaTime() * std::max(0., frequency), 1);
        if (IsTimeToMove())
            _material.Set(
                &BackgroundMaterial::fog, thin + (1 - thin) * (0.5 + 0.5 * std::sin(2 * std::numbers::pi * _phase)));
    }
}

void GradientEffect::Stop()
{
    FadeTo(&BackgroundMaterial::fog, 0, FogComes);
}

void ShakeEffect::Init(const ShakeConfig& config)
{
    Forget(Shake(config, _running.Restart()));
}

Task<> ShakeEffect::Shake(ShakeConfig config, std::stop_token stop)
{
    // Puts the picture back in place however the shake ends, also when a stop throws out of a
    // wait.
    const auto still = qScopeGuard([this] { _material.Set(&BackgroundMaterial::shakeOffset, QPointF()); });
    if (config.IsShakeDelayed && config.DelayDuration > 0)
        co_await Delay(Seconds(config.DelayDuration), stop);
    // A random place in the noise, so that shakes differ from each other.
    const double seed = QRandomGenerator::global()->bounded(100.);
    for (double elapsed = 0; elapsed < config.Duration; elapsed += FrameLoop::Current().DeltaTime()) {
        const double left = 1 - SmoothEase().valueForProgress(elapsed / config.Duration);
        // At strength 1 the reach starts at 0.1, so each axis strays by up to 0.05 of the picture;
        // at half time it is half of that. The noise passes 25 cells a second.
        const double reach = left * 0.05 * config.Strength * 2, at = seed + elapsed * 25;
        // The 500 cells between them keep the two axes from moving alike.
        _material.Set(
            &BackgroundMaterial::shakeOffset, QPointF(reach * (Noise(at) - 0.5), reach * (Noise(at + 500) - 0.5)));
        co_await NextFrame(stop);
    }
}

void ZoomEffect::Init(const ZoomConfig& config)
{
    // A strength below 1 counts as 1, so the picture never shrinks away from its edges.
    const double closer = std::max(1.F, config.Strength);
    const auto way = DurationAt(config.Speed, 0.5s);
    const auto set = [this](double factor) { _material.Set(&BackgroundMaterial::zoomFactor, factor); };
    _material.Set(&BackgroundMaterial::zoomPivot, PivotOf(config.Pivot));
    // Goes closer, holds for a second and returns to 1, which is why there is no Stop for it.
    Tween(1, closer, way, set, SmoothEase()).Wait(1s).Then(closer, 1, way, set, SmoothEase()).Start(_running.Restart());
}

void BackgroundEffects::Set(const EffectsParams& request)
{
    // An effect without a configuration is left as it runs.
    const auto start = [](auto& effect, const auto& config) {
        if (config)
            effect.Init(*config);
    };
    start(_shake, request.Shake);
    start(_zoom, request.Zoom);
    start(_grayscale, request.Grayscale);
    start(_glitch, request.Glitch);
    start(_gradient, request.Gradient);
    start(_blur, request.Blur);
    // The stops come after the starts, so an effect that is both configured and masked ends up
    // stopped.
    if (Contains(request.Stop, StopMask::Glitch))
        _glitch.Stop();
    if (Contains(request.Stop, StopMask::Gradient))
        _gradient.Stop();
    if (Contains(request.Stop, StopMask::Grayscale))
        _grayscale.Stop();
    if (Contains(request.Stop, StopMask::Blur))
        _blur.Stop();
}

} // namespace Code
