/*
 * Exercises bundles from opening to unloading: from bytes, files, streams and web requests, at
 * once or in the background. BundleWriter makes the input, mostly through Mixed(), whose order of
 * assets several tests rely on. Trees are JSON descriptions that become sleeping template nodes,
 * and Sheet is the component that shows which fields arrived and when it woke. Failures are
 * expected to give null and a log entry, while scenes throw. The background tests need the workers
 * finished first and a frame after that, because results are handed over in a frame.
 */
#include "runtime/bundle/Bundle.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include "runtime/core/ThreadPool.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/net/WebRequest.h"
#include "runtime/platform/Files.h"
#include "runtime/scene/Routine.h"
#include "runtime/text/Font.h"
#include "tests/support/BundleWriter.h"
#include "tests/support/SceneFixture.h"

namespace {

using namespace runtime;
using testing::ElementsAre;

// A plain value type, read from JSON as an element of Sheet's list.
struct Cell {
    std::string name;
    Rect rect;
    std::vector<Ref<Node>> targets;

    static void Describe(TypeInfo<Cell>& type) {
        type.Name("Test.Cell").Field("name", &Cell::name).Field("rect", &Cell::rect).Field("targets", &Cell::targets);
    }
};

// Has a field of each shape the tree tests fill: a list of structs, an enum, references, and a
// property that goes through a setter.
class Sheet : public Behaviour {
public:
    std::vector<Cell> cells;
    FontStyle style = FontStyle::Normal;
    Ref<Material> material;
    Ref<Sheet> other;
    Ref<Component> part;
    // Stays at -1 until Wake() runs, so it tells both whether the sheet woke and whether its cells
    // were filled by then.
    int32_t cellsAtWake = -1;

    const Ref<Texture>& Skin() const { return skin_; }
    void SetSkin(Ref<Texture> skin) { skin_ = skin; }

    static void Describe(TypeInfo<Sheet>& type) {
        type.Name("Test.Sheet")
            .Base<Behaviour>()
            .Field("cells", &Sheet::cells)
            .Field("style", &Sheet::style)
            .Field("material", &Sheet::material)
            .Field("other", &Sheet::other)
            .Field("part", &Sheet::part)
            .Property("skin", &Sheet::Skin, &Sheet::SetSkin);
    }

private:
    void Wake() override { cellsAtWake = static_cast<int32_t>(cells.size()); }

    Ref<Texture> skin_;
};
// Nothing reads this object. Constructing it makes the type known under its name, which the trees
// use.
const Described<Sheet> describedSheet;

// `fields` is the inside of a JSON object without its braces, such as "style": "Bold".
std::string SheetTree(const std::string& fields) {
    return R"({"components": [{"type": "Test.Sheet", "fields": {)" + fields + "}}]}";
}

class BundleTest : public SceneFixture {
protected:
    // Also runs for tests that never wrote the file, so a missing file has to be acceptable here.
    ~BundleTest() override { Files::Delete(path); }

    static std::vector<uint8_t> Png() { return EncodePng(Image(3, 2)); }
    static Bundle* OpenTree(std::string_view name, std::string_view json, AssetKind kind = AssetKind::Tree) {
        return Bundle::FromBytes(BundleWriter().Add(name, kind, json).Bytes());
    }
    // Keep the order: the shader must stay at index 1 for the unload test, and the name test lists
    // the assets as stored. The bytes need an explicit length because of the zero in their middle.
    static std::vector<uint8_t> Mixed() {
        return BundleWriter()
            .Add("ui/Skin.png", AssetKind::Image, Png())
            .Add("shaders/glass.shader", AssetKind::Shader, "Test/Glass")
            .Add("font", AssetKind::Font, "")
            .Add("data.bytes", AssetKind::Bytes, std::string_view("a\0b", 3))
            .Add("stage", AssetKind::Scene, "{}")
            .Add("box.template", AssetKind::Tree, R"({"materials": {"plain": {}}})")
            .Bytes();
    }
    // Waiting for the pool alone is not enough, as requests become done in the frame that follows.
    static void FinishWorkers() {
        ThreadPool::Finish();
        Frames();
    }

