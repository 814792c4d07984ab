#pragma once

#include "story/stage/transitions/ILayerMaterialAdapter.h"

#include <array>

namespace Code {

// Up to 16 layers that lie on each other as items. The lowest is the background's own picture, the others lie on it.
class TextureCombine16Adapter : public ILayerMaterialAdapter
{
public:
    static constexpr int MaxLayers = 16;

    explicit TextureCombine16Adapter(BackgroundPicture& material) : _material(material) {}
    ~TextureCombine16Adapter() override { SetLayerCount(1); }

    // An index that doesn't exist throws std::out_of_range.
    const LayerTexture& GetLayerTexture(int layerIndex) const override;
    void SetLayerTexture(int layerIndex, LayerTexture texture) override;
    QSize GetLayerTextureSize(int layerIndex) const override;
    int LayerCount() const override { return _layerCount; }
    void SetLayerCount(int count) override;

private:
    struct Layer
    {
        LayerTexture texture;
        RenderTexture item; // that shows it
    };

    BackgroundPicture& _material;
    std::array<Layer, MaxLayers> _layers;
    int _layerCount = 1;
};

} // namespace Code
