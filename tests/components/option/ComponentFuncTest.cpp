#include "components/option/ComponentFunc.h"

#include "components/collision/Collider2DQuick.h"
#include "runtime/graphics/Renderer.h"
#include "tests/support/SceneFixture.h"

namespace LightQz {
namespace {

using ComponentFuncTest = SceneFixture;

TEST_F(ComponentFuncTest, ExactNamesAreLookedUpAndAllOthersGoToTheFallback) {
    ComponentFunc lookup;
    runtime::Node* node = runtime::Node::Create();
    const std::string box = "LightQz.CommonSystem.Proxy.UPhysics.BoxCollider2DQuick";
    EXPECT_EQ(lookup.FastGetComponent(node, box), nullptr);
    runtime::Component* added = lookup.FastAddComponent(node, box);
    EXPECT_EQ(added, node->Get<BoxCollider2DQuick>());
    EXPECT_EQ(lookup.FastGetComponent(node, "LightQz.CommonSystem.Proxy.UPhysics.Collider2DQuick"), added);
    EXPECT_NE(lookup.FastAddComponent(node, "LightQz.CommonSystem.Proxy.UPhysics.ColliderBase"), nullptr);
    EXPECT_NE(lookup.FastAddComponent(node, ".SpriteRenderer"), nullptr);
    EXPECT_EQ(lookup.FastAddComponent(node, "NativeEngine.Transform"), nullptr);

    for (const char* name : {"NativeEngine.SpriteRenderer", "nativeengine.light", "NativeEngine.Mesh", ""}) {
        EXPECT_EQ(lookup.FastGetComponent(node, name), nullptr) << name;
        EXPECT_EQ(lookup.FastAddComponent(node, name), nullptr) << name;
        IComponentFunc::s_AddGet = +[](runtime::Node* on, const std::string&) { return on->Components().front(); };
        EXPECT_EQ(lookup.FastAddComponent(node, name), &node->Transform()) << name;
        IComponentFunc::s_AddGet = {};
    }
}

}  // namespace
}  // namespace LightQz
