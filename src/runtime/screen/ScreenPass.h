#pragma once

#include "runtime/math/Shapes.h"

namespace runtime {

class Font;
class Material;
class Mesh;
class Sprite;
class Texture;

/// Draws meshes over the cameras' output, in pixels from the bottom left of the screen. The start-up screens, the debug
/// lines and the debug GUI share it.
class ScreenPass {
public:
    /// A mesh with the material and the values that it is drawn with.
    struct Drawable {
        Mesh* mesh = nullptr;  // Null draws nothing.
        Material* material = nullptr;
        Texture* texture = nullptr;  // Null is drawn as white.
        Vec2 uvScale{1, 1}, uvOffset;
        Color color = kWhite;
        Mat4 world = kIdentity;
    };

    /// Makes the screen the target of the following draws. `erase` is for frames in which nothing has covered the
    /// previous image.
    static void Begin(bool erase);
    static void Draw(const Drawable& drawable);

    /// A rectangle that shows the sprite, or a plain colour without one.
    static Drawable Image(const Rect& area, Color color, const Sprite* sprite);
    static Material* ImageMaterial();
    static Material* TextMaterial();
    static Font* SystemFont();
};

}  // namespace runtime
