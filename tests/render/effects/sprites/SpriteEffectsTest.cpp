/*
 * Checks the sprite effects, which show part of a texture either through the offset and scale of a
 * material or by rewriting the uvs, colours and points of a mesh. Effects are described as JSON,
 * built into a template and cloned, then frames of chosen length drive them. SpriteLink_o passes
 * its transform, tint and visibility on to a sprite on another node, and SpriteMeshRender_o holds
 * tables of points that several sprites can share by index. One test draws real pixels, the others
 * read materials and meshes.
 */
#include <algorithm>

#include "render/effects/sprites/SpriteLink_o.h"
#include "render/effects/sprites/SpriteMeshRender_o.h"
#include "render/effects/sprites/SpriteMesh_n.h"
#include "render/effects/sprites/SpriteMesh_s.h"
#include "render/effects/sprites/SpriteSkin.h"
#include "runtime/bundle/NodeTree.h"
#include "runtime/core/Numbers.h"
#include "runtime/gl/GlDevice.h"
#include "runtime/graphics/Camera.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/graphics/Renderer.h"
#include "tests/support/Allocations.h"
#include "tests/support/SceneFixture.h"

namespace {

using namespace LightQz;
using namespace runtime;

/// The effects are clones of node trees, as in the client, so every test also sets fields by name and copies them.
class SpriteEffectsTest : public SceneFixture {
protected:
    // The device is installed by a single test, but removing it here keeps it from reaching the
    // next one even if an assertion ends that test early.
    ~SpriteEffectsTest() override { GraphicsDevice::Install(nullptr); }

    static std::string Effect(const std::string& type, const std::string& fields) {
        return R"({"type": "Talo.EffectMake.)" + type + R"(", "fields": {)" + fields + "}}";
    }
    /// The members of a node that draws a quad with the sheet and has these further components.
    static std::string Quad(const std::string& components) {
        // A comma precedes the further components, so at least one has to be given for the text to
        // stay valid.
        return R"("components": [{"type": "NativeEngine.MeshFilter", "fields": {"sharedMesh": {"primitive": 5}}},
                  {"type": "NativeEngine.MeshRenderer", "fields": {"sharedMaterial": {"material": "sheet"}}}, )" +
               components + "]";
    }
    /// A root whose child "link" drives the child "quad".
    static std::string Linked(const std::string& sprite, const std::string& linkFields,
                              const std::string& tables = "") {
        // The link refers to its sprite through m_SpriteAni or m_SpriteArea, whichever fits the
        // type named in the sprite text. Further link fields have to begin with a comma, because
        // they are appended to a list, while the tables stand alone in the component of the root.
        return R"("components": [)" + Effect("SpriteMeshRender_o", tables) +
               R"(], "children": [{"name": "link", "components": [)" +
               Effect("SpriteLink_o", R"("m_LinkObj": "quad", "m_Sprite)" +
                                          std::string(sprite.find("SpriteAni") != sprite.npos ? "Ani" : "Area") +
                                          R"(": "quad")" + linkFields) +
               R"(]}, {"name": "quad", )" + Quad(sprite) + "}]";
    }
    // Every asset name leads to the sheet of the fixture, so a test can change its pixels and see
    // them in the effect.
    Node& Spawn(const std::string& members) {
        Node* original = Node::CreateTemplate();
        std::vector<Ref<Object>> materials;
        BuildNodeTree(R"({"name": "effect", "materials": {"sheet": {"shader": "lightqz/particle/particle_alpha_color",
                          "textures": {"_MainTex": {"asset": "sheet"}}}}, )" +
                          members + "}",
                      *original, [this](const std::string&) { return sheet.Get(); }, materials);
        return *Clone(original);
    }
    static Vec4 ShownBy(const Node& node, const char* texture = "_MainTex") {
        const Material& material = *node.Get<MeshRenderer>()->SharedMaterial();
        const Vec2 offset = material.TextureOffset(Shader::Id(texture)),
                   scale = material.TextureScale(Shader::Id(texture));
        // The offset comes first and the scale second, so a quarter of the sheet at its lower
        // right reads 0.5, 0, 0.5, 0.5.
        return {offset.x, offset.y, scale.x, scale.y};
    }
    static const Mesh& MeshOf(const Node& node) { return *node.Get<MeshFilter>()->SharedMesh(); }
    /// The lower left and the upper right texture coordinate of a mesh.
    static Vec4 UvCorners(const Node& node) {
        // The sum of both coordinates is smallest at the lower left and largest at the upper
        // right, whatever the order of the vertices.
        const auto [low, high] = std::ranges::minmax(MeshOf(node).Uvs(), {}, [](Vec4 uv) { return uv.x + uv.y; });
        return {low.x, low.y, high.x, high.y};
    }

    static constexpr Color kRed{1, 0, 0, 1}, kGreen{0, 1, 0, 1}, kBlue{0, 0, 1, 1};
    // Two rows and two columns on a sheet of 2 by 2 pixels make every image of the animation one
    // pixel.
    const std::string grid = R"("m_TexWidth": 2, "m_TexHeight": 2, "m_iRowNum": 2, "m_iColNum": 2)";
    // The same four images as the grid, listed from the upper row to the lower one. The last is
    // written with field names and leaves out the vertical start, which then is 0.
    const std::string frames = R"("v_TexWidth": 2, "v_TexHeight": 2, "m_SpriteRect": [[0, 1, 1, 1], [1, 1, 1, 1],
        [0, 0, 1, 1], {"v_StartPixel_X": 1, "v_PixelNum_X": 1, "v_PixelNum_Y": 1}])";
    // Just the first entry of v_MeshDataList is sound. The second asks for uv point 2 where there
    // are two points, 0 and 1, and the third asks for vertex -1.
    const std::string tables =
        R"("v_VertexPoint": [[-1, -1, 0], {"x": 1, "y": 1}], "v_UvPoint": [[0, 0], {"u": 1, "v": 1}],
        "v_ColorPoint": [{"r": 1, "a": 1}], "v_MeshDataList": [{"v_vVertex": [1, 0], "v_vUv": [0, 1], "v_vColor": [0, 0]},
        {"v_vVertex": [0, 1], "v_vUv": [0, 2]}, {"v_vVertex": [-1]}])";
    const Ref<Texture2D> sheet = Make<Texture2D>(2, 2);
};

