#version 440
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 colour;

layout(std140, binding = 0) uniform Uniforms {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec2 step;
};
layout(binding = 1) uniform sampler2D picture;

void main()
{
    colour = texture(picture, qt_TexCoord0) * 0.2042;
    const float weights[4] = float[](0.1802, 0.1238, 0.0663, 0.0276);
    for (int i = 0; i < 4; ++i)
        colour += (texture(picture, qt_TexCoord0 + step * float(i + 1)) + texture(picture, qt_TexCoord0 - step * float(i + 1))) * weights[i];
    colour *= qt_Opacity;
}
