// Access to the depth buffer of the scene, for image steps.
uniform sampler2D uSceneDepth;
uniform vec4 uClips;  // The near and far clip planes.

float SceneDepth(vec2 uv) {  // Returns 0 at the near plane and 1 at the far plane.
    float sum = uClips.y + uClips.x, reach = uClips.y - uClips.x;
    float distanceToEye = 2.0 * uClips.x * uClips.y / (sum - (texture(uSceneDepth, uv).r * 2.0 - 1.0) * reach);
    return clamp((distanceToEye - uClips.x) / reach, 0.0, 1.0);
}
