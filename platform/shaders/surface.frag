#version 440
layout(location = 0) in vec4 place; // from the centre; size
layout(location = 1) in vec4 shape; // radius, width of the edge, blur, drop
layout(location = 2) in vec4 fillTop;
layout(location = 3) in vec4 fillBottom;
layout(location = 4) in vec4 edgeTop;
layout(location = 5) in vec4 edgeBottom;
layout(location = 6) in vec4 shadow;

layout(location = 0) out vec4 colour;

layout(std140, binding = 0) uniform Uniforms {
    mat4 matrix;
    float opacity;
};

// How far a point lies outside a box with round corners.
float box(vec2 point, vec2 halfSize, float radius)
{
    vec2 q = abs(point) - halfSize + radius;
    return min(max(q.x, q.y), 0.0) + length(max(q, 0.0)) - radius;
}

void main()
{
    vec2 point = place.xy;
    vec2 size = place.zw;
    float pixel = max(length(vec2(dFdx(point.x), dFdx(point.y))), 0.0001);
    float radius = min(shape.x, min(size.x, size.y) * 0.5);
    float outside = box(point, size * 0.5, radius);
    float down = clamp(point.y / size.y + 0.5, 0.0, 1.0);

    vec4 fill = mix(fillTop, fillBottom, down);
    vec4 edge = mix(edgeTop, edgeBottom, smoothstep(0.0, 0.75, down)) * clamp((outside + shape.y) / pixel + 0.5, 0.0, 1.0);
    float inside = clamp(0.5 - outside / pixel, 0.0, 1.0);
    float shade = 1.0 - smoothstep(-shape.z, shape.z, box(point - vec2(0.0, shape.w), size * 0.5, radius));
    colour = (edge + fill * (1.0 - edge.a)) * inside + shadow * shade * shade * (1.0 - inside);

    float grain = fract(sin(dot(gl_FragCoord.xy, vec2(12.9898, 78.233))) * 43758.5453) - 0.5;
    colour.rgb += grain / 200.0 * colour.a; // against bands
    colour *= opacity;
}
