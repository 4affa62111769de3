#pragma once

#include <memory>
#include <string>
#include <vector>

#include "components/collision/world/PhysicsWorld.h"
#include "data/render/RenderObjectVisiableMask.h"
#include "kernel/config/EngineQualitySet.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/pool/PoolManager.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/tables/DisplayConfigCsv.h"
#include "objects/tables/ObjectAnimationResidCsv.h"
#include "render/camera/RenderSingleton.h"
#include "resources/tables/FeatureCsv.h"
#include "runtime/graphics/Shader.h"
#include "runtime/scene/Transform.h"
#include "tests/support/ResourceFixture.h"
#include "tests/support/TemplateWriter.h"

/// A small cast for tests of characters: a figure with a skeleton, five suit parts and three clips, a second suit, a
/// sword and an effect. `Base` is `ResourceFixture` or `EngineFixture`. The files are in the package when the test
/// begins; `AddObjectRows` adds the table rows and shaders once the catalogue has been loaded.
template <class Base>
class ObjectContent : public Base {
protected:
    // Resources.
    static constexpr int kFigure = 20000001, kSuit = 20000002, kSword = 20000003, kSpark = 30000001;
    static constexpr int kFirstClip = 50000000;  // The animation index is added to it.
    // Animations, which are also the events of tree 1. Each moves the bone "v_head" along x by its index in one second.
    // Only the attack does not loop, and the figure has no clip for `kMissing`.
    static constexpr int kStand = 1, kRun = 2, kAttack = 3, kMissing = 4;
    // Displays. The hero is the figure with tree 1, the statue is the figure without a tree, and the prop is the sword.
    static constexpr int kHero = 1, kStatue = 2, kProp = 3;
    static constexpr int kOpaqueShader = 30002, kMainTex = 1, kColor = 2;

    ObjectContent() {
        AddTemplate(kFigure, "figure", "model", Figure({1, 0, 0, 1}));
        AddTemplate(kSuit, "suit", "model", Figure({0, 0, 1, 1}));
        AddTemplate(kSword, "sword", "model", Quad("sword"));
        AddTemplate(kSpark, "spark", "effect", Quad("spark"));
        const std::vector<CataloguePack::Cells> animations = {
            {"1", "stand", "1"}, {"2", "run", "1"}, {"3", "attack", "0"}, {"4", "missing", "0"}};
        this->catalogue.AddTable("animation", "isb", animations);
        for (const int index : {kStand, kRun, kAttack}) {
            const std::string& name = animations[index - 1][1];
            this->AddCompressedFile(
                {.id = kFirstClip + index, .name = name, .type = "anim", .extra = index << 24 | 1000},
                ClipRecord(name, "bip001/v_head", "m_LocalPosition.x", static_cast<float>(index)).all);
        }
        this->AddCompressedFile({.id = 3, .name = "animevent", .type = "animevent", .url = "bytes/"}, EventTree().all);
    }

    void AddTemplate(int id, std::string name, std::string type, const TemplateSection& section) {
        this->AddFile({.id = id, .name = std::move(name), .type = std::move(type), .extra = 1}, section.Write().all);
    }

    /// A square from -1 to 1 that faces -z.
    static TemplateSection Quad(std::string name, runtime::Vec4 color = {1, 1, 1, 1}) {
        return {.nodes = {{1, std::move(name), -1, RendererRecord(8, 0, Bytes().Int(201, 202, 0, 504, 0))}},
                .meshes = {MeshSection::Quad().Write()},
                .materials = {Material(color)}};
    }

    /// Each of the five parts is such a square, with its upper edge on the bone "v_head".
    static TemplateSection Figure(runtime::Vec4 color) {
        MeshSection mesh = MeshSection::Quad();
        mesh.weights = {{.bone0 = 0}, {.bone0 = 1}, {.bone0 = 1}, {.bone0 = 0}};
        mesh.bindPoses = {{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1},
                          {1, 0, 0, 0, 0, 1, 0, -1, 0, 0, 1, 0, 0, 0, 0, 1}};
        TemplateSection figure{.nodes = {{1, "figure", -1, Bytes().Int(512, 7).Byte(0).Int(0, 0)}, {2, "bip001", 1}},
                               .bones = {{"bip001"},
                                         {"v_head", 0, {0, 1, 0}},
                                         {"v_weapon_r", 0, {1, 0, 0}},
                                         {"v_ride_link", 0, {0, 2, 0}},
                                         {"body", 0, {0, 0.5f, 0}}},
                               .meshes = {mesh.Write()},
                               .materials = {Material(color)}};
        int id = 3;
        for (const char* part : {"mod_chest", "mod_helmet", "mod_glove", "mod_leg", "mod_shoes"}) {
            figure.nodes.push_back(
                {id, part, 1, RendererRecord(id + 10, 1, Bytes().Int(201, 202, 0, 504, 0, 505, 0, 2, 0, 1))});
            ++id;
        }
        return figure;
    }

