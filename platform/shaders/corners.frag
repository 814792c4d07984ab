#version 440
layout(location = 0) in vec2 picture;
layout(location = 1) in vec4 place; // from the centre; size
layout(location = 2) in float radius;

layout(location = 0) out vec4 colour;

layout(std140, binding = 0) uniform Uniforms {
    mat4 matrix;
    float opacity;
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    float pixel = max(length(vec2(dFdx(place.x), dFdx(place.y))), 0.0001);
    vec2 q = abs(place.xy) - place.zw * 0.5 + radius;
    float outside = min(max(q.x, q.y), 0.0) + length(max(q, 0.0)) - radius;
    colour = texture(source, picture) * clamp(0.5 - outside / pixel, 0.0, 1.0) * opacity;
}