TEST_F(SpriteEffectsTest, EveryVariantDrawsTheSameAnimation) {
    GraphicsDevice::Install(MakeGlDevice({32, 8, "", false}));
    sheet->SetSmooth(false);
    const Color colors[] = {kRed, kGreen, kBlue, kWhite};
    for (int i = 0; i < 4; ++i) {
        // Rows count from below, so 1 - i / 2 puts red and green in the upper row and blue and
        // white in the lower, in the order in which the animations show them.
        sheet->SetPixel(i % 2, 1 - i / 2, colors[i]);
    }
    Camera& camera = *Node::Create("camera")->Add<Camera>();
    // The view is 1 unit high and, at 32 by 8 pixels, 4 units wide. Centred on 1.5 it spans -0.5
    // to 3.5, so the quads at 0, 1, 2 and 3 fill 8 pixels each.
    camera.Transform().SetPosition({1.5f, 0, -5});
    camera.orthographic = true;
    camera.orthographicSize = 0.5f;
    camera.clearFlags = ClearFlags::Color;

    std::string uvs;
    // SpriteAni_o takes its corners from m_vUv, so those of the quad are copied into the JSON to
    // match its vertices.
    for (const Vec4 uv : Mesh::Primitive(Mesh::Kind::Quad)->Uvs()) {
        uvs += (uvs.empty() ? "[" : ", [") + ToText(uv.x) + ", " + ToText(uv.y) + "]";
    }
    Frames(1, 0);
    float x = 0;
    for (const std::string& members :
         {Quad(Effect("SpriteAni_n", grid)), Quad(Effect("SpriteAni_s", grid + R"(, "m_MeshFilter": "")")),
          Quad(Effect("SpriteSkinAni_o", frames)),
          Linked(Effect("SpriteAni_o", frames + R"(, "m_vUv": [)" + uvs + "]"), "")}) {
        Spawn(members).Transform().SetPosition({x++, 0, 0});
    }
    Frames(2);
    // Six images are checked for a cycle of four, so the return to the first one is covered too.
    for (int frame = 0; frame < 6; ++frame) {
        const Image seen = GraphicsDevice::Current().Read(nullptr, 0, 0, 32, 8);
        for (int pixel = 0; pixel < 32; ++pixel) {
            // Taking pixel % 8 as the height walks along the diagonal of each quad, so all 32
            // columns and all 8 rows are touched with few reads.
            const uint8_t* at = seen.At(pixel, pixel % 8);
            ASSERT_EQ((Color{at[0] / 255.0f, at[1] / 255.0f, at[2] / 255.0f, 1}), colors[frame % 4])
                << "frame " << frame << ", variant " << pixel / 8;
        }
        Frames(13);
    }
    EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;

    const auto effects = All<BaseEffect>();
    const auto links = All<SpriteLink_o>();
    // The calls below are made by hand, so the count covers the effects and the link but not the
    // rest of a frame.
    Frames(1, 0.3);
    const Allocations allocations;
    for (BaseEffect* effect : effects) {
        effect->Update();
    }
    links.front()->Update();
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(SpriteEffectsTest, AMaterialAreaAppliesItsTransformAndOnlyATintThatChanged) {
    const Node& node = Spawn(Quad(Effect("SpriteArea_n", R"("m_TexWidth": 100, "m_TexHeight": 200, "m_UvScale": [2, 4],
        "m_PixelRect": [25, 100, 50, 25], "m_UvOffset": [1, 2], "m_MainTexName": "_DetailTex", "m_ColorName": "_Glow")")));
    // The rectangle is 0.25, 0.5 with a size of 0.5, 0.125 of the texture. Scaling by 2 and 4 and
    // then adding 1 and 2 gives the offset 0.25 * 2 + 1 = 1.5 and 0.5 * 4 + 2 = 4, and the scale 1
    // and 0.5.
    EXPECT_EQ(ShownBy(node, "_DetailTex"), (Vec4{1.5f, 4, 1, 0.5f}));
    auto& area = *node.Get<SpriteArea_n>();
    Frames();
    // The tint has not been changed yet, so the material must not hold a value for it.
    EXPECT_EQ(area.m_Mat->Values().Find(Shader::Id("_Glow")), nullptr);
    area.m_Color = kRed;
    area.m_RectEnable = false;
    area.m_UvScale = {3, 3};
    area.m_UvOffset = {5, 5};
    Frames();
    EXPECT_EQ(area.m_Mat->GetColor(Shader::Id("_Glow")), kRed);
    // With the rectangle switched off, the offset and the scale go to the material as they are.
    EXPECT_EQ(ShownBy(node, "_DetailTex"), (Vec4{5, 5, 3, 3}));
    // No texture size is given here, and the expected values follow from 512 by 512: 128 / 512 =
    // 0.25 and 64 / 512 = 0.125.
    EXPECT_EQ(ShownBy(Spawn(Quad(Effect("SpriteSkinArea_o", R"("v_TexName": "_DetailTex", "v_StartPixel": [128, 256],
                                                               "v_PixelNum": [64, 128])"))),
                      "_DetailTex"),
              (Vec4{0.25f, 0.5f, 0.125f, 0.25f}));
}

TEST_F(SpriteEffectsTest, AGridAnimationFollowsItsSpeedAndEndsOnItsLastFrame) {
    const Node& node = Spawn(Quad(Effect("SpriteAni_n", grid + R"(, "m_bLoop": false, "m_CycleTime": 2)")));
    auto& animation = *node.Get<SpriteAni_n>();
    EXPECT_EQ(animation.m_iRowLen, 2);
    EXPECT_EQ(animation.F_GetAniRect(), kWholeSpriteSheet);
    // The cycle of 2 s now takes 0.5 s, which leaves 0.125 s for each of the four images.
    animation.F_SetSpeedZoom(4);
    Frames(6, 0.1);
    EXPECT_EQ(ShownBy(node), (Vec4{0, 0, 0.5f, 0.5f}));
    Frames(20, 0.1);
    // The animation does not loop, so it rests on the fourth image long after its cycle is over.
    EXPECT_EQ(ShownBy(node), (Vec4{0.5f, 0, 0.5f, 0.5f}));
    animation.m_Color = kRed;
    animation.F_Start();
    Frames(3, 0.1);
    EXPECT_EQ(ShownBy(node), (Vec4{0, 0.5f, 0.5f, 0.5f}));
    // The tint of the material stays as it was although m_Color has changed.
    EXPECT_NE(animation.m_Mat->GetColor(Shader::Id("_TintColor")), kRed);
}

TEST_F(SpriteEffectsTest, AReusedEffectPlaysItsSpritesAgainUnlessTheyWereStopped) {
    const std::string gridOnce = grid + R"(, "m_bLoop": false)";
    const std::string listOnce = frames + R"(, "v_bLoop": false)";
    const std::string corners = R"(, "m_vUv": [[0, 0], [1, 0], [0, 1], [1, 1]])";
    for (const std::string& members :
         {Quad(Effect("SpriteAni_n", gridOnce)), Quad(Effect("SpriteAni_s", gridOnce + R"(, "m_MeshFilter": "")")),
          Quad(Effect("SpriteSkinAni_o", listOnce)), Linked(Effect("SpriteAni_o", listOnce + corners), "")}) {
        Node& effect = Spawn(members);
        // The linked variant draws on a child, the others on the root itself.
        const Node& quad = effect.Child("quad") != nullptr ? *effect.Child("quad") : effect;
        // Some variants change the material and others the mesh, so both are compared.
        const auto shown = [&quad] { return std::pair(ShownBy(quad), UvCorners(quad)); };
        const auto reuse = [&effect] {
            effect.SetActive(false);
            effect.SetActive(true);
            // The same two frames as before the first look, so that the image is compared at the
            // same age.
            Frames(2, 0.1);
        };
        Frames(2, 0.1);
        const auto first = shown();
        // The first round interrupts the animation halfway, the second comes after it has ended.
        for (const int played : {4, 20}) {
            Frames(played, 0.1);
            EXPECT_NE(shown(), first);
            reuse();
            EXPECT_EQ(shown(), first);
        }
        if (auto* stopped = quad.Get<SpriteAni_n>()) {
            // These frames leave the first image behind; otherwise a stopped sprite would look
            // like one that had started again.
            Frames(4, 0.1);
            stopped->F_Stop(true);
            reuse();
            EXPECT_NE(shown(), first);
        }
    }
}

TEST_F(SpriteEffectsTest, WithoutARendererTheConfiguredMaterialIsUsedOrItsAbsenceLogged) {
    for (const std::string type : {"SpriteAni_n", "SpriteArea_n", "SpriteSkinAni_o", "SpriteSkinArea_o"}) {
        Spawn(R"("components": [)" + Effect(type, R"("m_Mat": {"material": "sheet"})") + "]");
        Frames(2);
        EXPECT_TRUE(log.Lines().empty());
        // The effect sits on a child so that the message has to name the whole path, effect/fire.
        Spawn(R"("children": [{"name": "fire", "components": [)" + Effect(type, "") + "]}]");
        // Two frames are run to show that the message does not repeat.
        Frames(2);
        ASSERT_EQ(log.Lines().size(), 1U);
        EXPECT_EQ(log.Lines()[0].text,
                  type.ends_with("_n") ? "物体：effect/fire找不到材质" : "SpriteAni: the material not find!");
        log.Clear();
    }
}

TEST_F(SpriteEffectsTest, ASharedMeshAreaWritesACopyAndIsShownOnlyWhileItsTintIsVisible) {
    const Node& node = Spawn(Quad(Effect("SpriteArea_s", R"("m_MeshFilter": "", "m_PixelRect": [128, 0, 128, 256],
        "m_UvOffset": [0, 2, 1, 0], "m_Color": [1, 0, 0, 0.5])")));
    auto& area = *node.Get<SpriteArea_s>();
    const Renderer& renderer = *node.Get<Renderer>();
    // In a texture of 512 pixels the rectangle covers 0.25 to 0.5 across and 0 to 0.5 upwards. The
    // first two values of m_UvOffset are factors, of which 0 counts as 1, and the last two are
    // added: 0.25 + 1, 0 * 2, 0.5 + 1, 0.5 * 2.
    EXPECT_EQ(UvCorners(node), (Vec4{1.25f, 0, 1.5f, 1}));
    EXPECT_NE(&MeshOf(node), Mesh::Primitive(Mesh::Kind::Quad));
    Frames();
    // The tint with its alpha of 0.5 would be visible, but the renderer is still off after the
    // first frame.
    EXPECT_FALSE(renderer.Enabled());
    // The limit itself still counts as visible, so 0.02 and 0.019 lie on either side of it.
    for (const float alpha : {0.02f, 0.019f, 1.0f}) {
        area.m_Color = {0, 1, 0, alpha};
        Frames();
        EXPECT_EQ(renderer.Enabled(), alpha >= 0.02f);
        EXPECT_EQ(MeshOf(node).Colors(), std::vector(4, area.m_Color));  // The first tint is not part of the source.
    }
    area.m_RectEnable = false;
    area.SetV_UvOffset({2, 2, 1, 1});
    // The setter writes the mesh without waiting for a frame. The rectangle is off, so the source
    // range of 0 to 1 becomes 0 * 2 + 1 to 1 * 2 + 1.
    EXPECT_EQ(UvCorners(node), (Vec4{1, 1, 3, 3}));
}

TEST_F(SpriteEffectsTest, ALinkMovesSizesTintsAndSwitchesItsNode) {
    Node& root =
        Spawn(Linked(Effect("SpriteArea_o", R"("v_bDataIndex": 0, "v_MeshRender": "", "v_PixelNum": [256, 128])"),
                     R"(, "m_ParentList": [""], "v_Color": [1, 1, 1, 0.5], "v_UvOffset": [0, 2, 1, 0])", tables));
    Node &linkNode = *root.Child("link"), &quad = *root.Child("quad");
    auto& link = *linkNode.Get<SpriteLink_o>();
    root.Transform().SetLocalScale({2, 2, 2});
    linkNode.Transform().SetLocalScale({1, 0.5f, 1});
    linkNode.Transform().SetLocalPosition({3, 0, 0});
    Frames();
    // The link stands at 3 below a root scaled by 2, so its world position is 6.
    EXPECT_EQ(quad.Transform().Position(), (Vec3{6, 0, 0}));
    // The first table entry lists point 1 before point 0. The points are scaled by the world scale
    // of the link, 2 across and 2 * 0.5 = 1 upwards.
    EXPECT_EQ(MeshOf(quad).Positions(), (std::vector<Vec3>{{2, 1, 0}, {-2, -1, 0}}));
    EXPECT_EQ(MeshOf(quad).Colors(), std::vector(2, Color{1, 0, 0, 0.5f}));
    // The sprite covers 256 / 512 = 0.5 by 128 / 512 = 0.25. The link doubles the height and adds
    // 1 across, which F_GetUvRect below leaves out.
    EXPECT_EQ(UvCorners(quad), (Vec4{1, 0, 1.5f, 0.5f}));
    EXPECT_EQ(link.m_SpriteArea->F_GetUvRect(), (Vec4{0, 0, 0.5f, 0.25f}));
    // The mesh is ready after the first frame, but the renderer is switched on in the second.
    EXPECT_FALSE(link.m_LinkRender->Enabled());
    Frames();
    EXPECT_TRUE(link.m_LinkRender->Enabled());

    for (const float alpha : {0.019f, 0.02f}) {
        link.v_Color.a = alpha;
        Frames();
        EXPECT_EQ(quad.Active(), alpha >= 0.02f);
    }
    for (const bool active : {false, true}) {
        root.SetActive(active);
        EXPECT_EQ(link.V_Visible(), active);
        EXPECT_EQ(quad.Active(), active);
    }
    // The link outlives its node here and has to run on without a message.
    Destroy(&quad);
    Frames();
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(SpriteEffectsTest, ASpriteThatWakesAfterItsLinkHasRunStillWritesItsMesh) {
    Node& root =
        Spawn(R"("components": [)" + Effect("SpriteLink_o", R"("m_SpriteArea": "quad", "v_Color": [0, 1, 0, 1])") +
              R"(], "children": [{"name": "quad", "active": false, )" +
              Quad(Effect("SpriteArea_o", R"("m_vVertex": [[1, 2, 3]])")) + "}]");
    Frames();
    root.Child("quad")->SetActive(true);
    // Waking alone has to write the mesh, as no frame follows, and the tint passed by the link
    // earlier must not be lost.
    EXPECT_EQ(MeshOf(*root.Child("quad")).Positions(), (std::vector<Vec3>{{1, 2, 3}}));
    EXPECT_EQ(MeshOf(*root.Child("quad")).Colors(), std::vector{kGreen});
}

TEST_F(SpriteEffectsTest, DamagedDataLeavesTheMeshUnchangedOrAtLeastFinite) {
    const Mesh& original = *Mesh::Primitive(Mesh::Kind::Quad);
    // Index 0 is sound but has no table component to look in, 1 and 2 point at the damaged
    // entries, and 3 lies past the end of the list.
    for (const std::string fields :
         {R"("v_bDataIndex": 0)", R"("v_bDataIndex": 1, "v_MeshRender": "")",
          R"("v_bDataIndex": 2, "v_MeshRender": "")", R"("v_bDataIndex": 3, "v_MeshRender": "")"}) {
        const Node& quad = *Spawn(Linked(Effect("SpriteAni_o", frames + ", " + fields), "", tables)).Child("quad");
        Frames(2);
        EXPECT_EQ(MeshOf(quad).Positions(), original.Positions());
        EXPECT_EQ(MeshOf(quad).Uvs(), original.Uvs());
        EXPECT_EQ(quad.Get<SpriteAni_o>()->GetUvRect(), Vec4{});
    }
    EXPECT_TRUE(log.Contains("vUvPoint为空不能获得Uv大小:effect/quad"));
    // Zeros would end up as divisors, and the last product, 4 * 10^18, does not fit into 32 bits.
    for (const std::string fields : {R"("m_iRowNum": 0)", R"("m_TexWidth": 0)", R"("m_CycleTime": 0)",
                                     R"("m_iRowNum": 2000000000, "m_iColNum": 2000000000)"}) {
        const Node& node = Spawn(Quad(Effect("SpriteAni_s", fields + R"(, "m_MeshFilter": "")")));
        // Frames without length come first, so that an elapsed time of 0 meets these values as
        // well.
        Frames(2, 0);
        Frames(2);
        // One infinite or undefined coordinate makes the length so too, so a single check covers
        // all four.
        EXPECT_TRUE(std::isfinite(Length(UvCorners(node)))) << fields;
    }
    // A link to its own parent switches itself off with that node.
    Node& root = Spawn(R"("children": [{"components": [)" +
                       Effect("SpriteLink_o", R"("m_LinkObj": "", "v_Color": [0, 0, 0, 0])") + "]}]");
    Frames(2);
    EXPECT_FALSE(root.Active());
}

TEST_F(SpriteEffectsTest, PreparingALinkCapturesItsMeshAndMergingStoresEqualPointsOnce) {
    Node* root = Node::CreateTemplate();
    Node* quad = Node::Create("quad", root);
    quad->Add<MeshFilter>()->SetSharedMesh(Mesh::Primitive(Mesh::Kind::Quad));
    quad->Add<SpriteAni_o>()->F_Split(256, 0, 999, 128, 1, 1);
    auto& link = *root->Add<SpriteLink_o>();
    // Preparing the link replaces the SpriteAni_o of the quad by a sprite area that holds the
    // points, uvs and colours of the mesh.
    link.F_Init({}, quad->Transform());
    ASSERT_TRUE(link.m_SpriteArea);
    EXPECT_EQ(quad->Get<SpriteAni_o>(), nullptr);
    // The uv size is unknown until the data has been merged, so an empty rectangle and a message
    // are expected.
    EXPECT_EQ(link.m_SpriteArea->F_GetUvRect(), Vec4{});
    EXPECT_TRUE(log.Contains("优化之后才能获得Uv大小:"));

    // The lists are copied now because merging moves them into the tables and empties them.
    std::vector<Vec3> vertices = link.m_SpriteArea->m_vVertex;
    std::vector<Vec2> uvs = link.m_SpriteArea->m_vUv;
    const std::vector<Vec4> colors = link.m_SpriteArea->m_vColor;
    auto& render = *root->Add<SpriteMeshRender_o>();
    link.F_LinkMeshRender(&render);
    link.F_LinkMeshRender(&render);  // It has nothing left to merge.
    EXPECT_EQ(link.m_SpriteArea->v_bDataIndex, 0);
    EXPECT_TRUE(link.m_SpriteArea->m_vVertex.empty());
    // The split starts at 256 / 512 = 0.5 and is 128 / 512 = 0.25 high. The width of 999 runs past
    // the texture and is cut off at 1.
    EXPECT_EQ(UvCorners(*Clone(root)->Child("quad")), (Vec4{0.5f, 0, 1, 0.25f}));

    const auto sizes = [&render] {
        return std::tuple(render.v_VertexPoint.size(), render.v_UvPoint.size(), render.v_ColorPoint.size());
    };
    vertices[0].x += 0.0005f;
    // A shift of 0.0005 is within the tolerance, so the points count as known and the existing
    // entry 0 is returned.
    EXPECT_EQ(render.F_AddMeshData(vertices, uvs, colors), 0);
    std::swap(uvs[0], uvs[1]);
    // Swapped uvs need a new index list, hence entry 1, but no new points. The four vertices share
    // one colour.
    EXPECT_EQ(render.F_AddMeshData(vertices, uvs, colors), 1);
    EXPECT_EQ(sizes(), std::tuple(4, 4, 1));
    vertices[0].x += 0.0015f;
    // The vertex is now 0.002 away from the stored point, which is too far, so a fifth point is
    // added.
    EXPECT_EQ(render.F_AddMeshData(vertices, uvs, colors), 2);
    EXPECT_EQ(sizes(), std::tuple(5, 4, 1));
}

}  // namespace
