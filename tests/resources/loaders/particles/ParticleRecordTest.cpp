/*
 * Builds particle records byte by byte, loads them and compares the resulting system, renderer,
 * material and log with the expected values. One route hands the record straight to ParticleLoader
 * on a fresh node. The other wraps it as a component of a template and goes through the fixture's
 * Parse or Instantiate, or through the resource catalogue. The log collector is shared within a
 * test, so a case that expects one message has to empty it before the next case starts.
 */
#include "components/option/SceneNodeOption.h"
#include "resources/loaders/particles/ParticleLoader.h"
#include "resources/loaders/particles/ParticleSystemData.h"
#include "runtime/graphics/Image.h"
#include "tests/resources/loaders/templates/TemplateFixture.h"
#include "tests/support/BundleWriter.h"
#include "tests/support/ParticleWriter.h"

namespace LightQz {
namespace {

using P = ParticleSection;
using runtime::Color;
using runtime::MinMaxCurve;
using runtime::ParticleRenderer;
using runtime::ParticleSystem;
using runtime::ShapeModule;

class ParticleRecordTest : public TemplateFixture {
protected:
    static constexpr Color kRed{1, 0, 0, 1}, kClearBlue{0, 0, 1, 0};

    // The two names matter: loader messages begin with the node path, so the expected texts in
    // this suite start with "fire/sparks".
    static ParticleSystem& NewSystem() {
        return ParticleSystem::AddTo(*runtime::Node::Create("sparks", runtime::Node::Create("fire")));
    }
    /// Loads a record and requires that exactly its bytes are read.
    static ParticleSystem& Loaded(ParticleSection section, const RelatedResources* resources = nullptr) {
        // The section is passed by value, so setting the shader changes a private copy. The id
        // must be one the fixture registers, or loading would log a missing shader and upset the
        // tests that count log lines.
        section.shaderId = kParticleShader;
        RuvoStream record = section.Write().Stream();
        ParticleSystem& system = NewSystem();
        EXPECT_TRUE(ParticleLoader::Load(system, record, resources));
        // A nonzero rest means that the loader read fewer bytes than the section wrote, even if
        // the checked values happen to look right.
        EXPECT_EQ(record.GetRest(), 0U);
        return system;
    }
    // Wraps the section as component 7 of node 2, a child of node 1. The names give the same path
    // "fire/sparks" as NewSystem, but here the record passes through the template loader.
    static TemplateSection Effect(ParticleSection section) {
        section.shaderId = kParticleShader;
        return {.nodes = {{1, "fire"}, {2, "sparks", 1, section.Component(7)}}};
    }
    // Returns the text if there is exactly one line, otherwise a count such as "2 lines", so a
    // failed comparison shows how many messages came. It also empties the log, which makes it
    // usable once per expected message.
    std::string OnlyLogLine() {
        const auto lines = log.Lines();
        log.Clear();
        return lines.size() == 1 ? lines[0].text : std::to_string(lines.size()) + " lines";
    }
};

TEST_F(ParticleRecordTest, CurvesStoreTheMaximumFirstAndColoursTheMinimum) {
    // Holds one key whose fields are not in the order of CurveKey: the four floats 1 to 4 and the
    // short 3 come before time 5 and value 6. The last two shorts are the wrap modes, first the
    // one after the curve (2, Loop), then the one before it (4, PingPong).
    const Bytes weightedKey = Bytes().Short(1).Float(1, 2, 3, 4).Short(3).Float(5, 6).Short(2).Short(4);
    const auto& settings =
        Loaded(
            {.delay = Bytes().Short(9),  // An unknown mode has no fields.
             .lifetime = Bytes().Short(3).Float(7, 2),
             .speed = Bytes().Short(2).Float(10).Add(weightedKey).Add(P::LineKeys(0, 1)),
             .color = Bytes().Short(2).Float(1, 0, 0, 1, 0, 0, 1, 0),
             .colorOverLife = Bytes().Short(3).Add(P::GradientKeys({kRed})).Byte(1).Short(1).Float(0, 0.5).Short(-1)})
            .Settings();
    // The second argument of At picks a point between minimum and maximum. The record holds 7 and
    // then 2, so 0 must give 2 and 1 must give 7.
    EXPECT_EQ(settings.main.startLifetime.At(0, 0), 2);
    EXPECT_EQ(settings.main.startLifetime.At(0, 1), 7);
    const MinMaxCurve& speed = settings.main.startSpeed;
    // With 0 as second argument the minimum curve counts. It is the second one stored, a line from
    // 0 to 1, so at time 0.5 it yields 0.5, and the stored factor 10 makes that 5.
    EXPECT_FLOAT_EQ(speed.At(0.5f, 0), 5);
    EXPECT_EQ(speed.curveMax.Keys().at(0), (runtime::CurveKey{5, 6, 1, 2, 3, 4, 3}));
    EXPECT_EQ(speed.curveMax.after, runtime::WrapMode::Loop);
    EXPECT_EQ(speed.curveMax.before, runtime::WrapMode::PingPong);
    // Two plain colours are stored the other way round from the two numbers above: red comes first
    // and is the minimum.
    EXPECT_EQ(settings.main.startColor.At(0, 0), kRed);
    EXPECT_EQ(settings.main.startColor.At(0, 1), kClearBlue);
    // For gradients the first one stored, plain red, is again the minimum. The second stores just
    // an alpha of 0.5, so its colour comes out white, and its mode byte 1 is read as Fixed.
    const runtime::MinMaxGradient& overLife = settings.colorOverLifetime.color;
    EXPECT_EQ(overLife.At(0, 0), kRed);
    EXPECT_EQ(overLife.At(0, 1), (Color{1, 1, 1, 0.5f}));
    EXPECT_EQ(overLife.gradientMax.mode, runtime::Gradient::Mode::Fixed);
}

TEST_F(ParticleRecordTest, EveryModuleReceivesItsValues) {
    // Neighbouring curves hold different constants, so a value that lands in the wrong module or
    // on the wrong axis shows up. Shape, colour over lifetime and texture sheet are left out on
    // purpose and checked as disabled further down.
    const auto& s = Loaded({.duration = 3,
                            .loop = false,
                            .prewarm = true,
                            .size = P::PerAxis(P::Constant(1), P::Constant(2), P::Constant(3)),
                            .rotation = P::AllAxes(P::Constant(4)),
                            .gravity = P::Constant(5),
                            .space = 1,
                            .simulationSpeed = 6,
                            .unscaledTime = true,
                            .scalingMode = 2,
                            .playOnAwake = false,
                            .maxParticles = 77,
                            .rateOverDistance = P::Constant(8),
                            .bursts = {P::Burst(0, 1), Bytes().Float(0.5).Short(2).Short(3).Int(4).Float(0.25)},
                            .velocity = Bytes().Short(1).Add(P::Constant(9)).Add(P::Constant(10)).Add(P::Constant(11)),
                            .limitVelocity = Bytes().Byte(1).Add(P::Constant(12)).Float(0.75),
                            .sizeOverLife = P::AllAxes(P::Constant(13)),
                            .rotationOverLife = P::PerAxis(P::Constant(14), P::Constant(15), P::Constant(16))})
                        .Settings();
    const runtime::MainModule& main = s.main;
    // The tuple compares the plain settings in one go. The random seed flag is expected to be
    // false although no value above mentions it.
    EXPECT_EQ(std::tuple(main.duration, main.loop, main.prewarm, main.simulationSpeed, main.useUnscaledTime,
                         main.playOnAwake, main.maxParticles, main.useAutoRandomSeed),
              std::tuple(3.0f, false, true, 6.0f, true, false, 77, false));
    EXPECT_EQ(main.simulationSpace, runtime::ParticleSpace::World);
    EXPECT_EQ(main.scalingMode, runtime::MainModule::Scaling::Shape);
    // Looks at the second burst, so the first one must also have been read with its right length.
    // The record holds time 0.5, counts 2 to 3, 4 cycles and the interval 0.25, in that order.
    const auto& burst = s.emission.bursts.at(1);
    EXPECT_EQ(std::tuple(burst.time, burst.minCount, burst.maxCount, burst.cycleCount, burst.repeatInterval),
              std::tuple(0.5f, 2, 3, 4, 0.25f));
    // Pairs a loaded curve with the constant written for it. For values stored per axis this picks
    // single axes, such as 3 for the z size, while values stored for all axes at once are found in
    // "all".
    const std::vector<std::pair<MinMaxCurve, float>> numbers{
        {main.startSize.x, 1},
        {main.startSize.z, 3},
        {main.startRotation.all, 4},
        {main.gravityModifier, 5},
        {s.emission.rateOverDistance, 8},
        {s.velocityOverLifetime.x, 9},
        {s.velocityOverLifetime.z, 11},
        {s.limitVelocity.limit, 12},
        {s.sizeOverLifetime.values.all, 13},
        {s.rotationOverLifetime.values.y, 15},
    };
    // A constant curve gives the same value at any time, so evaluating it at 0 is enough.
    for (const auto& [curve, wanted] : numbers) {
        EXPECT_EQ(curve.At(0, 0), wanted);
    }
    // Separate axes must be switched on by the per-axis layout, since otherwise the x, y and z
    // curves would be filled but not used.
    EXPECT_TRUE(main.startSize.separateAxes && s.rotationOverLifetime.values.separateAxes);
    EXPECT_FALSE(s.shape.enabled || s.colorOverLifetime.enabled || s.textureSheet.enabled);
    EXPECT_EQ(s.limitVelocity.dampen, 0.75f);
}

TEST_F(ParticleRecordTest, EachShapeHasItsOwnFields) {
    // Puts the type in front of the given fields and three common values behind them: the align
    // flag and the two direction amounts. If a shape consumed too many or too few bytes of its
    // own, the common values would come out wrong. The module is returned as a copy, so it does
    // not refer to the node.
    const auto load = [](int type, const Bytes& fields) {
        const ShapeModule& shape =
            Loaded({.shape = Bytes().Short(type).Add(fields).Byte(1).Float(0.25, 0.75)}).Settings().shape;
        EXPECT_EQ(std::tuple(int(shape.kind), shape.enabled, shape.alignToDirection, shape.randomDirectionAmount,
                             shape.sphericalDirectionAmount),
                  std::tuple(type, true, true, 0.25f, 0.75f));
        return shape;
    };
    // The two sweeps differ in length. Mode 1 stores a speed curve and then the spread, while mode
    // 3 stores the spread alone and has no speed.
    const Bytes loop = Bytes().Short(1).Add(P::Constant(9)).Float(0.5), burstSpread = Bytes().Short(3).Float(0.5);
    for (const int type : {0, 2}) {
        const ShapeModule sphere = load(type, Bytes().Float(2, 3));
        EXPECT_EQ(std::tuple(sphere.radius, sphere.radiusThickness), std::tuple(2, 3));
    }
    // Both types store angle, radius, arc and length, then the sweep, then the thickness. Using
    // the long sweep for one and the short one for the other shows that the 7 behind it is found
    // in both cases.
    for (const int type : {4, 8}) {
        const ShapeModule cone = load(type, Bytes().Float(2, 3, 4, 6).Add(type == 4 ? loop : burstSpread).Float(7));
        EXPECT_EQ(
            std::tuple(cone.angle, cone.radius, cone.arc, cone.length, cone.arcSweep.spread, cone.radiusThickness),
            std::tuple(2, 3, 4, 6, 0.5f, 7));
    }
    // These three types store nothing but a size, which ends up in the scale of the shape.
    for (const int type : {5, 15, 16}) {
        EXPECT_EQ(load(type, Bytes().Float(2, 3, 4)).scale, (runtime::Vec3{2, 3, 4}));
    }
    // A circle has its sweep between the arc and the thickness. The speed 9 comes from the curve
    // inside the sweep.
    const ShapeModule circle = load(10, Bytes().Float(2, 3).Add(loop).Float(4));
    EXPECT_EQ(std::tuple(circle.radius, circle.arc, circle.arcSweep.speed.At(0, 0), circle.radiusThickness),
              std::tuple(2, 3, 9, 4));
    // An edge sweeps along its radius instead of an arc, so the same kind of sweep data must
    // arrive in radiusSweep. No thickness follows it.
    const ShapeModule edge = load(12, Bytes().Float(2).Short(2).Add(P::Constant(9)).Float(0.5));
    EXPECT_EQ(std::tuple(edge.radius, edge.radiusSweep.speed.At(0, 0), edge.radiusSweep.spread),
              std::tuple(2, 9, 0.5f));
}

TEST_F(ParticleRecordTest, AnUnsupportedShapeEndsTheRecord) {
    const std::string advice = "，请检查效果是否符合预期，并重新保存Template！";
    const std::string undefined = "fire/sparks ，ParticleLoader.LoadEmitShape Undef Type" + advice;
    // Holds the stored type, the message of ParticleSystemData and the message of ParticleLoader.
    // The two readers word the same failure differently: for type 1 the first prints the number
    // and the second the name SphereShell. The type -4 has no name, so both print the number,
    // which also shows that it is read with its sign.
    const std::vector<std::tuple<int, std::string, std::string>> cases{
        {1, "， 使用了 Native2017 已经废弃的类型" + advice + "1", undefined + "SphereShell"},
        {13, " 目前不支持 Mesh 类型！", "fire/sparks，ParticleLoader.LoadEmitShape 目前不支持 Mesh 类型！"},
        {17, "，粒子发射器 暂未支持 ParticleSystemShapeType.Donut 形状，请检查！", undefined + "Donut"},
        {-4, " Undef Type" + advice + "-4", undefined + "-4"},
    };
    for (const auto& [type, fromData, fromLoader] : cases) {
        const ParticleSection section{.shape = Bytes().Short(type)};
        // Reading moves a stream forward, so the two readers need one each.
        RuvoStream first = section.Write().Stream(), second = section.Write().Stream();
        EXPECT_FALSE(ParticleSystemData().Load(first));
        EXPECT_EQ(OnlyLogLine(), "ParticleSystemData.LoadEmitShape" + fromData);
        ParticleSystem& system = NewSystem();
        EXPECT_FALSE(ParticleLoader::Load(system, second, nullptr));
        // Exactly one line is expected, so nothing behind the shape may be read and reported after
        // the failure.
        EXPECT_EQ(OnlyLogLine(), fromLoader);
        // A failed load switches the node off, so a half-configured effect does not play.
        EXPECT_FALSE(system.GetNode().Active());
        // The same record inside a template has to make the whole template invalid. The messages
        // of this route are not compared, just cleared before the next case.
        EXPECT_FALSE(Parse(Effect(section).Write()));
        log.Clear();
    }
}

TEST_F(ParticleRecordTest, OnlyASingleRowSheetStoresItsRow) {
    const auto load = [](const Bytes& animation) {
        // These fields follow the animation choice whatever its length: the frame curve, the start
        // frame 2, the cycle count 3 and two flip values. Finding them intact proves that the
        // choice was read with the right size.
        const Bytes rest = Bytes().Add(P::Line(0, 1)).Add(P::Constant(2)).Int(3).Float(0.25, 0.5);
        const auto& sheet =
            Loaded({.textureSheet = Bytes().Int(4, 8).Add(animation).Add(rest)}).Settings().textureSheet;
        EXPECT_EQ(std::tuple(sheet.tilesX, sheet.tilesY, sheet.startFrame.At(0, 0), sheet.cycleCount, sheet.flipV),
                  std::tuple(4, 8, 2, 3, 0.5f));
        return std::tuple(sheet.singleRow, sheet.useRandomRow, sheet.rowIndex);
    };
    // A whole sheet stores one byte, a random row two, and a fixed row three with the row number
    // last. Row 200 is above 127, so the byte must be read as unsigned. In the first case the
    // random flag is expected to be true although no byte stores it.
    EXPECT_EQ(load(Bytes().Byte(0)), std::tuple(false, true, 0));
    EXPECT_EQ(load(Bytes().Byte(1).Byte(1)), std::tuple(true, true, 0));
    EXPECT_EQ(load(Bytes().Byte(1).Byte(0).Byte(200)), std::tuple(true, false, 200));
}

TEST_F(ParticleRecordTest, EachRenderModeHasItsOwnFieldsAndTheMaterialAlwaysFollows) {
    // Places the mode before the given fields and the sort mode, the fudge 9 and the pivot 1, 2, 3
    // behind them, so a wrong field length breaks the shared check. The return type is spelled out
    // because plain deduction would try to copy the renderer.
    const auto load = [](int mode, const Bytes& fields) -> ParticleRenderer& {
        auto& renderer =
            *Loaded({.renderer = Bytes().Short(mode).Add(fields).Short(2).Float(9, 1, 2, 3)}).GetRenderer();
        EXPECT_EQ(std::tuple(int(renderer.renderMode), int(renderer.sortMode), renderer.sortingFudge, renderer.pivot.z),
                  std::tuple(mode, 2, 9, 3));
        return renderer;
    };
    // Modes 0 to 3 begin with these three sizes; the second is the minimum and the third the
    // maximum. Adding to a Bytes object changes it, so the cases that append more fields work on a
    // copy.
    const Bytes sizes = Bytes().Float(0.125, 0.25, 0.75);
    EXPECT_EQ(load(0, Bytes(sizes).Short(2)).alignment, ParticleRenderer::Alignment::Local);
    const ParticleRenderer& stretched = load(1, Bytes(sizes).Float(4, 5, 6));
    EXPECT_EQ(std::tuple(stretched.cameraVelocityScale, stretched.lengthScale, stretched.velocityScale),
              std::tuple(4, 5, 6));
    EXPECT_EQ(load(2, sizes).minParticleSize, 0.25f);
    EXPECT_EQ(load(3, sizes).maxParticleSize, 0.75f);
    // Mode 4 stores a mesh name and an id instead of the sizes. With the id 0, the name Cube leads
    // to the built-in mesh.
    EXPECT_EQ(load(4, Bytes().Text("Cube").Int(0).Short(1)).ParticleMesh(), PrimitiveFactory::s_mCube);
    load(5, {});

    // Without renderer data the renderer is switched off but its node stays active, so the system
    // can go on running. The material part of the record must still be read, which the tint and
    // multiplier below confirm.
    ParticleRenderer& hidden = *Loaded({.renderer = {}, .tint = kRed, .multiplier = 3}).GetRenderer();
    EXPECT_FALSE(hidden.Enabled());
    EXPECT_TRUE(hidden.GetNode().Active());
    const runtime::Material* material = hidden.SharedMaterial();
    // The renderer must own the very material it shows, so the two pointers are compared rather
    // than the contents.
    EXPECT_EQ(hidden.OwnMaterial(), material);
    EXPECT_EQ(material->Name(), "material");
    EXPECT_EQ(material->GetColor(runtime::Shader::Id("_TintColor")), kRed);
    EXPECT_EQ(material->Float(runtime::Shader::Id("_MMultiplier")), 3);
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(ParticleRecordTest, MissingAssetsAreLoggedAndLeftOut) {
    // Loaded also requires success, so a missing asset is reported but does not fail the record.
    // The id 0 makes the loader go by the name, and Rock is not a built-in mesh.
    Loaded({.renderer = P::Meshes("Rock", 0)});
    EXPECT_EQ(OnlyLogLine(), "fire/sparks ，ParticleLoader.Load Invalid，meshName = Rock");
    // With the id -1 even the known name Cube is reported, because no related resources are passed
    // here. The last test in this suite uses -1 with resources and gets its mesh.
    Loaded({.renderer = P::Meshes("Cube", -1)});
    EXPECT_EQ(OnlyLogLine(), "fire/sparks ，ParticleLoader.Load Invalid ShootModelResource，meshName = Cube， id = -1");
    // The texture is missing, yet its scale must still reach the material, so the y scale is 3.
    const ParticleSystem& system = Loaded({.textureId = 5, .textureScale = {2, 3}});
    EXPECT_EQ(OnlyLogLine(), "ParticleLoader.LoadMaterial Invalid TextureResource texture, id = 5");
    EXPECT_EQ(system.GetRenderer()->SharedMaterial()->TextureScale(runtime::Shader::Id("_MainTex")).y, 3);

    // The id 99 is not among the fixture's shaders. The template stays valid and the renderer
    // still gets a material, so code that reads it finds no null pointer.
    const runtime::Node& root = Instantiate({.nodes = {{1, "fire", -1, P{.shaderId = 99}.Component(7)}}});
    EXPECT_TRUE(log.Contains("ParticleLoader.LoadMaterial Shader = null , material , shader , 99"));
    EXPECT_NE(root.Get<ParticleRenderer>()->SharedMaterial(), nullptr);
}

TEST_F(ParticleRecordTest, ATruncatedRecordFailsWhereverItEnds) {
    const Bytes whole = P{.lifetime = P::Line(1, 2), .bursts = {P::Burst(0, 5)}, .shape = P::Cone(25, 1)}.Write();
    // Tries each proper prefix of the record, from no bytes up to one byte less than the whole.
    // The streamed size in a failure message tells where the record was cut.
    for (std::size_t size = 0; size < whole.all.size(); ++size) {
        const Bytes cut{{whole.all.begin(), whole.all.begin() + static_cast<std::ptrdiff_t>(size)}};
        // The blob is written around the shortened bytes, so the template itself stays complete
        // and just the record inside it ends early.
        const TemplateSection effect{.nodes = {{1, "fire", -1, Bytes().Int(542, 7).Add(Blob(cut))}}};
        RuvoStream record = cut.Stream();
        // Returning false and throwing runtime::Error both count as a proper failure. Success, or
        // an exception of another kind, fails the test.
        try {
            EXPECT_FALSE(ParticleLoader::Load(NewSystem(), record, nullptr)) << size;
            EXPECT_FALSE(Parse(effect.Write())) << size;
        } catch (const runtime::Error&) {
        }
    }
}

TEST_F(ParticleRecordTest, InstancesOfATemplatePlayAndAreCachedByTheOptionComponent) {
    TemplateSection effect = Effect({.bursts = {P::Burst(0, 20)}, .renderer = P::Meshes("", 0), .tint = kRed});
    MeshSection quad = MeshSection::Quad();
    // Asks for the processor's copy of the mesh to be dropped after upload. The particle renderer
    // uses this mesh, so the loader has to keep the copy regardless, which is checked below.
    quad.releaseAfterUpload = true;
    effect.meshes = {quad.Write()};
    for (const bool combined : {false, true}) {
        // The record 549 carries the combined flag. It decides whether instances share the
        // particle material, so both settings run through the same checks.
        effect.records = Bytes().Int(549).Byte(combined);
        runtime::Node& first = Instantiate(effect);
        // The fixture keeps the master that Instantiate built, so this second instance comes from
        // the same master as the first and their materials can be compared.
        const runtime::Node& second = *master->Instantiate(kLayer);
        const SCENENODEOPTIONS& record = *first.Get<SceneNodeOption>()->_op;
        ParticleSystem& system = *first.Child("sparks")->Get<ParticleSystem>();
        // The option component must point at the parts of its own instance, not at those of the
        // master it was copied from.
        EXPECT_EQ(record._particle, &system);
        EXPECT_EQ(record._render, system.GetRenderer());
        EXPECT_EQ(record._mtrl->GetColor(runtime::Shader::Id("_TintColor")), kRed);
        EXPECT_EQ(record._mtrl == second.Get<SceneNodeOption>()->_op->_mtrl, combined);
        EXPECT_EQ(system.GetRenderer()->ParticleMesh(), loader->GetMesh(0));
        EXPECT_TRUE(loader->GetMesh(0)->HasCpuCopy()) << "Another renderer may upload it first.";

        // Instances start inactive, so nothing is emitted before this call. After two frames the
        // burst of 20 at time 0 must have happened, while the system of the master must still have
        // no particles.
        first.SetActive(true);
        Frames(2);
        EXPECT_GE(system.ParticleCount(), 20);
        EXPECT_EQ(master->Root()->GetBelow<ParticleSystem>(true)->ParticleCount(), 0);
        // Stopping first makes the next check meaningful: the system can be playing again only
        // because the option component restarted it through its stored pointer.
        system.Stop();
        first.Get<SceneNodeOption>()->PlayParticleSystem();
        EXPECT_TRUE(system.IsPlaying());
    }
    // The streamed text is evaluated only when the check fails, so front() is not called on an
    // empty log.
    EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;
}

TEST_F(ParticleRecordTest, ATemplateResourceTakesTheTextureFromItsDependenciesAndLeavesNoMaterialBehind) {
    constexpr int kEffect = 20000001, kTexture = 40000001;
    // The texture id is the catalogue id of the second file, so it can be found among the
    // dependencies of the effect.
    const P sparks{.renderer = P::Meshes("Quad", -1), .textureId = kTexture, .textureOffset = {0.5f, 0}};
    AddFile({.id = kEffect, .name = "fire", .type = "model", .extra = 1}, Effect(sparks).Write().all);
    AddFile({.id = kTexture, .name = "spark", .type = "tex"},
            BundleWriter().Add("spark", runtime::AssetKind::Image, runtime::EncodePng(runtime::Image(1, 1))).Bytes());
    // The dependency must be recorded before the catalogue is loaded, since it is what brings the
    // texture along with the effect.
    catalogue.AddDependencies(kEffect, {kTexture});
    LoadCatalogue();
    // Counted before the effect is loaded, so materials that exist already do not disturb the
    // comparison at the end.
    const std::size_t materials = runtime::Loaded<runtime::Material>().size();

    const auto effect = Load(kEffect);
    // Casting to a reference throws if the resource returns something other than a node, which
    // ends the test at once instead of going on with a null pointer.
    auto& root = dynamic_cast<runtime::Node&>(*effect->InstantiateSceneNodeAndCombine(kLayer));
    const ParticleRenderer& renderer = *root.GetBelow<ParticleRenderer>();
    EXPECT_EQ(renderer.ParticleMesh(), PrimitiveFactory::s_mQuad);
    EXPECT_NE(renderer.SharedMaterial()->MainTexture(), nullptr);
    EXPECT_EQ(renderer.SharedMaterial()->TextureOffset(runtime::Shader::Id("_MainTex")).x, 0.5f);
    EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;

    // The instance goes before the resource it was made from. After this line, root and renderer
    // refer to destroyed objects and must not be used.
    effect->DestroySceneNode(&root);
    effect->Destroy();
    // Lets the runtime run on after the destruction before the materials are counted again. A
    // higher count would mean that the effect, its master or its instance left a material behind.
    Frames();
    EXPECT_EQ(runtime::Loaded<runtime::Material>().size(), materials);
}

}  // namespace
}  // namespace LightQz
