/*
 * Measures the main thread's share of moving pictures: ten skeletons, and two thousand particles.
 * Both benchmarks build their layers and hand them to MoveForAWhile, which puts them into a window
 * that is shown and then calls Update and updatePaintNode itself, once per layer and round. Sheet
 * makes the skeleton's data in memory, so no file is needed.
 */
#include "platform/FrameLoop.h"
#include "platform/skeleton/SkeletonView.h"
#include "story/stage/particles/ParticlesLayer.h"

#include <QGuiApplication>
#include <QQuickView>

#include <benchmark/benchmark.h>

using namespace Code;

namespace {

// A sheet of 40 by 50 corners on a chain of 60 bones, which all sway.
std::shared_ptr<const SkeletonData> Sheet()
{
    constexpr int bones = 60, columns = 40, rows = 50;
    auto data = std::make_shared<SkeletonData>();
    data->canvas = {1440, 1920};
    data->animation = SkeletonData::Animation{6, {}};
    for (int i = 0; i < bones; ++i) {
        // Bone 0 gets the parent -1 and so has none; each of the others hangs on the one before
        // it, 20 further along.
        data->bones.push_back({.parent = i - 1, .y = 20});
        // The angle goes from -2 at 0 to 2 at 3 and back to -2 at 6, so the sway ends where it
        // began.
        data->animation->tracks.push_back({SkeletonData::Track::Moves::Angle, i,
            {{0, -2, SkeletonData::Key::Way::Curve, {0.4, 0, 0.6, 1}}, {3, 2}, {6, -2}}});
    }
    auto& sheet = data->shapes.emplace_back();
    sheet.page = 0;
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            // Spreads the rows over the chain and leaves room for bone + 1: row 49 gives 49 * 59 /
            // 50 = 57, so 58 is the highest bone used. The -20 below makes up for the 20 between
            // the two bones, so both halves mean the same point at rest.
            const int bone = row * (bones - 1) / rows;
            sheet.corners.push_back({float(column) / columns, float(row) / rows,
                {{bone, float(10 * column), 0, 0.5}, {bone + 1, float(10 * column), -20, 0.5}}});
            const int corner = row * columns + column;
            // A corner closes the cell above and to the left of it with two triangles, so the
            // first row and column have none to close. Corner 83 gives 83, 82, 43 and 43, 82, 42.
            if (row > 0 && column > 0)
                for (const int at :
                    {corner, corner - 1, corner - columns, corner - columns, corner - 1, corner - columns - 1})
                    sheet.triangles.push_back(quint16(at));
        }
    data->order.push_back({.shape = 0});
    data->pages.emplace_back(64, 64, QImage::Format_RGBA8888_Premultiplied).fill(Qt::white);
    return data;
}

// Makes the two methods public, so that the benchmark can call them directly instead of waiting
// for the window to do so.
template <class Layer>
struct Moving : Layer
{
    using Layer::Update;
    using Layer::updatePaintNode;
};

// What the main thread does for them in each frame. The drawing itself comes afterwards.
template <class Layer>
void MoveForAWhile(benchmark::State& state, std::vector<std::unique_ptr<Moving<Layer>>> layers, QQuickView& view)
{
    if (QGuiApplication::platformName() == "offscreen")
        return state.SkipWithError("needs a display: run it with xvfb-run");
    view.resize(540, 960);
    view.show();
    // The nodes are made by hand below, so the scene graph has to be there first. Waiting for
    // events lets the thread sleep in between.
    while (!view.isSceneGraphInitialized())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    std::vector<QSGNode*> nodes(layers.size());
    for (auto& layer : layers) {
        layer->setParentItem(view.contentItem());
        layer->setSize({540, 960});
    }
    for (auto _ : state)
        for (size_t i = 0; i < layers.size(); ++i) {
            layers[i]->Update();
            // The node starts as null and goes back in on the next round, so the first round
            // creates it and the later ones update it.
            nodes[i] = layers[i]->updatePaintNode(nodes[i], nullptr);
        }
    // These nodes were never given to the window, so they are deleted here, while their layers
    // still exist.
    for (auto* node : nodes)
        delete node;
}

// Under 1 ms.
void TenSkeletons(benchmark::State& state)
{
    FrameLoop loop;
    loop.Step();
    QQuickView view;
    std::vector<std::unique_ptr<Moving<SkeletonView>>> layers;
    for (int i = 0; i < 10; ++i)
        layers.emplace_back(new Moving<SkeletonView>())->Show(Sheet(), true, 1);
    MoveForAWhile(state, std::move(layers), view);
}
BENCHMARK(TenSkeletons)->Unit(benchmark::kMillisecond);

// Under 1 ms.
void TwoThousandParticles(benchmark::State& state)
{
    FrameLoop loop;
    loop.Step();
    QQuickView view;
    std::vector<std::unique_ptr<Moving<ParticlesLayer>>> layers;
    // Refers to the layer itself and not to its pointer in the vector, so it stays valid when the
    // vector is moved.
    auto& rain = *layers.emplace_back(new Moving<ParticlesLayer>());
    rain.setProperty("count", 2000);
    rain.setProperty("speed", QVector2D(-0.09F, 0.85F));
    rain.Enable();
    MoveForAWhile(state, std::move(layers), view);
}
BENCHMARK(TwoThousandParticles)->Unit(benchmark::kMillisecond);

} // namespace
