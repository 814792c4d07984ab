#version 440
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 colour;

layout(std140, binding = 0) uniform Uniforms {
    mat4 qt_Matrix;
    float qt_Opacity;
    float intensity;
    float fadeRadius;
    float grey;
    vec2 column; // the width and height of what has to stay clear, as parts of the whole
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    colour = texture(source, qt_TexCoord0);
    vec2 away = (qt_TexCoord0 - vec2(0.5, 0.4)) / column;
    float soft = smoothstep(fadeRadius * 0.75, fadeRadius * 0.75 + 0.45, length(away)) * intensity;
    if (soft > 0.0) {
        vec4 blurred = texture(source, qt_TexCoord0, 4.5) * 0.4;
        const float reach = 0.018;
        blurred += texture(source, qt_TexCoord0 + vec2(reach, reach * 0.5), 4.5) * 0.15;
        blurred += texture(source, qt_TexCoord0 - vec2(reach, reach * 0.5), 4.5) * 0.15;
        blurred += texture(source, qt_TexCoord0 + vec2(-reach, reach * 0.5), 4.5) * 0.15;
        blurred += texture(source, qt_TexCoord0 + vec2(reach, -reach * 0.5), 4.5) * 0.15;
        colour = mix(colour, blurred, soft);
    }
    colour.rgb = mix(colour.rgb, vec3(dot(colour.rgb, vec3(0.299, 0.587, 0.114))), grey);
    colour *= qt_Opacity;
}
