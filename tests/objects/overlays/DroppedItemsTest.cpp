/*
 * Checks dropped items by reading rendered pixels and by following which slot an item gets. The
 * fixture waits until the handler has its background object; the tests then take items from it
 * with CreateItem, hand them back with Release and look at the merged meshes that draw them.
 */
#include "objects/overlays/drops/DPBackground.h"
#include "objects/overlays/drops/DropItemHandler.h"
#include "tests/objects/overlays/OverlayFixture.h"

namespace LightQz {
namespace {

class DroppedItemsTest : public OverlayFixture {
protected:
    DroppedItemsTest() {
        AddTemplate(DropItemHandler::s_resID, "drop", "model", Quad("drop", {1, 0, 0, 1}));
        Start();
        DropItemHandler::Initialization();
        EXPECT_EQ(DropItemHandler::background(), nullptr);
        // The background is still null right after Initialization and turns up in a later frame,
        // so Items() may be used only after this wait.
        FramesUntil([] { return DropItemHandler::background() != nullptr; });
    }

    static DPBackground& Items() { return *DropItemHandler::background(); }
};

TEST_F(DroppedItemsTest, ItemsAreDrawnAtTheirPositionsWithTheSharedRotation) {
    EXPECT_TRUE(Drawing("MergePool0").empty());
    DPItem *first = Items().CreateItem(7), *second = Items().CreateItem(8);

    // The mesh becomes two bars of 2 x 0.4, one for each of the first two slots.
    runtime::Mesh& mesh = *Drawing("MergePool0").at(0)->MeshToDraw();
    mesh.Clear();
    std::vector<runtime::Vec3> corners = {{-1, -0.2f, 0}, {-1, 0.2f, 0}, {1, 0.2f, 0}, {1, -0.2f, 0}};
    corners.resize(8);
    std::copy_n(corners.begin(), 4, corners.begin() + 4);
    mesh.SetPositions(corners);
    mesh.SetUvs(1, std::vector<runtime::Vec2>{{}, {}, {}, {}, {1, 0}, {1, 0}, {1, 0}, {1, 0}});
    mesh.SetTriangles({0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7});
    EXPECT_EQ(runtime::All<runtime::Renderer>().size(), 1u);  // The model itself is hidden.

    for (DPItem* item : {first, second}) {
        item->SetScale(10);
        item->SetPosition({item == first ? 50.0f : 150.0f, 50, 0});
    }
    Frames(2);
    // At scale 10 a bar is 20 x 4, so the first covers x 40 to 60 and y 48 to 52. (150, 58) lies
    // above the second bar until the turn by 90 degrees stands it upright.
    EXPECT_EQ(Seen(58, 50), kRed);
    EXPECT_EQ(Seen(150, 58), runtime::kBlack);
    Items().SetRotation(runtime::FromEuler({0, 0, 90}));
    first->Release();
    Frames(2);
    EXPECT_EQ(Seen(50, 50), runtime::kBlack);
    EXPECT_EQ(Seen(150, 58), kRed);
}

TEST_F(DroppedItemsTest, AGroupThatGetsASlotBackReceivesTheNextItem) {
    std::vector<runtime::Ref<DPItem>> items;
    for (int32_t id = 0; id <= 100; ++id) {
        items.emplace_back(Items().CreateItem(id));
    }
    ASSERT_EQ(Drawing("MergePool1").size(), 1u);
    // The second release must change nothing: a slot freed twice would also go to item 501, which
    // is expected at index 1 of the last group.
    items[40]->Release();
    items[40]->Release();
    EXPECT_EQ(items[40]->ID(), -1);
    EXPECT_EQ(items[40], Items().CreateItem(500));
    EXPECT_EQ(Items().CreateItem(501)->Index(), 1);
    EXPECT_EQ(items[40]->Scale(), 1);

    StopServices();
    EXPECT_FALSE(items[0]);
    EXPECT_EQ(DropItemHandler::background(), nullptr);
}

}  // namespace
}  // namespace LightQz
