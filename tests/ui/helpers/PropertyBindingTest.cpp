/*
 * Checks how a property named by text is read and written through a reflected reference, and how a
 * binding keeps two such properties equal. Values pass through a conversion on Set, and a refused
 * value leaves the property as it was. References also have to survive being loaded from a stream
 * and being cloned with their node.
 */
#include "tests/support/Bytes.h"
#include "tests/support/UIFixture.h"
#include "ui/core/binding/PropertyBinding.h"
#include "ui/text/UILabel.h"

namespace {

using namespace LightQz;
using namespace runtime;

using PropertyBindingTest = UIFixture;

TEST_F(PropertyBindingTest, AReferenceConvertsWhatItWrites) {
    QuadWidget* quad = AddQuad();
    PropertyReference depth(quad, "depth");
    EXPECT_EQ(depth.ToString(), "QuadWidget.depth");
    // Halves round to the even integer, so 2.5 gives 2 and 3.5 gives 4, and null becomes 0. The
    // closing 7 is the value the refused writes below must leave in place.
    for (const auto& [value, wanted] : {std::pair<Value, int>(2.5f, 2), {3.5, 4}, {"12", 12}, {nullptr, 0}, {7, 7}}) {
        EXPECT_TRUE(depth.Set(value));
        EXPECT_EQ(quad->depth(), wanted);
    }
    EXPECT_FALSE(depth.Set("abc"));
    EXPECT_TRUE(log.Contains("Unable to convert String to Int32"));
    EXPECT_FALSE(depth.Set(true));
    EXPECT_EQ(depth.Get(), Value(7));

    PropertyReference ratio(quad, "aspectRatio");
    for (const auto& [value, wanted] : {std::pair<Value, float>("1.5", 1.5f), {2, 2}, {2.5, 2.5f}}) {
        EXPECT_TRUE(ratio.Set(value));
        EXPECT_EQ(quad->aspectRatio, wanted);
    }
    EXPECT_FALSE(ratio.Set("wide"));

    auto* label = Add<UILabel>();
    EXPECT_TRUE(PropertyReference(label, "text").Set(0.5f));
    EXPECT_EQ(label->text(), "0.5");
    quad->SetrawPivot(UIEnum::ePivot::eLeft);
    EXPECT_TRUE(PropertyReference(label, "pivot").Set(PropertyReference(quad, "mPivot").Get()));
    EXPECT_EQ(label->pivot(), UIEnum::ePivot::eLeft);
    EXPECT_TRUE(PropertyReference(label, "mMat").Set(material));
    EXPECT_FALSE(PropertyReference(label, "mMat").Set(quad));
    EXPECT_FALSE(PropertyReference(quad, "isVisible").Set(false));
    EXPECT_FALSE(PropertyReference(quad, "text").Set("a"));

    // A stored reference is an object id and a property name. BuildRef then swaps id 4 for the
    // label, so depth stops pointing at the quad.
    RuvoStream stored = Bytes().Int(4).Text("height").Stream();
    depth.UnSerializable(stored);
    depth.BuildRef({{4, label}});
    EXPECT_EQ(depth.ToString(), "UILabel.height");
    EXPECT_EQ(depth.Get(), Value(label->height()));
}

TEST_F(PropertyBindingTest, ATwoWayBindingSurvivesCloningAndTheLossOfAnEnd) {
    QuadWidget* first = AddQuad();
    QuadWidget* second = AddQuad(&first->GetNode());
    auto* binding = first->GetNode().Add<PropertyBinding>();
    binding->source = {first, "width"};
    binding->target = {second, "height"};
    binding->direction = UIEnum::ePropertyBindingDirection::eBiDirectional;
    Frames();
    second->Setheight(40);
    Frames();
    EXPECT_EQ(first->width(), 40);
    // Both ends change before the same update, and the source wins: 60 replaces the 80.
    first->Setwidth(60);
    second->Setheight(80);
    Frames();
    EXPECT_EQ(second->height(), 60);

    Node* copy = Clone(&first->GetNode());
    copy->SetParent(root, Keep::Local);
    // The copied binding must drive the copy's own child, so the original second stays at 60.
    copy->Get<UIWidget>()->Setwidth(20);
    Frames();
    EXPECT_EQ(copy->ChildAt(0)->Get<UIWidget>()->height(), 20);
    EXPECT_EQ(second->height(), 60);

    // Losing an end must leave the binding quiet, with nothing logged.
    Destroy(second);
    Frames();
    EXPECT_TRUE(log.Lines().empty());
}

}  // namespace
