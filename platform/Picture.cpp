/*
 * Draws an image that is set directly or comes from a source. The setters note what is to be shown
 * and ask for a repaint; then the scene graph calls updatePaintNode, which loads the image into
 * the node's texture, works out which part of it goes where, and leaves the drawing to a PlainNode
 * or a RoundNode. With a source the image is then dropped and just its key stays, so Ask has to
 * fetch it again when the texture no longer fits.
 */
#include "platform/Picture.h"

#include "platform/PlacedShader.h"

#include <QQuickWindow>
#include <QSGGeometryNode>
#include <QSGImageNode>
#include <QSGMaterial>

namespace Code {

namespace {

QRectF Centred(const QSizeF& size, const QRectF& within)
{
    QRectF rect({}, size);
    rect.moveCenter(within.center());
    return rect;
}

struct PictureNode : QSGNode
{
    // `part` is measured in the texture's pixels, `place` in the item's units.
    virtual void Show(const QRectF& part, const QRectF& place, const Picture& picture) = 0;
    PictureTexture texture;
};

struct PlainNode : PictureNode
{
    explicit PlainNode(QQuickWindow& window) : shown(window.createImageNode())
    {
        shown->setFiltering(QSGTexture::Linear);
        appendChildNode(shown);
    }
    void Show(const QRectF& part, const QRectF& place, const Picture& picture) override
    {
        shown->setMipmapFiltering(picture.HasMipmap() ? QSGTexture::Linear : QSGTexture::None);
        shown->setTexture(texture.Get());
        shown->setRect(place);
        shown->setSourceRect(part);
    }
    QSGImageNode* shown;
};

struct RoundShader : PlacedShader
{
    RoundShader() : PlacedShader("corners") {}
    void updateSampledImage(
        RenderState& state, int, QSGTexture** texture, QSGMaterial* material, QSGMaterial*) override;
};

struct RoundMaterial : QSGMaterial
{
    RoundMaterial() { setFlag(Blending); }
    QSGMaterialType* type() const override
    {
        static QSGMaterialType type;
        return &type;
    }
    QSGMaterialShader* createShader(QSGRendererInterface::RenderMode) const override { return new RoundShader(); }
    // By address, so that two materials never count as equal and get drawn with one texture.
    int compare(const QSGMaterial* other) const override { return this < other ? -1 : this > other; }

