// Deforms the vertex by its bones, and makes the vertex shader after it see the result as an ordinary mesh, so every
// program can draw skinned meshes.
layout(location = 8) in vec4 aBones;
layout(location = 9) in vec4 aWeights;
uniform int uFirstBone;  // The texel at which the bones begin. Each is stored as the first three rows of its matrix.
uniform int uBoneCount;  // The matrix after the last bone is for vertices without a valid bone.

vec3 skinnedPosition;
vec3 skinnedNormal;
vec4 skinnedTangent;
void ProgramMain();

mat3x4 BoneRows(int bone) {
    int first = uFirstBone + 3 * (gl_InstanceID * (uBoneCount + 1) + bone);
    return mat3x4(Texel(first), Texel(first + 1), Texel(first + 2));
}

vec3 SkinnedDirection(vec3 direction, mat3x4 rows) {
    vec3 turned = vec4(direction, 0.0) * rows;
    return turned / max(length(turned), 1e-20);
}

void main() {
    vec4 valid = step(0.0, aBones) * (1.0 - step(float(uBoneCount), aBones));
    vec4 weights = aWeights * valid;
    ivec4 bones = ivec4(aBones * valid);
    if (!(dot(weights, vec4(1.0)) > 0.0)) {
        weights = vec4(1.0, 0.0, 0.0, 0.0);
        bones.x = uBoneCount;
    }
    mat3x4 rows = BoneRows(bones.x) * weights.x;
    if (weights.y != 0.0) {
        rows += BoneRows(bones.y) * weights.y;
    }
    if (weights.zw != vec2(0.0)) {
        rows += BoneRows(bones.z) * weights.z + BoneRows(bones.w) * weights.w;
    }
    skinnedPosition = vec4(aPosition, 1.0) * rows;
    skinnedNormal = SkinnedDirection(aNormal, rows);
    skinnedTangent = vec4(SkinnedDirection(aTangent.xyz, rows), aTangent.w);
    ProgramMain();
}

#define main ProgramMain
#define aPosition skinnedPosition
#define aNormal skinnedNormal
#define aTangent skinnedTangent
