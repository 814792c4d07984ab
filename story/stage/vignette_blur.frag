#version 440
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 colour;

layout(std140, binding = 0) uniform Uniforms {
    mat4 qt_Matrix;
    float qt_Opacity;
    float intensity;
    float fadeRadius;
    vec2 reach;
    vec2 column; // the width and height of what has to stay clear, as parts of the whole
};
layout(binding = 1) uniform sampler2D source;

// Blurs the picture, the more the further from its clear middle. It is drawn small, so few samples are enough. The
// picture covers all, so its alpha is free to tell where this takes the place of the sharp one.
void main()
{
    float away = length((qt_TexCoord0 - vec2(0.5, 0.4)) / column);
    float blur = smoothstep(fadeRadius * 0.75, fadeRadius * 0.75 + 0.45, away) * intensity;
    vec3 all = vec3(0.0);
    for (int i = 0; i < 16; ++i) {
        float turn = float(i) * 2.39996;
        all += texture(source, qt_TexCoord0 + reach * blur * sqrt((float(i) + 0.5) / 16.0) * vec2(cos(turn), sin(turn))).rgb;
    }
    colour = vec4(all / 16.0, min(1.0, 3.0 * blur));
}
