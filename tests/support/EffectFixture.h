#pragma once

#include <string_view>

#include "runtime/bundle/Bundle.h"
#include "runtime/graphics/Camera.h"
#include "tests/support/BundleWriter.h"
#include "tests/support/SceneFixture.h"

/// A scene into which a test loads effects from bundles, as the client does.
class EffectFixture : public SceneFixture {
protected:
    /// Loads a node tree in the JSON form of NodeTree.h. The result is a template, whose components never wake.
    static runtime::Node* LoadTemplate(std::string_view json) {
        auto bytes = BundleWriter().Add("effect", runtime::AssetKind::Tree, json).Bytes();
        return runtime::Bundle::FromBytes(std::move(bytes))->Load<runtime::Node>("effect");
    }
    /// Returns a live clone of the tree.
    runtime::Node& Instantiate(std::string_view json) const {
        runtime::Node* loaded = LoadTemplate(json);
        EXPECT_TRUE(loaded != nullptr) << log.Lines().back().text;
        return *runtime::Clone(loaded);
    }
    static runtime::Node& AddMainCamera(runtime::Vec3 position) {
        runtime::Node& node = *runtime::Node::Create("camera");
        node.SetTag("MainCamera");
        node.Transform().SetPosition(position);
        node.Add<runtime::Camera>();
        return node;
    }
    static testing::AssertionResult IsNear(runtime::Vec3 seen, runtime::Vec3 wanted) {
        return testing::AssertionResult(Length(seen - wanted) < 0.001f) << ToText(seen) << ", not " << ToText(wanted);
    }
};
