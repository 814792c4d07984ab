#version 440
layout(location = 0) in vec2 place;
layout(location = 1) in vec4 colour;
layout(location = 0) out vec4 result;

layout(binding = 1) uniform sampler2D page;

void main()
{
    result = texture(page, place) * colour;
}
