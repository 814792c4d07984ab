#version 440
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 colour;

layout(std140, binding = 0) uniform Uniforms {
    mat4 qt_Matrix;
    float qt_Opacity;
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    float away = length(qt_TexCoord0 * 2.0 - 1.0);
    colour = texture(source, qt_TexCoord0) * (1.0 - smoothstep(0.45, 0.9, away)) * qt_Opacity;
}
