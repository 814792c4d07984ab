/*
 * Draws particles that are stored nowhere: At works out each one's place and light from its
 * number, the clock _now and hashed numbers. Update moves that clock and asks for a new drawing,
 * and updatePaintNode then writes four corners for each particle into a single node. Enable and
 * Disable only set _isRunning and _stopped, which decide whether new lives may begin and whether
 * there is still something to draw.
 */
#include "story/stage/particles/ParticlesLayer.h"

#include "platform/FrameLoop.h"
#include "platform/PlacedShader.h"

#include <QQuickWindow>
#include <QSGGeometryNode>
#include <QSGMaterial>

#include <cmath>

namespace Code {

namespace {

constexpr double TimeToAppear = 0.8;
constexpr double Rise = 0.15, Fall = 0.3; // parts of a life in which one grows bright and fades

struct DotMaterial : QSGMaterial
{
    DotMaterial() { setFlag(Blending); }
    QSGMaterialType* type() const override
    {
        // The scene graph tells materials apart by this address, so all instances have to return
        // the same one.
        static QSGMaterialType type;
        return &type;
    }
    QSGMaterialShader* createShader(QSGRendererInterface::RenderMode) const override
    {
        return new PlacedShader("particles");
    }
    // The material holds nothing that could differ, since colours travel in the vertices.
    int compare(const QSGMaterial*) const override { return 0; }
};

// The order and sizes of the fields must match Attributes: two floats, three floats, four bytes.
struct Vertex
{
    float x, y;
    float across, along, edge; // the place in the dot, from -1 to 1; how far inside its edge it begins to fade
    std::array<uchar, 4> colour;
};

const QSGGeometry::AttributeSet& Attributes()
{
    static const QSGGeometry::Attribute attributes[] = {
        QSGGeometry::Attribute::create(0, 2, QSGGeometry::FloatType, true),
        QSGGeometry::Attribute::create(1, 3, QSGGeometry::FloatType),
        QSGGeometry::Attribute::create(2, 4, QSGGeometry::UnsignedByteType),
    };
    static const QSGGeometry::AttributeSet set = {std::size(attributes), sizeof(Vertex), attributes};
    return set;
}

struct DotsNode : QSGGeometryNode
{
    DotsNode() : geometry(Attributes(), 0)
    {
        // Geometry and material are members, so the node's ownership flags stay unset; with them
        // it would delete its own members.
        geometry.setDrawingMode(QSGGeometry::DrawTriangles);
        setGeometry(&geometry);
        setMaterial(&material);
    }
    void SetCount(int count)
    {
        if (geometry.vertexCount() == 4 * count)
            return;
        // Allocating loses the old indices, so they are written anew, but only when the count
        // changes. Particle 1 gets 4, 5, 6 and 6, 5, 7.
        geometry.allocate(4 * count, 6 * count);
        auto* index = geometry.indexDataAsUShort();
        for (int i = 0; i < count; ++i)
            for (const int corner : {0, 1, 2, 2, 1, 3})
                *index++ = quint16(4 * i + corner);
    }
    QSGGeometry geometry;
    DotMaterial material;
};

// From 0 to 1, the same for the same numbers.
double Chance(int particle, int life, int what)
{
    // Unsigned numbers wrap on overflow, which the mixing relies on. Dividing by 2 to the 32nd
    // keeps the result below 1.
    uint mixed = uint(particle) * 0x9E3779B1u ^ uint(life) * 0x85EBCA77u ^ uint(what) * 0xC2B2AE3Du;
    mixed = (mixed ^ mixed >> 15) * 0x2C1B3C6Du;
    mixed = (mixed ^ mixed >> 12) * 0x297A2D39u;
    return double(mixed ^ mixed >> 15) / 4294967296.;
}

} // namespace

struct ParticlesLayer::Particle
{
    QPointF place;
    double nearness = 1, brightness = 1;
};

ParticlesLayer::ParticlesLayer()
{
    setFlag(ItemHasContents);
}

void ParticlesLayer::Enable()
{
    // If some are still in the air after a Disable, they keep their strength instead of fading in
    // a second time.
    if (!_isRunning && !_stopped)
        _strength = 0;
    _isRunning = true;
    _stopped.reset();
}

void ParticlesLayer::Disable(bool forceStop)
{
    // A second Disable must not move the moment of the stop, or more particles would be born.
    if (_isRunning)
        _stopped = _now;
    _isRunning = false;
    if (forceStop)
        _stopped.reset();
    update();
}

void ParticlesLayer::Update()
{
    // One life after the stop even the last born has ended.
    if (_stopped && _now - *_stopped > _seconds)
        _stopped.reset();
    if ((!_isRunning && !_stopped) || !isEnabled())
        return;
    const double passed = FrameLoop::Current().DeltaTime();
    _now += passed;
    _strength = std::min(1., _strength + passed / TimeToAppear);
    if (FrameLoop::Current().FrameCount() % 2 == 0) // each move has the whole window drawn
        update();
}

std::optional<ParticlesLayer::Particle> ParticlesLayer::At(int number) const
{
    // The whole part numbers the life, the rest is its age. With lives of 4 s, _now at 10 and a
    // chance of 0.25 this is 3.75: life 3, begun 3 s ago at 7, so a stop at 6 leaves it out. The
    // chance spreads the births over time.
    const double lives = _now / _seconds + Chance(number, 0, 0) + 1;
    const int life = int(lives);
    const double age = lives - life, time = age * _seconds;
    if (_stopped && _now - time > *_stopped)
        return {};
    const auto chance = [&](int what) { return Chance(number, life, what); };
    // With a depth of 3, a chance of 0.5 gives only 1.25.
    const double nearness = 1 + (_depth - 1) * std::pow(chance(1), 3); // most are far away
    const QVector2D way = _speed * float(nearness * time);
    const double stray = _waver.x() * nearness * std::sin(2 * M_PI * (_waver.y() * time + chance(2)));
    // The start is in parts of each side, but way and stray count in heights, so the speed looks
    // the same in a wide picture. Light is half at an age of 0.075 and again at 0.85.
    return Particle{{(_area.x() + _area.width() * chance(3)) * width() + (way.x() + stray) * height(),
                        (_area.y() + _area.height() * chance(4) + way.y()) * height()},
        nearness, std::min({1., age / Rise, (1 - age) / Fall}) * (0.4 + 0.6 * chance(5))};
}

QSGNode* ParticlesLayer::updatePaintNode(QSGNode* old, UpdatePaintNodeData*)
{
    const bool isEmpty = (!_isRunning && !_stopped) || width() <= 0 || height() <= 0;
    // The old node belongs to this method, so it is deleted before null is returned. The test for
    // size also keeps Count from dividing by a height of 0.
    if (isEmpty || window()->rendererInterface()->graphicsApi() == QSGRendererInterface::Software) {
        delete old;
        return nullptr;
    }
    auto* node = static_cast<DotsNode*>(old);
    if (!node)
        node = new DotsNode();
    const int count = Count();
    node->SetCount(count);
    auto* vertex = static_cast<Vertex*>(node->geometry.vertexData());
    // Without a speed there is no direction to normalise, and the corners would all fall together;
    // downwards stands in.
    const QVector2D along = _speed.isNull() ? QVector2D(0, 1) : _speed.normalized(), across(-along.y(), along.x());
    for (int i = 0; i < count; ++i) {
        // One that is not born gets a radius of 0: its corners coincide and nothing is seen, while
        // the number of vertices stays the same.
        const auto particle = At(i).value_or(Particle{{}, 0, 0});
        const auto& [place, nearness, brightness] = particle;
        const double radius = _radius * height() * nearness;
        const double light = 255 * brightness * _strength * _colour.alphaF();
        // Colours are already multiplied by the light, as the scene graph's blending expects;
        // alpha has _cover in it besides.
        const std::array colour{uchar(light * _colour.redF()), uchar(light * _colour.greenF()),
            uchar(light * _colour.blueF()), uchar(light * _cover)};
        // From 0.4 for the farthest to 1 for the nearest at a depth of 3. The max avoids dividing
        // by 0 at a depth of 1.
        const float edge = float(std::min(1., 0.4 + 0.6 * (nearness - 1) / std::max(1., _depth - 1)));
        for (const auto& [side, end] : {std::pair(-1.f, -1.f), {1.f, -1.f}, {-1.f, 1.f}, {1.f, 1.f}}) {
            const QVector2D corner = (across * side + along * end * float(_stretch)) * float(radius);
            *vertex++ = {float(place.x()) + corner.x(), float(place.y()) + corner.y(), side, end, edge, colour};
        }
    }
    node->markDirty(QSGNode::DirtyGeometry);
    return node;
}

} // namespace Code
