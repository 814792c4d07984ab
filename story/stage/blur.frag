#version 440
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 colour;

layout(std140, binding = 0) uniform Uniforms {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec2 reach;
    float samples; // at most 24
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    colour = vec4(0.0);
    float count = floor(samples);
    for (int i = 0; i < 24; ++i) { // not all devices take a count that varies
        float turn = float(i) * 2.39996;
        if (float(i) < count)
            colour += texture(source, qt_TexCoord0 + reach * sqrt((float(i) + 0.5) / count) * vec2(cos(turn), sin(turn)));
    }
    colour *= qt_Opacity / count;
}
