#version 440
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 colour;

layout(std140, binding = 0) uniform Uniforms {
    mat4 qt_Matrix;
    float qt_Opacity;
    float radius;
    vec2 area;
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    vec2 point = (qt_TexCoord0 - 0.5) * area;
    float pixel = max(length(vec2(dFdx(point.x), dFdx(point.y))), 0.0001);
    vec2 q = abs(point) - area * 0.5 + radius;
    float outside = min(max(q.x, q.y), 0.0) + length(max(q, 0.0)) - radius;
    colour = texture(source, qt_TexCoord0) * clamp(0.5 - outside / pixel, 0.0, 1.0) * qt_Opacity;
}
