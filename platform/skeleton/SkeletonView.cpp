/*
 * Turns the current pose of a skeleton into scene graph nodes. Update advances the clock and sets
 * the pose; updatePaintNode then groups the visible slots into runs that share a page and a
 * blending, keeps one child node per run and writes its vertices and indices anew. The textures
 * belong to the root node, which is rebuilt when other data is shown, so the run nodes merely
 * point at them. Until Show has given a pose, nothing is advanced or drawn.
 */
#include "platform/skeleton/SkeletonView.h"

#include "platform/FrameLoop.h"
#include "platform/PlacedShader.h"

#include <QQuickWindow>
#include <QSGGeometryNode>
#include <QSGMaterial>

namespace Code {

namespace {

using Blend = SkeletonData::Blend;

struct PageMaterial : QSGMaterial
{
    PageMaterial() { setFlag(Blending); }
    // Each blending has a pipeline of its own.
    QSGMaterialType* type() const override
    {
        // The scene graph tells material types apart by address, so the entries are static and
        // shared by all materials. Whatever is neither Multiply nor Screen takes entry 0.
        static std::array<QSGMaterialType, 3> types;
        return &types[blend == Blend::Multiply ? 1 : blend == Blend::Screen ? 2 : 0];
    }
    QSGMaterialShader* createShader(QSGRendererInterface::RenderMode) const override;
    int compare(const QSGMaterial* other) const override
    {
        // Qt compares only materials of the same type, so the blending is already equal and the
        // page alone decides whether two can share a batch. std::less orders unrelated pointers,
        // which a plain < doesn't promise.
        const auto* theirs = static_cast<const PageMaterial*>(other)->page;
        return std::less<>()(page, theirs) ? -1 : page == theirs ? 0 : 1;
    }

