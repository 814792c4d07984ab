#version 440
layout(location = 0) in vec4 position;
layout(location = 1) in vec4 itsPlace;
layout(location = 2) in vec4 itsShape;
layout(location = 3) in vec4 itsFillTop;
layout(location = 4) in vec4 itsFillBottom;
layout(location = 5) in vec4 itsEdgeTop;
layout(location = 6) in vec4 itsEdgeBottom;
// Qt uses 7 itself, when it draws neighbours together.
layout(location = 8) in vec4 itsShadow;

layout(location = 0) out vec4 place;
layout(location = 1) out vec4 shape;
layout(location = 2) out vec4 fillTop;
layout(location = 3) out vec4 fillBottom;
layout(location = 4) out vec4 edgeTop;
layout(location = 5) out vec4 edgeBottom;
layout(location = 6) out vec4 shadow;

layout(std140, binding = 0) uniform Uniforms {
    mat4 matrix;
    float opacity;
};

void main()
{
    place = itsPlace;
    shape = itsShape;
    fillTop = itsFillTop;
    fillBottom = itsFillBottom;
    edgeTop = itsEdgeTop;
    edgeBottom = itsEdgeBottom;
    shadow = itsShadow;
    gl_Position = matrix * position;
}
