#version 440
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 colour;

layout(std140, binding = 0) uniform Uniforms {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec4 fogColour;
    float fog;
    float aspect;
};

float random(vec2 cell)
{
    return fract(sin(dot(cell, vec2(127.1, 311.7))) * 43758.5453);
}

float noise(vec2 at)
{
    vec2 cell = floor(at), within = smoothstep(0.0, 1.0, at - cell);
    return mix(mix(random(cell), random(cell + vec2(1.0, 0.0)), within.x),
        mix(random(cell + vec2(0.0, 1.0)), random(cell + vec2(1.0, 1.0)), within.x), within.y);
}

void main()
{
    vec2 at = vec2(qt_TexCoord0.x * aspect * 2.0, qt_TexCoord0.y * 5.0) + vec2(fog * 0.4, 0.0);
    float clouds = noise(at) * 0.6 + noise(at * 2.3) * 0.28 + noise(at * 5.1) * 0.12;
    float down = qt_TexCoord0.y + (clouds - 0.5) * 0.22;
    float above = 1.0 - smoothstep(0.0, 0.34 * fog, down);
    float below = smoothstep(1.0 - 0.45 * fog, 1.05, down);
    float thick = (above * 0.45 + below * 0.7) * (0.5 + 0.7 * clouds) * fog;
    float grain = (random(gl_FragCoord.xy) - 0.5) / 200.0; // so that soft colours show no bands
    colour = vec4(fogColour.rgb, 1.0) * clamp(thick + grain, 0.0, 1.0) * qt_Opacity;
}
