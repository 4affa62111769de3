/*
 * Builds a merged resource by hand as a byte stream, lets MergerResourceData read it, and compares
 * the fields that come out. The order of the calls on Bytes is the layout itself, so one field too
 * many or too few shifts all that follow it.
 */
#include <gtest/gtest.h>

#include "data/anim/MergerResourceData.h"
#include "tests/support/Bytes.h"

namespace LightQz {
namespace {

Bytes Item(std::string_view name) {
    return Bytes().Text(name).Int(7).Byte(1);
}
Bytes Node(std::string_view render, std::string_view model) {
    return Bytes().Byte(1).Int(3).Text(render).Text(model).Text("material").Int(1).Text("texture");
}

TEST(MergerResource, ComesFromItsBytes) {
    Bytes bytes;
    bytes.Int(5).Text("note").Text("unused").Add(Item("source"));
    bytes.Int(2);
    // Both items bear the name picture. The list keeps the two, while the dictionary keeps the
    // later one, so its _uStart is 0.5 and not 0.
    for (const float start : {0.0f, 0.5f}) {
        bytes.Add(Item("picture")).Text("atlas").Float(start, 0, 1, 1);
    }
    bytes.Int(1).Add(Item("material")).Int(2).Byte(8).Byte(9);
    bytes.Int(1).Add(Item("model")).Int(0);
    bytes.Int(3);
    // A group is a flag, a node count and the nodes. The first node heads its group, here r1 and
    // r3, and the flag is stored for the name of each node in it.
    bytes.Byte(1).Int(2).Add(Node("r1", "m1")).Add(Node("r2", "m2"));
    bytes.Byte(0).Int(1).Add(Node("r3", "m2"));
    bytes.Byte(0).Int(0);  // nothing was merged here
    bytes.Text("").Text("").Text("").Text("");

    RuvoStream stream = bytes.Stream();
    MergerResourceData data;
    data.Read(stream, 0);
    EXPECT_EQ(stream.GetRest(), 0u);
    EXPECT_EQ(data._version, 5);
    EXPECT_EQ(data._srcRes._resName, "source");
    EXPECT_EQ(data._mergerTex._texItems.size(), 2u);
    EXPECT_EQ(data._mergerTex._texsDic.at("picture")->_uStart, 0.5f);
    EXPECT_EQ(data._mergerMat._matDic.at("material")->_matData.Length(), 2u);
    EXPECT_EQ(data._mergerModel._modelItems.size(), 1u);

    const MergerNodesData& nodes = data._mergerNodes;
    EXPECT_EQ(nodes._mergeredHeads, (std::vector<std::string>{"r1", "r3"}));
    EXPECT_EQ(nodes._mergeredInfos.at("r1").size(), 2u);
    // Both r2 and r3 use m2, and the later one wins.
    EXPECT_EQ(nodes._mergeredRenderS.at("m2")->_renderID, "r3");
    EXPECT_EQ(nodes._mergeredNameInfos, (std::map<std::string, bool>{{"r1", true}, {"r2", true}, {"r3", false}}));

    data.Destroy();
    data.Destroy();
    EXPECT_TRUE(nodes._mergeredInfos.empty() && data._mergerTex._texsDic.empty());
}

}  // namespace
}  // namespace LightQz