    // The process id keeps test processes that run side by side from sharing the file.
    const std::string path = testing::TempDir() + "bundle-" + std::to_string(getpid());
};

TEST_F(BundleTest, LoadsEachKindOfAssetOnceByFullOrShortName) {
    Files::Write(path, Mixed());
    Bundle* bundle = Bundle::FromFile(path);
    // The scene "stage" is not among the names; scenes are opened through Scene instead.
    EXPECT_THAT(bundle->Names(),
                ElementsAre("ui/Skin.png", "shaders/glass.shader", "font", "data.bytes", "box.template"));

    // Case does not matter, and further down the folder and the extension are left out as well:
    // "skin", "data", "box".
    auto* skin = bundle->Load<Texture2D>("UI/skin.png");
    EXPECT_EQ(skin->Width(), 3);
    EXPECT_EQ(skin->Name(), "Skin");
    const std::vector<Object*> all = bundle->LoadAll();
    // Compares pointers: loading one by one must give the objects LoadAll() already made.
    EXPECT_THAT(all, ElementsAre(skin, Shader::Find("Test/Glass"), bundle->Load<Font>("font"), bundle->Load("data"),
                                 bundle->Load<Node>("box")));
    EXPECT_THAT(bundle->Load<BytesAsset>("data")->bytes, ElementsAre('a', 0, 'b'));
    EXPECT_EQ(bundle->Load("missing"), nullptr);
    // The asset exists but is no font, so the typed load gives null.
    EXPECT_EQ(bundle->Load<Font>("skin"), nullptr);

    EXPECT_FALSE(skin->Repeat());
    // The same pixels as before; the kind of the asset alone decides about repeating.
    Bundle* tiles = Bundle::FromBytes(BundleWriter().Add("water", AssetKind::TilingImage, Png()).Bytes());
    EXPECT_TRUE(tiles->Load<Texture2D>("water")->Repeat());

    const int32_t firstId = skin->Id();
    Destroy(skin);
    // The bundle must notice that its object is gone and make a new one. The id is read before the
    // destruction for this comparison.
    EXPECT_NE(bundle->Load("skin")->Id(), firstId);
}

TEST_F(BundleTest, UnloadKeepsOrDestroysTheObjectsButNeverShaders) {
    for (const bool withObjects : {false, true}) {
        const Ref<Bundle> bundle = Bundle::FromBytes(Mixed());
        const std::vector<Object*> loaded = bundle->LoadAll();
        const std::vector<Ref<Object>> assets(loaded.begin(), loaded.end());
        // The newest one is taken because the material of the first pass survives that pass.
        const Ref<Material> material = Loaded<Material>().back();
        ASSERT_EQ(material->Name(), "plain");

        bundle->Unload(withObjects);
        Frames();
        // The bundle is already unloaded, so this second call must not destroy what the first one
        // left alive.
        bundle->Unload(true);
        for (std::size_t i = 0; i < assets.size(); ++i) {
            // Index 1 is the shader of Mixed(), which stays in both passes.
            EXPECT_EQ(assets[i] != nullptr, !withObjects || i == 1) << i;
        }
        EXPECT_EQ(material != nullptr, !withObjects);
        EXPECT_TRUE(bundle->LoadAll().empty());
        EXPECT_EQ(bundle->Load("skin"), nullptr);
    }
}

TEST_F(BundleTest, AnOpenBundleAndItsTemplatesSurviveUnloadingOfAssetsAndScenes) {
    Bundle* bundle = Bundle::FromBytes(Mixed());
    const Ref<Object> box = bundle->Load("box");
    // No scene holds the template, so it would count as unused if the open bundle did not protect
    // it.
    UnloadUnusedAssets();
    Scene::Load("stage");
    Frames();
    EXPECT_TRUE(box);
    EXPECT_EQ(bundle->Load("box"), box.Get());
}

TEST_F(BundleTest, RefusesDamagedFiles) {
    const std::vector<uint8_t> whole = Mixed();
    // Goes through each proper prefix, the empty one included.
    for (std::size_t size = 0; size < whole.size(); ++size) {
        ASSERT_EQ(Bundle::FromBytes({whole.begin(), whole.begin() + size}), nullptr) << size;
    }
    const auto changed = [&whole](std::size_t index, uint8_t value) {
        std::vector<uint8_t> bytes = whole;
        // An index equal to the size makes the file one byte longer, which is how the case with
        // surplus data is built.
        bytes.resize(std::max(bytes.size(), index + 1));
        bytes[index] = value;
        return bytes;
    };
    const std::pair<std::vector<uint8_t>, const char*> cases[] = {
        {changed(0, 'X'), "not a bundle"},
        {changed(4, 2), "unknown version 2"},
        {changed(8, 0xFF), "cut short"},
        {changed(whole.size(), 0), "after its last asset"},
        {BundleWriter().Add("a", AssetKind{200}, "").Bytes(), "unknown kind"},
        {BundleWriter().Add("a", AssetKind::Bytes, "").Add("A", AssetKind::Bytes, "").Bytes(), "used twice"},
    };
    for (const auto& [bytes, error] : cases) {
        log.Clear();
        EXPECT_EQ(Bundle::FromBytes(bytes), nullptr);
        EXPECT_TRUE(log.Contains(error)) << error;
    }
    // This test never writes the file, so opening fails, and the message has to name the path.
    EXPECT_EQ(Bundle::FromFile(path), nullptr);
    EXPECT_TRUE(log.Contains(path));
}

TEST_F(BundleTest, ADamagedAssetIsReportedOnceAndLeavesTheOthers) {
    Bundle* bundle = Bundle::FromBytes(BundleWriter()
                                           .Add("image", AssetKind::Image, "no image")
                                           .Add("font", AssetKind::Font, "../font.ttf")
                                           .Add("data", AssetKind::Bytes, "x")
                                           .Bytes());
    EXPECT_THAT(bundle->LoadAll(), ElementsAre(bundle->Load("data")));
    EXPECT_EQ(bundle->Load("image"), nullptr);
    // One line for the image and one for the font. The second attempt at the image adds none.
    EXPECT_EQ(log.Lines().size(), 2u);
}

TEST_F(BundleTest, BuildsATemplateThatSleepsUntilItIsCloned) {
    // Supplies "skin" for the tree below, since references are looked up in other open bundles
    // too.
    Bundle::FromBytes(Mixed());
    Bundle* bundle = OpenTree("view", R"({
        "layer": 5, "tag": "Top", "position": [1, 2],
        "materials": {"paint": {"shader": "Test/Paint", "queue": 3100, "keywords": ["SOFT"], "floats": {"_Cut": 0.5},
                                "vectors": {"_MainTex_ST": [2, 3, 0, 0]}, "textures": {"_MainTex": {"asset": "skin"}}}},
        "components": [{"type": "Test.Sheet", "fields": {
            "cells": [{"name": "a", "rect": [1, 2, 3, 4], "targets": ["", "inner/leaf"]},
                      {"rect": {"width": 7}, "targets": {}}],
            "style": "Bold", "material": {"material": "paint"}, "other": "inner/leaf", "skin": {"asset": "skin"},
            "part": {"path": "inner", "type": "NativeEngine.MeshFilter"}}}],
        "children": [{"name": "inner", "rotation": [0, 90, 0], "scale": [2, 2, 2],
            "components": [{"type": "NativeEngine.MeshFilter", "fields": {"sharedMesh": {"primitive": 3}}}],
            "children": [{"name": "leaf", "active": false, "layer": 0, "components": [{"type": "Test.Sheet"}]}]}]})");
    Node* original = bundle->Load<Node>("view");
    // The message is evaluated on failure alone. On success the log is empty and at(0) would
    // throw.
    ASSERT_NE(original, nullptr) << log.Lines().at(0).text;
    Frames();
    // The template has its components but has not woken, and searches of the scene do not find it.
    EXPECT_EQ(original->Get<Sheet>()->cellsAtWake, -1);
    EXPECT_EQ(Node::Find("view"), nullptr);

