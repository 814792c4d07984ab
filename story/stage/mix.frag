#version 440
layout(location = 0) in vec2 place;
layout(location = 0) out vec4 colour;

layout(std140, binding = 0) uniform Uniforms {
    mat4 matrix;
    float opacity;
    float progress;
};
layout(binding = 1) uniform sampler2D before;
layout(binding = 2) uniform sampler2D now;

void main()
{
    colour = mix(texture(before, place), texture(now, place), progress) * opacity;
}
