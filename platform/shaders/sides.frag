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
    float side = min(qt_TexCoord0.x, 1.0 - qt_TexCoord0.x);
    colour = texture(source, qt_TexCoord0) * smoothstep(0.0, 0.2, side) * qt_Opacity;
}