    QSGTexture* texture = nullptr;
};

// Has to queue the texture's upload itself, before the material is drawn.
void RoundShader::updateSampledImage(RenderState& state, int, QSGTexture** texture, QSGMaterial* material, QSGMaterial*)
{
    *texture = static_cast<RoundMaterial*>(material)->texture;
    (*texture)->commitTextureOperations(state.rhi(), state.resourceUpdateBatch());
}

// One vertex: thirteen floats without gaps, in the order and sizes that RoundAttributes gives, 2 +
// 2 + 4 + 2 + 3. Both must change together, and the shader's inputs with them.
struct RoundCorner
{
    float x, y, pictureX, pictureY;
    float fromCentreX, fromCentreY, width, height;
    float radius, fadesFrom;
    float red, green, blue; // of the night
};

const QSGGeometry::AttributeSet& RoundAttributes()
{
    static const QSGGeometry::Attribute attributes[] = {
        QSGGeometry::Attribute::create(0, 2, QSGGeometry::FloatType, true),
        QSGGeometry::Attribute::create(1, 2, QSGGeometry::FloatType),
        QSGGeometry::Attribute::create(2, 4, QSGGeometry::FloatType),
        QSGGeometry::Attribute::create(3, 2, QSGGeometry::FloatType),
        QSGGeometry::Attribute::create(4, 3, QSGGeometry::FloatType),
    };
    static const QSGGeometry::AttributeSet set = {std::size(attributes), sizeof(RoundCorner), attributes};
    return set;
}

struct RoundNode : PictureNode
{
    RoundNode()
    {
        shown.setGeometry(&geometry);
        shown.setMaterial(&material);
        // It is a member, so the parent must not delete it.
        shown.setFlag(OwnedByParent, false);
        appendChildNode(&shown);
    }
    void Show(const QRectF& part, const QRectF& place, const Picture& picture) override
    {
        auto* texture = material.texture = this->texture.Get();
        texture->setFiltering(QSGTexture::Linear);
        texture->setMipmapFiltering(picture.HasMipmap() ? QSGTexture::Linear : QSGTexture::None);
        // Serves to turn pixels into 0 to 1: a part from 50 to 150 of 200 gives 0.25 and 0.75.
        // That holds because Load asks for no atlas.
        const QSizeF whole = texture->textureSize();
        const auto& night = picture.Night();
        auto* corner = static_cast<RoundCorner*>(geometry.vertexData());
        // Top left, bottom left, top right, bottom right: the order of a triangle strip,
        // QSGGeometry's default.
        for (const auto [right, down] : {std::pair(0, 0), {0, 1}, {1, 0}, {1, 1}}) {
            const QPointF at(right * place.width(), down * place.height()),
                fromCentre = at - QRectF({}, place.size()).center();
            *corner++ = {float(place.x() + at.x()), float(place.y() + at.y()),
                float((part.x() + right * part.width()) / whole.width()),
                float((part.y() + down * part.height()) / whole.height()), float(fromCentre.x()), float(fromCentre.y()),
                float(place.width()), float(place.height()), float(picture.Radius()), float(picture.FadesFrom()),
                float(night.redF()), float(night.greenF()), float(night.blueF())};
        }
        shown.markDirty(DirtyGeometry | DirtyMaterial);
    }
    QSGGeometry geometry{RoundAttributes(), 4};
    RoundMaterial material;
    // Last, so that it is destroyed before the geometry and the material that it points to.
    QSGGeometryNode shown;
};

} // namespace

void Picture::SetImage(const QImage& image)
{
    if (image.cacheKey() == _key && image.cacheKey() == _image.cacheKey()) // else it is needed in memory again
        return;
    _key = image.cacheKey();
    _image = image;
    setImplicitSize(image.width(), image.height());
    update();
    emit imageChanged();
}

void Picture::SetSource(PictureSource* source)
{
    if (source == _source)
        return;
    _shown = {};
    _source = source;
    // Before Ask, as the source may bring its picture at once, which this would wipe out again.
    SetImage({});
    Ask();
    emit sourceChanged();
}

void Picture::Ask()
{
    if (_source)
        _shown = _source->Show([this](const auto& image) { SetImage(image ? *image : QImage()); });
}

void Picture::SetFill(FillMode mode)
{
    if (mode == _fillMode)
        return;
    _fillMode = mode;
    update();
    emit fillModeChanged();
}

// May run on the render thread while the item's own waits: so members can be read and changed
// here, but Ask is queued for the item's thread.
QSGNode* Picture::updatePaintNode(QSGNode* old, UpdatePaintNodeData*)
{
    auto* node = static_cast<PictureNode*>(old);
    const bool isSeen = _key && width() > 0 && height() > 0, isInMemory = !_image.isNull();
    if (isSeen && !isInMemory &&
        !(node && node->texture.TakeRoom({implicitWidth(), implicitHeight()}, *this, _fitsWindow)))
        QMetaObject::invokeMethod(this, [this] { Ask(); }, Qt::QueuedConnection);
    // A node whose picture isn't in memory goes on showing its old texture until the image has
    // come again.
    if (!isSeen || !(node || isInMemory)) {
        delete node;
        return nullptr;
    }
    if (!node) {
        const bool hasShaders = window()->rendererInterface()->graphicsApi() != QSGRendererInterface::Software;
        node = _radius > 0 && hasShaders ? static_cast<PictureNode*>(new RoundNode()) : new PlainNode(*window());
    }
    if (isInMemory)
        node->texture.Load(_image, *this, _fitsWindow, _mipmap);
    if (_source)
        _image = {};
    const QRectF picture({}, node->texture.Get()->textureSize()), item = boundingRect();
    auto part = picture;
    if (_fillMode == Crop) {
        // An item of 100 x 50 and a picture of 200 x 200 give a part of 200 x 100, whose top is at
        // 0, 50 or 100 for a `_cropHeight` of 0, 0.5 or 1.
        part = Centred(item.size().scaled(picture.size(), Qt::KeepAspectRatio), picture);
        part.moveTop((picture.height() - part.height()) * _cropHeight);
    }
    node->Show(
        part, _fillMode == Fit ? Centred(picture.size().scaled(item.size(), Qt::KeepAspectRatio), item) : item, *this);
    return node;
}

} // namespace Code