    Node* view = Clone(original);
    Node* inner = view->Child("inner");
    Node* leaf = view->Child("inner/leaf");
    EXPECT_EQ(Node::FindByTag("Top"), view);
    EXPECT_EQ(view->Transform().LocalPosition(), (Vec3{1, 2, 0}));
    EXPECT_EQ(inner->Transform().LocalEuler(), (Vec3{0, 90, 0}));
    // The layer comes from the parent, where 5 was given. The leaf states its own 0 and keeps it.
    EXPECT_EQ(inner->Layer(), 5);
    EXPECT_EQ(leaf->Layer(), 0);
    EXPECT_FALSE(leaf->Active());

    const Sheet& sheet = *view->Get<Sheet>();
    ASSERT_EQ(sheet.cellsAtWake, 2);
    EXPECT_EQ(sheet.cells[0].rect, (Rect{1, 2, 3, 4}));
    // A rectangle can be four numbers or an object, in which members left out stay 0.
    EXPECT_EQ(sheet.cells[1].rect, (Rect{0, 0, 7, 0}));
    // The empty path means the node that has the component. Both targets lie in the clone, not in
    // the template.
    EXPECT_THAT(sheet.cells[0].targets, ElementsAre(view, leaf));
    EXPECT_EQ(sheet.style, FontStyle::Bold);
    // The tree names a node here, and the field's type picks the component on it. For `part` the
    // type is just Component, so the tree has to name the wanted one.
    EXPECT_EQ(sheet.other, leaf->Get<Sheet>());
    EXPECT_EQ(sheet.part, inner->Get<MeshFilter>());
    EXPECT_EQ(inner->Get<MeshFilter>()->SharedMesh(), Mesh::Primitive(Mesh::Kind::Cube));
    EXPECT_EQ(sheet.Skin()->Name(), "Skin");

