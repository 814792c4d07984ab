#version 440
layout(location = 0) in vec2 picture;
layout(location = 1) in vec4 place; // from the centre; size
layout(location = 2) in vec2 shape; // radius; from where it sinks into the night, 0 to 1
layout(location = 3) in vec3 night;

layout(location = 0) out vec4 colour;

layout(std140, binding = 0) uniform Uniforms {
    mat4 matrix;
    float opacity;
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    float pixel = max(length(vec2(dFdx(place.x), dFdx(place.y))), 0.0001);
    float radius = shape.x;
    vec2 q = abs(place.xy) - place.zw * 0.5 + radius;
    float outside = min(max(q.x, q.y), 0.0) + length(max(q, 0.0)) - radius;
    float sunk = (place.y / place.w + 0.5 - shape.y) / max(1.0 - shape.y, 0.0001);
    float dark = clamp(sunk < 0.6 ? sunk * 1.3 : 0.78 + (sunk - 0.6) * 0.55, 0.0, 1.0);
    colour = mix(texture(source, picture), vec4(night, 1.0), dark) * clamp(0.5 - outside / pixel, 0.0, 1.0) * opacity;
}
