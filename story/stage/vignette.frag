#version 440
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 colour;

layout(std140, binding = 0) uniform Uniforms {
    mat4 qt_Matrix;
    float qt_Opacity;
    float grey;
};
layout(binding = 1) uniform sampler2D source;
layout(binding = 2) uniform sampler2D soft; // its alpha tells how much of it shows

void main()
{
    colour = texture(source, qt_TexCoord0);
    vec4 blurred = texture(soft, qt_TexCoord0);
    colour.rgb = mix(colour.rgb, blurred.rgb, blurred.a);
    colour.rgb = mix(colour.rgb, vec3(dot(colour.rgb, vec3(0.299, 0.587, 0.114))), grey);
    colour *= qt_Opacity;
}
