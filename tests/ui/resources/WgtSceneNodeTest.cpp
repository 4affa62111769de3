#include "ui/resources/WgtSceneNode.h"

#include <gmock/gmock.h>

#include "data/stream/RuvoStream.h"
#include "tests/support/Bytes.h"

TEST(WgtSceneNode, ReadsItsComponentsBeforeItsChildrenAndRefusesACountBeyondTheStream) {
    LightQz::RuvoStream stream =
        Bytes().Text("").Int(9, 5).Text("a").Text("tag").Byte(1).Byte(0).Int(1, 20, 2, 30, 31).Stream();
    LightQz::WgtSceneNode node;
    ASSERT_TRUE(node.UnSerialize(stream));
    EXPECT_THAT(node, testing::FieldsAre(9, 5, "a", "tag", true, false, std::vector{30, 31}, std::vector{20}));

    LightQz::RuvoStream damaged = Bytes().Text("").Int(9, 5).Text("").Text("").Byte(1).Byte(0).Int(1000).Stream();
    EXPECT_ANY_THROW(node.UnSerialize(damaged));
}