    Blend blend = Blend::Normal;
    QSGTexture* page = nullptr;
};

struct PageShader : PlacedShader
{
    // Without this flag Qt wouldn't call updateGraphicsPipelineState, and all runs would blend
    // alike.
    PageShader() : PlacedShader("skeleton") { setFlag(UpdatesGraphicsPipelineState); }
    void updateSampledImage(RenderState& state, int, QSGTexture** texture, QSGMaterial* material, QSGMaterial*) override
    {
        *texture = static_cast<PageMaterial*>(material)->page;
        (*texture)->setFiltering(QSGTexture::Linear);
        (*texture)->commitTextureOperations(state.rhi(), state.resourceUpdateBatch());
    }
    bool updateGraphicsPipelineState(
        RenderState&, GraphicsPipelineState* pipeline, QSGMaterial* material, QSGMaterial*) override
    {
        const auto blend = static_cast<PageMaterial*>(material)->blend;
        // False leaves Qt's own state in place, which is blending for premultiplied colours.
        if (blend != Blend::Multiply && blend != Blend::Screen)
            return false;
        // With an opaque 0.5 over 0.8, Multiply gives 0.5 * 0.8 + 0.8 * 0 = 0.4 and Screen gives
        // 0.5 + 0.8 * (1 - 0.5) = 0.9.
        pipeline->srcColor = blend == Blend::Multiply ? GraphicsPipelineState::DstColor : GraphicsPipelineState::One;
        pipeline->dstColor = blend == Blend::Multiply ? GraphicsPipelineState::OneMinusSrcAlpha
                                                      : GraphicsPipelineState::OneMinusSrcColor;
        return true;
    }
};

QSGMaterialShader* PageMaterial::createShader(QSGRendererInterface::RenderMode) const
{
    return new PageShader();
}

// The layout has to match Attributes field by field: two floats, two floats, four bytes. Its size
// is the stride there, and Fill writes it straight into the vertex buffer.
struct Vertex
{
    float x, y, u, v;
    std::array<uchar, 4> colour;
};

const QSGGeometry::AttributeSet& Attributes()
{
    // Static because each QSGGeometry keeps a reference to the set, and the set a pointer to this
    // array.
    static const QSGGeometry::Attribute attributes[] = {
        QSGGeometry::Attribute::create(0, 2, QSGGeometry::FloatType, true),
        QSGGeometry::Attribute::create(1, 2, QSGGeometry::FloatType),
        QSGGeometry::Attribute::create(2, 4, QSGGeometry::UnsignedByteType),
    };
    static const QSGGeometry::AttributeSet set = {std::size(attributes), sizeof(Vertex), attributes};
    return set;
}

// Neighbouring slots that one draw call shows.
struct Run
{
    int page = -1;
    Blend blend = Blend::Normal;
    std::vector<size_t> shown; // the slots
    // Sums over the shown slots; Fill sizes the buffers by them, so they must count exactly what
    // it writes.
    int corners = 0, indices = 0;
};

struct RunNode : QSGGeometryNode
{
    RunNode() : geometry(Attributes(), 0, 0)
    {
        geometry.setDrawingMode(QSGGeometry::DrawTriangles);
        // The node doesn't own either of them, as neither OwnsGeometry nor OwnsMaterial is set:
        // they are freed as members.
        setGeometry(&geometry);
        setMaterial(&material);
    }
    QSGGeometry geometry;
    PageMaterial material;
};

struct SkeletonNode : QSGNode
{
    explicit SkeletonNode(const SkeletonData& data, QQuickWindow& window) : shown(&data)
    {
        for (const auto& page : data.pages)
            pages.emplace_back(window.createTextureFromImage(page));
    }
    const SkeletonData* shown;
    std::vector<std::unique_ptr<QSGTexture>> pages;
};

// What is added is drawn like the normal, only with an alpha of 0 (ColourOf): with premultiplied colours it covers
// nothing then.
Blend Pipeline(Blend blend)
{
    return blend == Blend::Add ? Blend::Normal : blend;
}

// Only neighbours are joined, since the order of the slots is the order of drawing. Slots on pages
// 0, 0, 1, 0 with one blending give three runs: the last can't join the first, or page 1 would
// cover it.
std::vector<Run> RunsOf(const SkeletonPose& pose)
{
    const auto& data = pose.Data();
    std::vector<Run> runs;
    for (size_t slot = 0; slot < data.order.size(); ++slot) {
        const auto& [shape, alpha] = pose.Slot(slot);
        // Slots that show nothing are passed over before runs are compared, so they don't split
        // one.
        if (shape < 0 || alpha <= 0)
            continue;
        const auto& drawn = data.shapes[size_t(shape)];
        if (drawn.page < 0 || drawn.triangles.empty())
            continue;
        const auto blend = Pipeline(data.order[slot].blend);
        if (runs.empty() || runs.back().page != drawn.page || runs.back().blend != blend)
            runs.push_back({drawn.page, blend, {}, 0, 0});
        runs.back().shown.push_back(slot);
        runs.back().corners += int(drawn.corners.size());
        runs.back().indices += int(drawn.triangles.size());
    }
    return runs;
}

std::array<uchar, 4> ColourOf(const SkeletonData::Slot& slot, float alpha)
{
    // Above 1 the product could exceed 255 and wrap round in a uchar.
    alpha = std::min(alpha, 1.f);
    // Premultiplied: a colour part of 0.5 at an alpha of 0.5 becomes 255 * 0.25, rounded to 64.
    const auto part = [&](int i) { return uchar(std::lround(255 * slot.colour[size_t(i)] * alpha)); };
    return {part(0), part(1), part(2), slot.blend == Blend::Add ? uchar(0) : uchar(std::lround(255 * alpha))};
}

void Fill(QSGGeometry& geometry, const Run& run, const SkeletonPose& pose, QPointF middle, double scale)
{
    // The buffers are kept while the counts stay the same. Allocating loses their contents, which
    // is fine as everything is written below.
    if (geometry.vertexCount() != run.corners || geometry.indexCount() != run.indices)
        geometry.allocate(run.corners, run.indices);
    auto* vertex = static_cast<Vertex*>(geometry.vertexData());
    auto* index = geometry.indexDataAsUShort();
    int first = 0;
    for (const auto number : run.shown) {
        const auto& slot = pose.Data().order[number];
        const auto& [shape, alpha] = pose.Slot(number);
        const auto& drawn = pose.Data().shapes[size_t(shape)];
        const auto colour = ColourOf(slot, alpha);
        for (const auto& corner : drawn.corners) {
            const auto place = pose.Place(corner, slot.bone);
            *vertex++ = {float(middle.x() + scale * place.x()), float(middle.y() - scale * place.y()), corner.u,
                corner.v, colour};
        }
        // Triangles count from their own shape's first corner. After a shape with 4 corners, index
        // 2 of the next becomes 6.
        for (const auto corner : drawn.triangles)
            *index++ = quint16(first + corner);
        first += int(drawn.corners.size());
    }
}

} // namespace

SkeletonView::SkeletonView(QQuickItem* parent) : Behaviour(parent)
{
    // Without this flag Qt never asks the item for a paint node.
    setFlag(ItemHasContents);
}

void SkeletonView::Show(std::shared_ptr<const SkeletonData> data, bool isLooping, double speed)
{
    _pose.emplace(std::move(data));
    _seconds = 0;
    _isLooping = isLooping;
    _speed = speed;
    update();
}

void SkeletonView::Update()
{
    if (!_pose || !_pose->Data().animation || !isEnabled())
        return;
    const double length = _pose->Data().animation->seconds;
    if (!_isLooping && _seconds >= length)
        return;
    // Time also passes in the frames that aren't posed, so the speed doesn't depend on how many
    // are skipped.
    _seconds += _speed * FrameLoop::Current().DeltaTime();
    // With a length of 2 seconds, 2.03 becomes 0.03 in a loop and 2 otherwise.
    _seconds = _isLooping ? std::fmod(_seconds, length) : std::min(_seconds, length);
    if (FrameLoop::Current().FrameCount() % 2 != 0) // every other frame is enough: each has the whole window drawn
        return;
    _pose->Set(float(_seconds));
    update();
}

// Runs on the render thread while the GUI thread is blocked, which is why it may read the pose
// without a lock.
QSGNode* SkeletonView::updatePaintNode(QSGNode* old, UpdatePaintNodeData*)
{
    if (!_pose || height() <= 0 || window()->rendererInterface()->graphicsApi() == QSGRendererInterface::Software) {
        delete old;
        return nullptr;
    }
    auto* node = static_cast<SkeletonNode*>(old);
    // The textures were made from the pages of the old data, so other data needs a new root.
    if (!node || node->shown != &_pose->Data()) {
        delete node;
        node = new SkeletonNode(_pose->Data(), *window());
    }
    const auto runs = RunsOf(*_pose);
    // Deleting a node also takes it out of its parent, so the count falls with each turn.
    while (node->childCount() > int(runs.size()))
        delete node->lastChild();
    while (node->childCount() < int(runs.size()))
        node->appendChildNode(new RunNode());
    auto* next = node->firstChild();
    for (const auto& run : runs) {
        // There are now as many children as runs, so next isn't null here.
        auto& shown = static_cast<RunNode&>(*std::exchange(next, next->nextSibling()));
        shown.material.page = node->pages[size_t(run.page)].get();
        shown.material.blend = run.blend;
        Fill(shown.geometry, run, *_pose, boundingRect().center(), height() / _pose->Data().canvas.height());
        // The scene graph would go on showing the old vertices and material if it weren't told.
        shown.markDirty(QSGNode::DirtyGeometry | QSGNode::DirtyMaterial);
    }
    return node;
}

} // namespace Code
