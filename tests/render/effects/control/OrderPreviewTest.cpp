/*
 * Drives OrderShow, OrderLoad and OrderCompare in steps of a quarter of a second and checks what
 * is on show after each stretch of time. The fixture points the runtime at a content folder of its
 * own, which the tests fill with small bundles and damaged files. A press of the space bar makes
 * the tools log a name, which tells how far they have come in their list.
 */
#include "render/effects/control/EffectCommon.h"
#include "render/effects/control/OrderLoad.h"
#include "runtime/input/Input.h"
#include "runtime/platform/Files.h"
#include "tests/support/EffectFixture.h"

namespace LightQz {
namespace {

using namespace runtime;

class OrderPreviewTest : public EffectFixture {
protected:
    // The members below are initialised before this body runs, so previousContent still reads the
    // old folder, which the destructor puts back.
    OrderPreviewTest() { Files::SetFolders("", content); }
    ~OrderPreviewTest() override {
        Files::SetFolders("", previousContent);
        Files::DeleteFolder(content);
    }

    /// The frames are slightly longer than 0.25 s, so that rounding cannot put off a call that is due.
    static void Quarters(int count) { Frames(count, 0.2501); }
    void WriteTemplate(const std::string& path) const {
        Files::Write(content + "/" + path + ".template", BundleWriter().Add(path, AssetKind::Tree, "{}").Bytes());
    }
    // The log is cleared first, so other messages have to be looked up before this call. The
    // frames of zero length let the press and the release take effect without moving the tools on
    // in time.
    std::string LoggedOnSpace() {
        log.Clear();
        Input::ReportKey(' ', true);
        Frames(1, 0);
        Input::ReportKey(' ', false);
        Frames(1, 0);
        return log.Lines().empty() ? "" : log.Lines().back().text;
    }

    const std::string content = Files::PersistentFolder() + "/content";
    const std::string previousContent = Files::StreamingFolder();
};

TEST_F(OrderPreviewTest, ShowActivatesTheChildrenInTurnAndStartsOver) {
    Node& root = Instantiate(R"({"children": [{"name": "a"}, {"name": "b"}],
        "components": [{"type": "Talo.EffectMake.OrderShow", "fields": {"m_ShowTime": 0.5}}]})");
    std::string steps;
    for (int i = 0; i < 12; ++i) {
        Quarters(1);
        steps += root.Child("a")->Active() ? "a" : "";
        steps += root.Child("b")->Active() ? "b" : "";
        steps += log.Contains("轮流显示完成!!!") ? "!" : "";
        steps += "(" + LoggedOnSpace() + ")";
    }
    // The first child appears in the fifth step, after a full second, and stays for 0.5 s, which
    // is two steps. The key logs the child that comes next: b while a is on show, and nothing
    // while b is.
    EXPECT_EQ(steps, "(a)(a)(a)(a)a(b)a(b)b()b()!(a)(a)a(b)a(b)");
}

TEST_F(OrderPreviewTest, LoadShowsEachTemplateFileAndPassesOverADamagedOne) {
    WriteTemplate("fx/a");
    Files::WriteText(content + "/fx/b.template", "damaged");
    WriteTemplate("fx/deep/c");
    // The name contains .template but does not end with it, so the file must be missing from the
    // list below.
    Files::WriteText(content + "/fx/a.template.meta", "");
    EXPECT_EQ(
        EffectCommon::GetFileList("fx", ".template", true),
        (std::vector<std::string>{"content/fx/a.template", "content/fx/b.template", "content/fx/deep/c.template"}));
    EXPECT_THROW(EffectCommon::GetFileList("../", ".template", false), IoError);

    Node& tool =
        Instantiate(R"({"components": [{"type": "Talo.EffectMake.OrderLoad", "fields": {"m_ObjPath": "fx"}}]})");
    // The templates follow each other a second apart, so 5 and then 4 quarters put the checks well
    // between two loads. The damaged b still takes up its turn, with nothing on show and nothing
    // logged.
    Quarters(5);
    EXPECT_EQ(LoggedOnSpace(), "a");
    Quarters(4);
    EXPECT_EQ(Node::Find("a"), nullptr);
    EXPECT_EQ(LoggedOnSpace(), "");
    Quarters(4);
    EXPECT_NE(Node::Find("c"), nullptr);
    Destroy(&tool);
    EXPECT_EQ(Node::Find("c"), nullptr);
}

TEST_F(OrderPreviewTest, CompareShowsPairsSideBySideForAsLongAsTheFirstListLasts) {
    for (const char* path : {"Resources/skill/new1", "Resources/skill/new2", "Resources/skill1/old1"}) {
        WriteTemplate(path);
    }
    Node::Create()->Add<OrderCompare>();
    Quarters(5);
    ASSERT_TRUE(Node::Find("new1") && Node::Find("old1"));
    EXPECT_EQ(Node::Find("new1")->Transform().Position(), (Vec3{2, 0, 0}));
    EXPECT_EQ(Node::Find("old1")->Transform().Position(), (Vec3{-2, 0, 0}));
    Quarters(4);
    EXPECT_FALSE(Node::Find("new1") || Node::Find("old1"));
    // The second list held one template and has run out, so new2 is shown without a partner.
    EXPECT_EQ(LoggedOnSpace(), "new2");
    Quarters(4);
    EXPECT_TRUE(log.Contains("轮流显示完成!!!"));
    EXPECT_EQ(Node::Find("new2"), nullptr);
}

}  // namespace
}  // namespace LightQz
