#include "tools/content/ParticleGroupData.h"

#include <gtest/gtest.h>

using namespace LightQz;

namespace {

/// The saved bytes in hexadecimal.
std::string SavedHex(BaseData& record) {
    RuvoStream stream(MemoryBuffer(), false);
    record.Save(stream, 3);
    std::string text;
    for (const uint8_t byte : stream.GetByteBuffer()) {
        text += {"0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
    }
    return text;
}

TEST(ParticleGroupDataTest, ANewGroupIs131Bytes) {
    ParticleGroupItemData group;
    const std::string head = "030000000000", node = "0100000001010005006D6F64656C000000000000";
    const std::string render = "0000FFFFFFFF01010101010000000100000000", resource = "0000000000000000";
    const std::string billboard = "000400000000FFFFFFFF";
    const std::string sheet = "0F00000000010000000400000000E703000001000000000000803F0000000000000000000000803F";
    const std::string saved = SavedHex(group);
    EXPECT_EQ(saved, head + node + render + resource + billboard + sheet + std::string(48, '0') + "FFFFFFFF");
    EXPECT_EQ(saved.size(), 2 * 131u);
}

TEST(ParticleGroupDataTest, SavingNumbersTheChildrenAndClearsTheResourceNamedNone) {
    TypeNodeMeshData root("");
    TypeNodeBaseData& child = *root._childs.emplace_back(std::make_unique<TypeNodeMeshData>("a"));
    child._childs.push_back(std::make_unique<TypeNodeBaseData>());
    const TypeNodeBaseData& grandchild = *child._childs.emplace_back(std::make_unique<TypeNodeBaseData>());
    root._resID._id.SetValueData(7);
    root._resID._name.SetValueData("无");
    root._billBoardEnable.SetValueData(true);

    // The switches are saved while the node still has its resource.
    EXPECT_NE(SavedHex(root).find("0101010101010101" + std::string(24, '0') + "010400000001"), std::string::npos);
    EXPECT_EQ(grandchild._renderID.ValueData(), ",0,1");
    EXPECT_EQ(root._resID._id.ValueData(), 0u);
}

}  // namespace
