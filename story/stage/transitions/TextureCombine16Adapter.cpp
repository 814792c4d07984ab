/*
 * Shows layer 0 as the material's own picture and each higher one as a child item stretched over
 * it. SetLayerTexture is the one place where items are attached or detached; SetLayerCount uses it
 * to empty layers.
 */
#include "story/stage/transitions/TextureCombine16Adapter.h"

#include <QQmlProperty>

#include <stdexcept>

namespace Code {

namespace {

void CheckIndex(int layerIndex)
{
    if (layerIndex < 0 || layerIndex >= TextureCombine16Adapter::MaxLayers)
        throw std::out_of_range(QString("Layer index must be 0..%1, got %2")
                                    .arg(TextureCombine16Adapter::MaxLayers - 1)
                                    .arg(layerIndex)
                                    .toStdString());
}

} // namespace

const LayerTexture& TextureCombine16Adapter::GetLayerTexture(int layerIndex) const
{
    CheckIndex(layerIndex);
    return _layers[layerIndex].texture;
}

void TextureCombine16Adapter::SetLayerTexture(int layerIndex, LayerTexture texture)
{
    CheckIndex(layerIndex);
    auto& [shown, item] = _layers[layerIndex];
    // The old item may live on elsewhere, such as in the pool, so it has to leave the scene
    // explicitly.
    if (item)
        item->setParentItem(nullptr);
    shown = std::move(texture);
    if (layerIndex == 0)
        return _material.SetImage(shown.Image);
    item = shown.Target;
    // A target that is given is shown itself; a plain picture gets an item of its own, and without
    // either the layer stays empty.
    if (!item && !shown.Image.isNull()) {
        item = std::make_shared<BackgroundPicture>();
        item->SetImage(shown.Image);
    }
    if (!item)
        return;
    item->setParentItem(&_material);
    // The index decides what covers what, in whatever order the layers are set.
    item->setZ(layerIndex);
    QQmlProperty::write(item.get(), "anchors.fill", QVariant::fromValue<QQuickItem*>(&_material));
}

QSize TextureCombine16Adapter::GetLayerTextureSize(int layerIndex) const
{
    return GetLayerTexture(layerIndex).Image.size();
}

void TextureCombine16Adapter::SetLayerCount(int count)
{
    _layerCount = count;
    // A count of 3 empties layers 3 to 15.
    for (int i = count; i < MaxLayers; ++i)
        SetLayerTexture(i, {});
}

} // namespace Code