    const Material& paint = *sheet.material;
    EXPECT_EQ(paint.Shader()->Name(), "Test/Paint");
    EXPECT_EQ(paint.Queue(), 3100);
    EXPECT_TRUE(paint.Keyword("SOFT"));
    EXPECT_TRUE(paint.Has(Shader::Id("_Cut")));
    // Material and sheet name the same asset and must share one texture object.
    EXPECT_EQ(paint.MainTexture(), sheet.Skin().Get());
    EXPECT_EQ(paint.TextureScale(Shader::Id("_MainTex")), (Vec2{2, 3}));
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(BundleTest, TreesReferToEachOtherAcrossBundles) {
    // The two trees refer to each other, so loading has to cope with a circle. The missing skin
    // leaves a null field and a log entry but does not fail the tree.
    Bundle* first = OpenTree("a", SheetTree(R"("other": {"asset": "b"}, "skin": {"asset": "absent"})"));
    OpenTree("b", SheetTree(R"("other": {"asset": "a"})"));
    const Sheet* a = first->Load<Node>("a")->Get<Sheet>();
    EXPECT_EQ(a->other->Name(), "b");
    EXPECT_EQ(a->other->other, a);
    EXPECT_FALSE(a->Skin());
    EXPECT_TRUE(log.Contains("a:Sheet.skin: no open bundle has the asset absent"));

    BundleWriter chain;
    // Tree 0 needs 1, which needs 2, and so on. Following such a chain must end at a limit, with a
    // log entry, while the first tree still loads.
    for (int i = 0; i < 5000; ++i) {
        chain.Add(std::to_string(i), AssetKind::Tree,
                  SheetTree(R"("other": {"asset": ")" + std::to_string(i + 1) + "\"}"));
    }
    EXPECT_NE(Bundle::FromBytes(chain.Bytes())->Load("0"), nullptr);
    EXPECT_TRUE(log.Contains("too long"));
}

TEST_F(BundleTest, AFaultFailsTheWholeTreeAndSaysWhere) {
    // The asset is called "t", so the reported places begin with it: "t/x.position" is a member of
    // child x, "t:Sheet.cells[0]" an element in a component. Primitive 3 exists but is a mesh,
    // which does not fit a texture field; primitive 6 does not exist.
    const std::pair<std::string, const char*> cases[] = {
        {"{", "Broken JSON"},
        {std::string(500, '['), "too deep"},
        {R"({"children": [{"name": "x", "childs": []}]})", "unknown member childs"},
        {R"({"children": {"name": "x"}})", "t.children should not be object"},
        {R"({"children": [{"name": "x", "position": [1, 2, 3, 4]}]})", "t/x.position should be of type"},
        {R"({"layer": 32})", "no layer 32"},
        {R"({"components": [{"type": "Test.Nothing"}]})", "no type \"Test.Nothing\""},
        {R"({"components": [{"type": "NativeEngine.Material"}]})", "NativeEngine.Material"},
        {SheetTree(R"("cells": [{"nam": "a"}])"), "t:Sheet.cells[0] has no writable field nam"},
        {SheetTree(R"("style": "Wavy")"), "t:Sheet.style should be a value of "},
        {SheetTree(R"("other": "x/y")"), "has no node x/y"},
        {SheetTree(R"("skin": "")"), "has no NativeEngine.Texture"},
        {SheetTree(R"("skin": {"primitive": 3})"), "should refer to an object of type NativeEngine.Texture"},
        {SheetTree(R"("skin": {"primitive": 6})"), "no primitive 6"},
        {SheetTree(R"("material": {"material": "m"})"), "no material m"},
    };
    for (const auto& [json, error] : cases) {
        log.Clear();
        EXPECT_EQ(OpenTree("t", json)->Load("t"), nullptr) << json;
        EXPECT_TRUE(log.Contains(error)) << error << " / " << log.Lines().at(0).text;
        // Nodes built before the fault was found must be gone as well.
        EXPECT_TRUE(Loaded<Node>().empty()) << json;
    }
}

