// The JSON of a sprite and of an override controller, in a bundle that also has an "image", a "clip" and a "base"
// controller for them to refer to. What loads is put on a renderer and an animator.

#include "fuzz/Driver.h"
#include "runtime/animation/Animator.h"
#include "runtime/bundle/Bundle.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/graphics/Image.h"
#include "runtime/graphics/Renderer.h"
#include "tests/support/BundleWriter.h"

static const FuzzTarget spriteAssetsTarget("SpriteAssets", [](std::span<const uint8_t> bytes) {
    using namespace runtime;
    static const std::vector<uint8_t> image = EncodePng(Image(2, 2));
    Bundle& bundle = *Bundle::FromBytes(
        BundleWriter()
            .Add("image", AssetKind::Image, image)
            .Add("sprite", AssetKind::Sprite, bytes)
            .Add("clip", AssetKind::Clip, R"({"curves": [{"type": "NativeEngine.SpriteRenderer", "property": "m_Sprite",
                                                         "objects": [[0, {"asset": "sprite"}]]}]})")
            .Add("base", AssetKind::Controller, R"({"layers": [{"states": [{"clip": {"asset": "clip"}}]}]})")
            .Add("override", AssetKind::OverrideController, bytes)
            .Bytes());
    Node& node = *Node::Create("figure");
    SpriteRenderer& renderer = *node.Add<SpriteRenderer>();
    renderer.SetSprite(bundle.Load<Sprite>("sprite"));
    Animator& animator = *node.Add<Animator>();
    animator.SetController(bundle.Load<AnimatorController>("override"));
    animator.Step(0.1f);
    renderer.MeshToDraw();
    FrameLoop::Reset();
});
