// Access to the depth buffer of the scene, for image steps.
uniform sampler2D uSceneDepth;
uniform vec4 uClips;  // The near and far clip planes; z is 1 for an orthographic camera.

float SceneDepth(vec2 uv) {  // Returns 0 at the near plane and 1 at the far plane.
    float stored = texture(uSceneDepth, uv).r;
    if (uClips.z != 0.0) {
        return stored;
    }
    return clamp(uClips.x * stored / mix(uClips.y, uClips.x, stored), 0.0, 1.0);
}
