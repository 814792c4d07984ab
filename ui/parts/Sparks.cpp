/*
 * Plays a burst of glowing sparks that rise, swing aside and fade. The first Burst has Light
 * create the pictures and draw their paths, as shares of the item's size and of the burst's
 * duration; later bursts reuse them. One linear tween from 0 to 1 drives Move, which works out
 * each spark from the time alone, and the item is hidden when it ends.
 */
#include "ui/parts/Sparks.h"

#include "platform/Images.h"
#include "platform/Picture.h"

#include <QPainter>

#include <numbers>
#include <random>

namespace Code {

namespace {

constexpr int Count = 72;

QImage Glow(const QColor& color)
{
    constexpr int size = 48;
    QImage glow(size, size, QuickestToDraw(true));
    glow.fill(Qt::transparent);
    QRadialGradient light(QPointF(size, size) / 2, size / 2);
    QColor halo = color;
    light.setColorAt(0, color.lighter(140));
    light.setColorAt(0.18, color);
    halo.setAlphaF(0.28f);
    light.setColorAt(0.32, halo);
    halo.setAlphaF(0);
    light.setColorAt(1, halo);
    // The temporary painter is gone at the end of this statement, so painting is finished before
    // the image is returned.
    QPainter(&glow).fillRect(glow.rect(), light);
    return glow;
}

} // namespace

void Sparks::Burst(Seconds duration)
{
    _burst.Kill();
    if (_sparks.empty())
        Light();
    setVisible(true);
    _burst = Tween(
        0, 1, duration, [this](double time) { Move(time); }, QEasingCurve::Linear)
                 .Then([this] { setVisible(false); })
                 .Start(Life());
}

void Sparks::Light()
{
    const QImage glow = Glow(_color);
    std::mt19937 dice(7); // every burst is alike
    const auto between = [&](double least, double most) { return std::uniform_real_distribution(least, most)(dice); };
    for (int i = 0; i < Count; ++i) {
        auto* picture = new Picture(this);
        picture->SetImage(glow);
        const double size = between(18, 54);
        picture->setSize({size, size});
        const double lasts = between(0.35, 0.6);
        // The braces evaluate their values from left to right, which keeps the draws repeatable. A
        // spark that lasts 0.6 begins at 0.4 at the latest, so it is out before the burst ends.
        _sparks.push_back({picture, {between(-0.1, 1.1), between(0.25, 1)}, between(0.25, 0.5), between(-0.05, 0.05),
            between(0, 1 - lasts), lasts});
    }
}

void Sparks::Move(double time)
{
    for (const auto& [picture, from, rise, sway, begins, lasts] : _sparks) {
        // With begins 0.2 and lasts 0.5, time 0.45 gives age 0.5 and wave 1: fully lit and
        // furthest aside. Before and after its span the clamp holds the age at 0 or 1, where the
        // wave is practically 0 and the spark can't be seen.
        const double age = std::clamp((time - begins) / lasts, 0.0, 1.0);
        const double wave = std::sin(age * std::numbers::pi);
        picture->setPosition({(from.x() + sway * wave) * width() - picture->width() / 2,
            (from.y() - rise * age) * height() - picture->height() / 2});
        picture->setOpacity(wave);
    }
}

} // namespace Code
