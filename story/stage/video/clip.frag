#version 440
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 colour;

layout(std140, binding = 0) uniform Uniforms {
    mat4 qt_Matrix;
    float qt_Opacity;
};
layout(binding = 1) uniform sampler2D source;

// Qt 6.4 takes BT.709's two shares of colour in green for each other. Red and blue are right and tell what green is.
void main()
{
    colour = texture(source, qt_TexCoord0);
    colour.g = clamp(dot(colour.rgb, vec3(-0.176, 1.0197, 0.1563)), 0.0, colour.a);
    colour *= qt_Opacity;
}
