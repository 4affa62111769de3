// Access to the texture with the data of skinned and instanced meshes, which has 1024 texels in a row.
uniform sampler2D uInstances;

vec4 Texel(int index) {
    return texelFetch(uInstances, ivec2(index & 1023, index >> 10), 0);
}
