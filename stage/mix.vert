#version 440
layout(location = 0) in vec4 position;
layout(location = 1) in vec2 texturePosition;
layout(location = 0) out vec2 place;

layout(std140, binding = 0) uniform Uniforms {
    mat4 matrix;
    float opacity;
    float progress;
};

void main()
{
    place = texturePosition;
    gl_Position = matrix * position;
}
