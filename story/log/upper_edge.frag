#version 440
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 colour;

layout(std140, binding = 0) uniform Uniforms {
    mat4 qt_Matrix;
    float qt_Opacity;
    float edge; // how much of the height it takes until all can be seen
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    colour = texture(source, qt_TexCoord0) * smoothstep(0.0, edge, qt_TexCoord0.y) * qt_Opacity;
}
