#version 440
layout(location = 0) in vec3 place;
layout(location = 1) in vec4 colour;
layout(location = 0) out vec4 result;

void main()
{
    result = colour * smoothstep(1.0, 1.0 - place.z, length(place.xy));
}
