#pragma once

#include "story/stage/particles/ParticlesLayer.h"
#include "ui/screens/UICanvas.h"

namespace Code {

class Container;

// Makes snow that falls over everything else. Taps go through it.
class SnowfallEffect
{
public:
    void Construct(Container& scene, UICanvasOverlay& canvas);
    ParticlesLayer& Create();

private:
    Container* _scene = nullptr;
    UICanvasOverlay* _canvas = nullptr;
};

} // namespace Code
