/*
 * Each call of Create makes another layer from the scene's templates and parents it to the canvas,
 * so a caller that wants just one keeps the result.
 */
#include "menu/snowfall/SnowfallEffect.h"

#include "platform/Templates.h"

namespace Code {

void SnowfallEffect::Construct(Container& scene, UICanvasOverlay& canvas)
{
    _scene = &scene;
    _canvas = &canvas;
}

ParticlesLayer& SnowfallEffect::Create()
{
    auto& snow = _scene->Get<Templates>().Create<ParticlesLayer>("SnowfallEffect", *_scene);
    snow.setParentItem(&_canvas->AboveEverythingContainer());
    return snow;
}

} // namespace Code