    void AddObjectRows() {
        using namespace LightQz;
        ShaderManager& shaders = *ShaderManager::Inst;
        shaders.m_mats[kOpaqueShader] = runtime::Shader::Find("lightqz/3d/normal/opaque/texture");
        shaders.m_dicProEngineID2NativeID[kMainTex] = runtime::Shader::Id("_MainTex");
        shaders.m_dicProEngineID2NativeID[kColor] = runtime::Shader::Id("_Color");
        AddDisplayRow(kHero, kFigure)._nAnimTree = 1;
        AddDisplayRow(kStatue, kFigure);
        AddDisplayRow(kProp, kSword);
        for (const FEATUREINFOCSV& row :
             {FEATUREINFOCSV{"figure", kFigure}, {"suit", kSuit}, {"sword", kSword}, {"spark", kSpark}}) {
            CsvWrapperManager::Inst->GetCsv<FeatureCsv>(eAllCSV::eFeatureInfo)
                ->Add(std::make_shared<FEATUREINFOCSV>(row));
        }
        CsvWrapperManager::Inst->GetCsv<ObjectAnimationResidCsv>(eAllCSV::eObjectAnimationResID)
            ->Add(std::make_shared<OBJECTANIMTION>(
                OBJECTANIMTION{kFigure, "", {0, kFirstClip + kStand, kFirstClip + kRun, kFirstClip + kAttack}}));
    }
    /// Its boxes are the unit cube around the origin.
    static LightQz::DISPLAYCONFIG& AddDisplayRow(int displayID, int resID) {
        using namespace LightQz;
        const auto row = std::make_shared<DISPLAYCONFIG>();
        row->_uID = displayID;
        row->_uResID = resID;
        row->UpdateBoundingBox();
        CsvWrapperManager::Inst->GetCsv<DisplayConfigCsv>(eAllCSV::eDisplay)->Add(row);
        return *row;
    }

    static LightQz::ObjectSingleton& Registry() { return *LightQz::ObjectSingleton::Inst; }

    /// Creates a display without waiting for its body. `position` is on the ground.
    static uint32_t CreateDisplay(int displayID = kHero, runtime::Vec2 position = {}) {
        auto request = LightQz::Take<LightQz::DisplayObjectInfo>();
        request->_displayID = displayID;
        request->_vPos = position;
        request->_ShaderID = 0;
        return Registry().CreateDisplayObject(std::move(request), 0, {}, {}, {}, {});
    }
    /// Creates a display and runs frames until it is drawn.
    static LightQz::DisplayObjectQz& ReadyDisplay(int displayID = kHero, runtime::Vec2 position = {}) {
        LightQz::DisplayObjectQz& display = *Registry().GetDisplayObject(CreateDisplay(displayID, position));
        Base::FramesUntil([&display] { return display.IsShowing(); });
        return display;
    }

    /// Creates a model or an effect without a display and without waiting for it.
    template <class Object = LightQz::DynamicObject>
    static Object& CreateObject(int resID, LightQz::OnCreated notify = {}) {
        using LightQz::ObjectSingleton;
        auto info = ObjectSingleton::_CreateCommonBaseInfo(resID, LightQz::eWorldType::eTrueWorld, true, {}, 0);
        return *Registry().template GetDynamicObject<Object>(
            Registry()._CreateBaseObject(std::move(notify), std::move(info)));
    }
    template <class Object = LightQz::DynamicObject>
    static Object& ReadyObject(int resID) {
        Object& object = CreateObject<Object>(resID);
        Base::FramesUntil([&object] { return object.IsInited(); });
        return object;
    }

private:
    static Bytes Material(runtime::Vec4 color) {
        return MaterialSection{.shaderId = kOpaqueShader, .properties = {MaterialSection::Vector(kColor, color)}}
            .Write();
    }

    /// One state with tree 1, whose root is the standing event. The attack returns to it, and the run stays. There are
    /// also leaves for the skill events 10 to 12.
    static Bytes EventTree() {
        Bytes file;
        file.Int(4, 1, 0).Text("normal").Int(1, 1).Text("figure").Int(kStand, 0, 5);
        for (const int event : {kRun, kAttack, 10, 11, 12}) {
            file.Int(event, 0, 0);
        }
        file.Int(3);
        for (const int event : {kStand, kRun, kAttack}) {
            file.Int(event, event, event == kRun ? 2 : 1, event != kAttack, 1).Float(1, 0, 0).Text("").Byte(0).Int(0);
        }
        return file.Int(1, 0).Float(0).Int(0, 0);
    }

    const runtime::ScopedAssign<uint32_t> hiddenGroups_{LightQz::RenderObjectVisiableMask::s_ROVMask, 0};
    const runtime::ScopedAssign<decltype(LightQz::RenderObjectVisiableMask::s_ROVCount)> groupLimits_{
        LightQz::RenderObjectVisiableMask::s_ROVCount, {}};
};

/// The object registry and the render service with that cast, on flat ground, without the engine facade. A test adds
/// its own files and then starts:
///
///     Start();
///     DisplayObjectQz& hero = ReadyDisplay(kHero, {3, 4});
///
/// `AddService<T>().InitSingleton()` adds further services.
class ObjectFixture : public ObjectContent<ResourceFixture> {
protected:
    ObjectFixture() {
        using namespace LightQz;
        AddService<RenderSingleton>().InitSingleton();
        AddService<ObjectSingleton>().InitSingleton();
        PhysicsWorld::s_GetHeight = [](eWorldType, float, float) { return 0.0f; };
        PhysicsWorld::s_GetFocusLimit = [](float x, float y, runtime::Vec3& focus) { focus = {x, 0, y}; };
    }
    ~ObjectFixture() override {
        StopServices();
        LightQz::PhysicsWorld::Reset();
    }

    /// Loads the catalogue and the event tree, and adds the rows.
    void Start() {
        LoadCatalogue();
        AddObjectRows();
        Load(3);
        log.Clear();
    }

private:
    const runtime::ScopedAssign<bool> inited_{LightQz::GlobalConfig::s_EngineInited, true};
    const runtime::ScopedAssign<bool> running_{LightQz::GlobalConfig::s_EngineIsRuning, true};
};