TEST_F(BundleTest, ScenesCanBeLoadedWhileTheirBundleIsOpen) {
    Bundle* older = OpenTree("scenes/login.scene", SheetTree(R"("cells": [{}])"), AssetKind::Scene);
    // Shares the short name "login" with the older scene. The newer bundle is asked first, and its
    // faulty layer makes the load throw instead of falling back to the older.
    Bundle* newer = OpenTree("login", R"({"children": [{"layer": -1}]})", AssetKind::Scene);
    EXPECT_THROW(Scene::LoadAdditive("login"), Error);
    EXPECT_TRUE(Loaded<Node>().empty());

    newer->Unload(true);
    // With the newer bundle gone the older scene is found. Its sheet wakes right away, with its
    // one cell filled, unlike a template.
    EXPECT_EQ(Scene::LoadAdditive("login")->Roots().at(0)->Get<Sheet>()->cellsAtWake, 1);
    older->Unload(false);
    EXPECT_THROW(Scene::LoadAdditive("login"), ArgumentError);
}

TEST_F(BundleTest, AStreamIsReadOnDemandAndKeptUntilUnload) {
    // Serves the bytes from memory until `broken` is set. ReadAt() relies on the caller to stay
    // within Size().
    struct Stream : BundleStream {
        int64_t Size() override { return std::ssize(bytes); }
        void ReadAt(int64_t offset, std::span<uint8_t> target) override {
            if (broken) {
                throw IoError("The disk is gone");
            }
            std::copy_n(bytes.begin() + offset, target.size(), target.begin());
        }
        std::vector<uint8_t> bytes = Mixed();
        bool broken = false;
    };
    const auto stream = std::make_shared<Stream>();
    Bundle* bundle = Bundle::FromStream(stream);
    EXPECT_NE(bundle->Load("data"), nullptr);
    stream->broken = true;
    // Opening did not read the image, so the failure appears at this load.
    EXPECT_EQ(bundle->Load("skin"), nullptr);
    EXPECT_TRUE(log.Contains("The disk is gone"));
    bundle->Unload(false);
    // The count falls back to this variable's own reference, which shows that unloading let go of
    // the stream.
    EXPECT_EQ(stream.use_count(), 1);
}

TEST_F(BundleTest, RequestsFinishInAFrameAfterTheirThreads) {
    Files::Write(path, Mixed());
    const auto opening = Bundle::FromFileAsync(path);
    const auto missing = Bundle::FromFileAsync(path + ".missing");
    Bundle::FromFileAsync(path);  // This request is dropped, so it must not leave an open bundle.
    ThreadPool::Finish();
    // The thread has finished, but the result is handed over in the next frame.
    EXPECT_FALSE(opening->Done());
    Frames();
    EXPECT_TRUE(missing->Done());
    EXPECT_EQ(missing->GetBundle(), nullptr);
    Bundle* bundle = opening->GetBundle();
    ASSERT_THAT(Loaded<Bundle>(), ElementsAre(bundle));

    // Both requests run at the same time and both want the skin, yet they must end up with the
    // same object.
    const auto one = bundle->LoadAsync("skin");
    const auto all = bundle->LoadAllAsync();
    FinishWorkers();
    EXPECT_THAT(one->Assets(), ElementsAre(bundle->Load("skin")));
    EXPECT_EQ(all->Assets(), bundle->LoadAll());
    EXPECT_EQ(bundle->Load<Texture2D>("skin")->Height(), 2);

    // Destroying the skin gives the next request something to load, so it is still under way when
    // the bundle is unloaded. It then finishes with no assets.
    Destroy(bundle->Load("skin"));
    const auto late = bundle->LoadAllAsync();
    bundle->Unload(true);
    FinishWorkers();
    EXPECT_TRUE(late->Done());
    EXPECT_TRUE(late->Assets().empty());
}

TEST_F(BundleTest, TheBodyOfARequestOpensAsABundle) {
    Files::Write(path, Mixed());
    const auto request = WebRequest::Get(path);
    EXPECT_EQ(request->AsBundle(), nullptr);
    request->Send();
    // Frames have to run in this loop, as the request makes its progress visible through them.
    while (!request->Done()) {
        Frames();
    }
    EXPECT_EQ(request->AsBundle()->Names().size(), 5u);
}

}  // namespace
