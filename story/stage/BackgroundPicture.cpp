/*
 * Draws a picture, or a mix of two, as nodes of Qt's scene graph. Mix only stores the pictures and
 * asks for a repaint; updatePaintNode then brings the node up to date, on the render thread while
 * the GUI thread is held, so the members need no lock. With shaders a PictureNode carries a grid
 * with mirrored borders and switches between a mixing and a plain material. The software renderer
 * gets a simple image node from PlainPicture instead.
 */
#include "story/stage/BackgroundPicture.h"

#include <QQuickWindow>
#include <QSGGeometryNode>
#include <QSGImageNode>
#include <QSGMaterial>
#include <QSGMaterialShader>
#include <QSGTextureMaterial>

#include <array>

namespace Code {

namespace {

// Beyond each edge the picture goes on for half of its length, mirrored. Corners do that, so that the texture needs no
// wrapping, which takes several times as long without a graphics card.
constexpr std::array<float, 4> Corners{-0.5f, 0, 1, 1.5f}, Mirrored{0.5f, 0, 1, 0.5f};

// Mixes two textures by progress. Both pointers are borrowed from the PictureNode that holds this
// material.
struct MixMaterial : QSGMaterial
{
    QSGMaterialType* type() const override
    {
        // The renderer tells kinds of materials apart by this address, so all instances must share
        // one.
        static QSGMaterialType type;
        return &type;
    }
    QSGMaterialShader* createShader(QSGRendererInterface::RenderMode) const override;
    // Different materials never count as equal, so nodes with different textures aren't drawn in
    // one batch.
    int compare(const QSGMaterial* other) const override { return this < other ? -1 : this > other; }

    QSGTexture* before = nullptr;
    QSGTexture* now = nullptr;
    float progress = 1;
};

struct MixShader : QSGMaterialShader
{
    MixShader()
    {
        setShaderFileName(VertexStage, ":/shaders/mix.vert.qsb");
        setShaderFileName(FragmentStage, ":/shaders/mix.frag.qsb");
    }
    bool updateUniformData(RenderState& state, QSGMaterial* material, QSGMaterial*) override
    {
        // The layout must match the uniform block of the shaders: a matrix of 16 floats in bytes 0
        // to 63, the opacity at 64, the progress at 68.
        auto* uniforms = state.uniformData()->data();
        const float opacity = state.opacity();
        std::memcpy(uniforms, state.combinedMatrix().constData(), 64);
        std::memcpy(uniforms + 64, &opacity, 4);
        std::memcpy(uniforms + 68, &static_cast<MixMaterial*>(material)->progress, 4);
        return true;
    }
    void updateSampledImage(
        RenderState& state, int binding, QSGTexture** texture, QSGMaterial* material, QSGMaterial*) override
    {
        // The binding numbers must match the samplers in the fragment shader. Clamping is enough,
        // as the mirroring lies in the corners.
        auto* mix = static_cast<MixMaterial*>(material);
        *texture = binding == 1 ? mix->before : mix->now;
        (*texture)->setFiltering(QSGTexture::Linear);
        (*texture)->setHorizontalWrapMode(QSGTexture::ClampToEdge);
        (*texture)->setVerticalWrapMode(QSGTexture::ClampToEdge);
        (*texture)->commitTextureOperations(state.rhi(), state.resourceUpdateBatch());
    }
};

QSGMaterialShader* MixMaterial::createShader(QSGRendererInterface::RenderMode) const
{
    return new MixShader();
}

// A grid of 4 by 4 corners, whose middle cell is the picture and whose outer cells are its
// mirrored border. Geometry and materials are members, so the node isn't flagged as their owner
// and won't delete them.
struct PictureNode : QSGGeometryNode
{
    PictureNode() : geometry(QSGGeometry::defaultAttributes_TexturedPoint2D(), 16, 9 * 6)
    {
        geometry.setDrawingMode(QSGGeometry::DrawTriangles);
        auto* corner = geometry.indexDataAsUShort();
        // Two triangles for each of the 9 cells, counted from the cell's upper left corner. Row 1,
        // column 2 starts at corner 6 and gives 6, 7, 10 and 10, 7, 11.
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 3; ++column)
                for (const int next : {0, 1, 4, 4, 1, 5})
                    *corner++ = quint16(4 * row + column + next);
        setGeometry(&geometry);
        // A null picture is transparent, which shows only with blending on.
        mixed.setFlag(QSGMaterial::Blending);
        alone.setFiltering(QSGTexture::Linear);
    }
    void Place(QSizeF size)
    {
        // At a width of 800 the columns lie at -400, 0, 800 and 1200 and read the texture at 0.5,
        // 0, 1 and 0.5, so the left border runs backwards from the picture's middle to its edge.
        auto* corner = geometry.vertexDataAsTexturedPoint2D();
        for (int row = 0; row < 4; ++row)
            for (int column = 0; column < 4; ++column)
                corner++->set(Corners[column] * float(size.width()), Corners[row] * float(size.height()),
                    Mirrored[column], Mirrored[row]);
    }
    QSGGeometry geometry;
    MixMaterial mixed;
    QSGTextureMaterial alone;
    PictureTexture before, now;
};

} // namespace

void BackgroundPicture::Mix(const QImage& before, const QImage& now, double progress)
{
    _before = before;
    _now = now;
    _progress = progress;
    // Several calls before the next frame lead to one repaint, with the last values.
    update();
}

bool BackgroundPicture::CanMix() const
{
    return window() && window()->rendererInterface()->graphicsApi() != QSGRendererInterface::Software;
}

QSGNode* BackgroundPicture::updatePaintNode(QSGNode* old, UpdatePaintNodeData*)
{
    // The old node belongs to this function, so it must be deleted before null is returned.
    if ((_now.isNull() && _before.isNull()) || width() <= 0 || height() <= 0) {
        delete old;
        return nullptr;
    }
    // The old node was made under the same answer, and both casts rely on that: the two branches
    // make nodes of different types.
    if (!CanMix())
        return PlainPicture(old);
    auto* node = static_cast<PictureNode*>(old);
    if (!node)
        node = new PictureNode();
    // When a new mix starts, the picture shown so far becomes the first one. Its texture moves
    // over instead of being uploaded again.
    if (node->now.Shows(_before))
        std::swap(node->now, node->before);
    node->now.Load(_now, *this);
    if (_progress < 1) {
        node->before.Load(_before, *this);
        node->mixed.before = node->before.Get();
        node->mixed.now = node->now.Get();
        node->mixed.progress = float(_progress);
        node->setMaterial(&node->mixed);
    } else {
        // Once the mix is over, the first picture's texture needn't take up memory.
        node->before = {};
        node->alone.setTexture(node->now.Get());
        node->setMaterial(&node->alone);
    }
    node->Place(size());
    // Corners and materials were changed in place, which the renderer doesn't notice by itself.
    node->markDirty(QSGNode::DirtyGeometry | QSGNode::DirtyMaterial);
    return node;
}

QSGNode* BackgroundPicture::PlainPicture(QSGNode* old) const
{
    // Shows the second picture alone, stretched to the item, without mixing or a mirrored border.
    // A new texture is made at each paint and nobody else keeps it, so the node has to own it.
    auto* node = static_cast<QSGImageNode*>(old);
    if (!node) {
        node = window()->createImageNode();
        node->setOwnsTexture(true);
        node->setFiltering(QSGTexture::Linear);
    }
    node->setTexture(window()->createTextureFromImage(_now));
    node->setSourceRect(_now.rect());
    node->setRect(boundingRect());
    return node;
}

} // namespace Code
