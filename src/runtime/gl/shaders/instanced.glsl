// Gives each instance of a mesh its own world matrix and light map area. They come first in the texture: for each instance
// the first three rows of the matrix, then the scale and offset in the light map.
mat4 InstanceWorld() {
    int first = gl_InstanceID * 4;
    return transpose(mat4(Texel(first), Texel(first + 1), Texel(first + 2), vec4(0.0, 0.0, 0.0, 1.0)));
}

mat4 InstanceNormal() {
    mat3 world = mat3(InstanceWorld());
    vec3 x = cross(world[1], world[2]);
    float side = dot(world[0], x) < 0.0 ? -1.0 : 1.0;
    return mat4(side * mat3(x, cross(world[2], world[0]), cross(world[0], world[1])));
}

#define uWorld InstanceWorld()
#define uNormal InstanceNormal()
#define uLightMapScaleOffset Texel(gl_InstanceID * 4 + 3)
