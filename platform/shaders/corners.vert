#version 440
layout(location = 0) in vec4 position;
layout(location = 1) in vec2 itsPicture;
layout(location = 2) in vec4 itsPlace;
layout(location = 3) in float itsRadius;

layout(location = 0) out vec2 picture;
layout(location = 1) out vec4 place;
layout(location = 2) out float radius;

layout(std140, binding = 0) uniform Uniforms {
    mat4 matrix;
    float opacity;
};

void main()
{
    picture = itsPicture;
    place = itsPlace;
    radius = itsRadius;
    gl_Position = matrix * position;
}
