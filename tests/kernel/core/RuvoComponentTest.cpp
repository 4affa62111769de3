#include "kernel/core/RuvoComponent.h"

#include <gtest/gtest.h>

#include "kernel/core/RuvoBehaviour.h"
#include "runtime/scene/Node.h"

namespace LightQz {
namespace {

TEST(RuvoComponentTest, BothBasesAreKnownByNameAndKeepTheirFieldsInCopiedTrees) {
    runtime::Node* node = runtime::Node::Create("lamp");
    node->Add(*runtime::Types::Find("LightQz.RuvoComponent"));
    static_cast<RuvoBehaviour*>(node->Add(*runtime::Types::Find("LightQz.RuvoBehaviour")))->_nOrder = 7;

    runtime::Node* copy = runtime::Clone(node);
    EXPECT_EQ(copy->Get<RuvoComponent>()->type(), -2);
    EXPECT_EQ(copy->Get<RuvoBehaviour>()->typevalue(), -1);
    EXPECT_EQ(copy->Get<RuvoBehaviour>()->_nOrder, 7);

    EXPECT_NO_THROW(node->Get<RuvoComponent>()->CloneTo(copy->Get<RuvoComponent>()));
    EXPECT_THROW(node->Get<RuvoComponent>()->CloneTo(copy->Get<RuvoBehaviour>()), runtime::NullReferenceError);
    runtime::Destroy(node);
    runtime::Destroy(copy);
}

}  // namespace
}  // namespace LightQz
