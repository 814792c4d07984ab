#version 440
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 colour;

layout(std140, binding = 0) uniform Uniforms {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec2 reach;
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    colour = vec4(0.0);
    for (int i = 0; i < 24; ++i) {
        float turn = float(i) * 2.39996;
        colour += texture(source, qt_TexCoord0 + reach * sqrt((float(i) + 0.5) / 24.0) * vec2(cos(turn), sin(turn)));
    }
    colour *= qt_Opacity / 24.0;
}
