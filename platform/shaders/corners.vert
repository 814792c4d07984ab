#version 440
layout(location = 0) in vec4 position;
layout(location = 1) in vec2 itsPicture;
layout(location = 2) in vec4 itsPlace;
layout(location = 3) in vec2 itsShape;
layout(location = 4) in vec3 itsNight;

layout(location = 0) out vec2 picture;
layout(location = 1) out vec4 place;
layout(location = 2) out vec2 shape;
layout(location = 3) out vec3 night;

layout(std140, binding = 0) uniform Uniforms {
    mat4 matrix;
    float opacity;
};

void main()
{
    picture = itsPicture;
    place = itsPlace;
    shape = itsShape;
    night = itsNight;
    gl_Position = matrix * position;
}
