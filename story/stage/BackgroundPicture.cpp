#include "story/stage/BackgroundPicture.h"

#include <QQuickWindow>
#include <QSGGeometryNode>
#include <QSGImageNode>
#include <QSGMaterial>
#include <QSGMaterialShader>

namespace Code {

namespace {

constexpr float Mirrored = 0.5f; // of the picture, beyond each edge

struct MixMaterial : QSGMaterial
{
    QSGMaterialType* type() const override
    {
        static QSGMaterialType type;
        return &type;
    }
    QSGMaterialShader* createShader(QSGRendererInterface::RenderMode) const override;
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
        auto* mix = static_cast<MixMaterial*>(material);
        *texture = binding == 1 ? mix->before : mix->now;
        (*texture)->setFiltering(QSGTexture::Linear);
        (*texture)->setHorizontalWrapMode(QSGTexture::MirroredRepeat);
        (*texture)->setVerticalWrapMode(QSGTexture::MirroredRepeat);
        (*texture)->commitTextureOperations(state.rhi(), state.resourceUpdateBatch());
    }
};

QSGMaterialShader* MixMaterial::createShader(QSGRendererInterface::RenderMode) const
{
    return new MixShader();
}

struct PictureNode : QSGGeometryNode
{
    PictureNode() : geometry(QSGGeometry::defaultAttributes_TexturedPoint2D(), 4)
    {
        setGeometry(&geometry);
        setMaterial(&material);
        material.setFlag(QSGMaterial::Blending);
    }
    QSGGeometry geometry;
    MixMaterial material;
    PictureTexture before, now;
};

} // namespace

void BackgroundPicture::Mix(const QImage& before, const QImage& now, double progress)
{
    _before = before;
    _now = now;
    _progress = progress;
    update();
}

bool BackgroundPicture::CanMix() const
{
    return window() && window()->rendererInterface()->graphicsApi() != QSGRendererInterface::Software;
}

QSGNode* BackgroundPicture::updatePaintNode(QSGNode* old, UpdatePaintNodeData*)
{
    if ((_now.isNull() && _before.isNull()) || width() <= 0 || height() <= 0) {
        delete old;
        return nullptr;
    }
    if (!CanMix())
        return PlainPicture(old);
    auto* node = static_cast<PictureNode*>(old);
    if (!node)
        node = new PictureNode();
    if (node->now.Shows(_before))
        std::swap(node->now, node->before);
    node->now.Load(_now, *this);
    if (_progress < 1)
        node->before.Load(_before, *this);
    else
        node->before = {};
    node->material.now = node->now.Get();
    node->material.before = (node->before.Get() ? node->before : node->now).Get();
    node->material.progress = float(_progress);
    const float side = Mirrored * width(), above = Mirrored * height();
    QSGGeometry::updateTexturedRectGeometry(&node->geometry, boundingRect().adjusted(-side, -above, side, above),
        QRectF(-Mirrored, -Mirrored, 1 + 2 * Mirrored, 1 + 2 * Mirrored));
    node->markDirty(QSGNode::DirtyGeometry | QSGNode::DirtyMaterial);
    return node;
}

QSGNode* BackgroundPicture::PlainPicture(QSGNode* old) const
{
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
