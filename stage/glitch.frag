#version 440
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 colour;

layout(std140, binding = 0) uniform Uniforms {
    mat4 qt_Matrix;
    float qt_Opacity;
    float glitch;
    float grey;
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    vec2 out_ = qt_TexCoord0 - 0.5;
    float far = dot(out_, out_);
    vec2 place = qt_TexCoord0 - out_ * far * 0.05 * glitch;
    vec2 apart = out_ * 0.012 * glitch;
    colour = texture(source, place);
    colour.r = texture(source, place + apart).r;
    colour.b = texture(source, place - apart).b;
    colour.rgb = mix(colour.rgb, vec3(dot(colour.rgb, vec3(0.299, 0.587, 0.114))), grey);
    colour *= qt_Opacity;
}
