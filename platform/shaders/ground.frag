#version 440
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 colour;

layout(std140, binding = 0) uniform Uniforms {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec2 area;
    vec2 lamp;
    vec2 reach;
    vec4 upper;
    vec4 middle;
    vec4 lower;
    vec4 glow;
    vec2 fades; // from where to where it becomes transparent, going down
};

void main()
{
    float down = qt_TexCoord0.y;
    colour = down < 0.45 ? mix(upper, middle, down / 0.45) : mix(middle, lower, (down - 0.45) / 0.55);
    float light = pow(clamp(1.0 - length((qt_TexCoord0 * area - lamp) / reach), 0.0, 1.0), 1.6);
    colour = glow * light + colour * (1.0 - glow.a * light);
    float grain = fract(sin(dot(gl_FragCoord.xy, vec2(12.9898, 78.233))) * 43758.5453) - 0.5;
    colour.rgb += grain / 200.0 * colour.a;
    colour *= (1.0 - smoothstep(fades.x, fades.y, down * area.y)) * qt_Opacity;
}
