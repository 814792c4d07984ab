#pragma once

#include "platform/Routine.h"
#include "platform/Tween.h"
#include "story/stage/BackgroundMaterial.h"
#include "story/stage/effects/EffectsParams.h"

namespace Code {

// Each changes its own part of a picture's look, one run at a time: a new start takes the place of the old one.
class BackgroundEffect
{
public:
    explicit BackgroundEffect(BackgroundMaterial& material) : _material(material) {}

protected:
    void FadeTo(double BackgroundMaterial::* value, double wanted, Seconds duration);

    BackgroundMaterial& _material;
    Routine _running;
};

class BlurEffect : BackgroundEffect
{
public:
    using BackgroundEffect::BackgroundEffect;
    void Init(const BlurConfig& config) { FadeTo(&BackgroundMaterial::blur, config.Strength, 0.4s); }
    void Stop() { FadeTo(&BackgroundMaterial::blur, 0, 0.4s); }
};

class GrayscaleEffect : BackgroundEffect
{
public:
    using BackgroundEffect::BackgroundEffect;
    void Init(const GrayscaleConfig& config)
    {
        _material.Set(&BackgroundMaterial::grayscale, 0);
        FadeTo(&BackgroundMaterial::grayscale, config.Intensity, Seconds(config.Duration));
    }
    void Stop() { FadeTo(&BackgroundMaterial::grayscale, 0, 0s); }
};

// The picture's colours part and come together again, like a heartbeat.
class GlitchEffect : BackgroundEffect
{
public:
    using BackgroundEffect::BackgroundEffect;
    void Init(const GlitchConfig& config);
    void Stop();

private:
    Task<> Pulse(GlitchConfig config, std::stop_token stop);
    double _phase = 0;
    double _speed = 0;
};

// Fog from above and below.
class GradientEffect : BackgroundEffect
{
public:
    using BackgroundEffect::BackgroundEffect;
    void Init(const GradientConfig& config);
    void Stop();

private:
    Task<> Pulse(double frequency, std::stop_token stop);
    double _phase = 0;
};

class ShakeEffect : BackgroundEffect
{
public:
    using BackgroundEffect::BackgroundEffect;
    void Init(const ShakeConfig& config);

private:
    Task<> Shake(ShakeConfig config, std::stop_token stop);
};

// Closer, a moment there, and back.
class ZoomEffect : BackgroundEffect
{
public:
    using BackgroundEffect::BackgroundEffect;
    void Init(const ZoomConfig& config);
};

// All effects of one picture.
class BackgroundEffects
{
public:
    explicit BackgroundEffects(BackgroundMaterial& material)
        : _shake(material), _zoom(material), _grayscale(material), _glitch(material), _gradient(material),
          _blur(material)
    {
    }
    void Set(const EffectsParams& request);

private:
    ShakeEffect _shake;
    ZoomEffect _zoom;
    GrayscaleEffect _grayscale;
    GlitchEffect _glitch;
    GradientEffect _gradient;
    BlurEffect _blur;
};

// Slow, quick, slow.
QEasingCurve SmoothEase();
// The time that a way takes; none at a speed of 0 or less.
Seconds DurationAt(double speed, Seconds atOne = 1s);

} // namespace Code
