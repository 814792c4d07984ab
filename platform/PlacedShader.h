#pragma once

#include <QSGMaterialShader>

#include <cstring>

namespace Code {

// For materials whose shaders need to know no more than place and opacity: the vertices say the rest.
class PlacedShader : public QSGMaterialShader
{
public:
    // "surface": surface.vert and surface.frag.
    explicit PlacedShader(const QString& name)
    {
        setShaderFileName(VertexStage, ":/shaders/" + name + ".vert.qsb");
        setShaderFileName(FragmentStage, ":/shaders/" + name + ".frag.qsb");
    }
    bool updateUniformData(RenderState& state, QSGMaterial*, QSGMaterial*) override
    {
        auto* uniforms = state.uniformData()->data();
        if (state.isMatrixDirty())
            std::memcpy(uniforms, state.combinedMatrix().constData(), 64);
        if (const float opacity = state.opacity(); state.isOpacityDirty())
            std::memcpy(uniforms + 64, &opacity, 4);
        return state.isMatrixDirty() || state.isOpacityDirty();
    }
};

} // namespace Code
