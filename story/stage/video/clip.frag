#version 440
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 colour;

layout(std140, binding = 0) uniform Uniforms {
    mat4 qt_Matrix;
    mat4 colours;
    float qt_Opacity;
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    vec4 shown = texture(source, qt_TexCoord0);
    colour = clamp(colours * shown, 0.0, shown.a) * qt_Opacity;
}
