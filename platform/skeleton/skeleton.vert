#version 440
layout(location = 0) in vec4 position;
layout(location = 1) in vec2 itsPlace;
layout(location = 2) in vec4 itsColour;

layout(location = 0) out vec2 place;
layout(location = 1) out vec4 colour;

layout(std140, binding = 0) uniform Uniforms {
    mat4 matrix;
    float opacity;
};

void main()
{
    place = itsPlace;
    colour = itsColour * opacity;
    gl_Position = matrix * position;
}
