#pragma once

#include "story/stage/particles/BackgroundParticles.h"

#include <QColor>
#include <QVector2D>

namespace Code {

// Particles of one kind, as their template describes them. Each lives for a while somewhere between far and near: near
// ones are larger, quicker and softer. Lengths count in heights of the picture, y downwards. Software rendering leaves
// them out. They move thirty times a second, and stand still while the layer is disabled.
class ParticlesLayer : public BackgroundParticlesTypeContainer
{
    Q_OBJECT
    Q_PROPERTY(int count MEMBER _count)        // in a picture as wide as high
    Q_PROPERTY(double seconds MEMBER _seconds) // that one lives
    Q_PROPERTY(QColor colour MEMBER _colour)   // of the brightest
    Q_PROPERTY(double cover MEMBER _cover)     // 0: only light is added, 1: what lies behind is covered
    Q_PROPERTY(double radius MEMBER _radius)   // of the farthest
    Q_PROPERTY(double stretch MEMBER _stretch) // length by width, along the way
    Q_PROPERTY(QVector2D speed MEMBER _speed)  // in a second, of the farthest
    Q_PROPERTY(double depth MEMBER _depth)     // how many times nearer the nearest is
    Q_PROPERTY(QVector2D waver MEMBER _waver)  // how far it strays, and how often in a second
    Q_PROPERTY(QRectF area MEMBER _area)       // where they begin, in parts of the picture
    QML_ELEMENT
public:
    ParticlesLayer();

    void Enable() override;
    void Disable(bool forceStop) override;

protected:
    void Update() override;
    QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;

private:
    struct Particle;
    int Count() const { return int(_count * width() / height()); }
    // Where a particle is now. None if it would have been born after the layer was switched off.
    std::optional<Particle> At(int number) const;

    int _count = 0;
    double _seconds = 1;
    QColor _colour = Qt::white;
    double _cover = 0;
    double _radius = 0.002;
    double _stretch = 1;
    QVector2D _speed;
    double _depth = 3;
    QVector2D _waver;
    QRectF _area{0, 0, 1, 1};

    double _now = 0;
    double _strength = 0;           // rises when they begin
    std::optional<double> _stopped; // since then none is born
    bool _isRunning = false;
};

} // namespace Code
