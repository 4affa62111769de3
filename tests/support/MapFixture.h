/*
 * Sets up a small 3D map for tests and runs the engine on it. The constructor adds the templates,
 * textures and sky material that `Meadow` refers to by id; `AddMap` stores a map file and keeps a
 * table row for it; `Start` starts the engine and hands over the rows and shaders; `Enter` changes
 * to a map and waits until it has loaded. The calls must come in that order. After that, `LookAt`
 * moves the view, while `Errors` and `Census` tell what was logged and what is still alive.
 */
#pragma once

#include <cmath>
#include <cstring>
#include <map>
#include <memory>

#include "data/shader/ShaderLooks.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/graphics/Image.h"
#include "runtime/graphics/Light.h"
#include "scene/core/MapCsv.h"
#include "scene/core/SceneSingleton.h"
#include "scene/world3d/SceneEntity.h"
#include "tests/support/BundleWriter.h"
#include "tests/support/EngineFixture.h"
#include "tests/support/ObjectFixture.h"
#include "tests/support/SceneWriter.h"

/// The whole engine with the cast of `ObjectContent` and the resources of a small 3D map:
///
///     AddMap(1, Meadow());
///     Start();
///     Enter(1);
class MapFixture : public ObjectContent<EngineFixture> {
protected:
    static constexpr int kGround = 20000011, kStone = 20000012, kHill = 20000013, kSky = 60000001;
    static constexpr int kLightMap = 40000011, kGrassLight = 40000012, kBlade = 40000013, kPlank = 40000014;
    static constexpr int kFirstConfig = 70000000;  // The map's id is added to it.
    static constexpr int kLitShader = 33005, kSkyShader = 60001, kFoliageShader = 60002;
    static constexpr runtime::Vec3 kMiddle{32, 0, 32};

    MapFixture() {
        AddTemplate(kGround, "ground", "model", LitQuad("ground", {0.6f, 0.5f, 0.3f, 1}));
        AddTemplate(kStone, "stone", "model", LitQuad("stone", {1, 1, 1, 1}));
        AddTemplate(kHill, "hill", "model", LitQuad("hill", {0.2f, 0.3f, 0.6f, 1}));
        const MaterialSection sky{.shaderId = kSkyShader,
                                  .properties = {MaterialSection::Vector(kColor, {0.2f, 0.6f, 1, 1})}};
        AddFile({.id = kSky, .name = "sky", .type = "material"}, sky.Write().all);
        // The light maps are neutral where u is below one half, and half as bright elsewhere.
        const auto light = [](float u, float) { return u < 0.5f ? 0xFF808080 : 0xFF404040; };
        AddTexture(kLightMap, "light", light);
        AddTexture(kGrassLight, "grass_light", light);
        // Opaque white inside a triangle, transparent outside. At v = 0 it reaches almost from u =
        // 0.25 to 0.75, and it narrows to nothing towards v = 1.
        AddTexture(kBlade, "blade",
                   [](float u, float v) { return std::abs(u - 0.5f) < (1 - v) / 4 ? 0xFFFFFFFF : 0u; });
        AddTexture(kPlank, "plank", [](float, float) { return 0xFF3060E0; });
    }
    ~MapFixture() override {
        // The engine stops first, so that it is no longer running when its graphics device and
        // render settings are taken away.
        StopEngine();
        runtime::GraphicsDevice::Install(nullptr);
        runtime::RenderSettings::Current() = {};
    }

    /// `pixel` returns ABGR for a u and a v.
    template <class Pixel>
    void AddTexture(int id, const std::string& name, Pixel pixel) {
        constexpr int kSide = 32;
        runtime::Image image(kSide, kSide);
        for (int i = 0; i < kSide * kSide; ++i) {
            // Samples at the middle of each pixel, so u is never exactly one half: column 15 gives
            // 0.484 and column 16 gives 0.516, which splits the light maps into equal halves.
            const uint32_t value =
                pixel((static_cast<float>(i % kSide) + 0.5f) / kSide, (static_cast<float>(i / kSide) + 0.5f) / kSide);
            // On a little-endian machine the lowest byte comes first, so ABGR lies in memory as R,
            // G, B, A: 0xFF3060E0 becomes E0 60 30 FF, an orange.
            std::memcpy(image.At(i % kSide, i / kSide), &value, sizeof value);
        }
        AddFile({.id = id, .name = name, .type = "tex"},
                BundleWriter().Add(name, runtime::AssetKind::Image, runtime::EncodePng(image)).Bytes());
    }

    /// A map with one of everything. From the middle, the camera sees the near entities 0 to 4, but not entity 5. A
    /// wall at x = 40 has its only gap at z = 60 and above.
    static SceneFile Meadow() {
        SceneFile file;
        // The entity numbers 0 to 5 are positions in this list, from "ground" to "hidden", so an
        // insertion shifts them.
        file.entities = {{.name = "ground",
                          .resID = kGround,
                          .position = kMiddle,
                          .scale = {32, 32, 1},
                          .rotation = {90, 0, 0},
                          .radius = 32,
                          .lightMap = 0},
                         {.name = "stone", .resID = kStone, .position = {27, 1, 30}},
                         {.name = "fence", .position = {32, 0, 38}, .mergeKind = 1},
                         {.name = "bushes", .position = {36, 0, 30}, .mergeKind = 2},
                         {.name = "sign", .position = {25, 0, 35}, .mergeKind = 0},
                         {.name = "hidden", .resID = kStone, .position = {4, 1, 4}}};
        file.farEntities = {{.name = "hill", .resID = kHill, .position = {20, 0, 58}, .scale = {8, 3, 1}}};
        // These positions belong to the three entities without a `resID`: the fence stands at the
        // middle one of `group`, the bushes at the first of `flashGroup`, and the sign at the one
        // in `staticMeshes`. Move them together.
        file.SetMergeData({.textureID = kPlank,
                           .textureName = "plank",
                           .flashShaderID = kFoliageShader,
                           .group = {{29, 0, 38}, {32, 0, 38}, {35, 0, 38}},
                           .flashGroup = {{36, 0, 30}, {39, 0, 30}},
                           .staticMeshes = {{25, 0, 35}},
                           .lightMap = 0});
        PlantSection plants{.textureID = kBlade, .lightMapID = kGrassLight, .columns = 16, .rows = 16, .minSize = 0.6f};
        // One count for each of the 16 by 16 cells, with the x cell times 16 plus the z cell as
        // the index. A cell is 4 units wide, so 7 * 16 + 6 begins at x = 28 and z = 24.
        plants.counts.assign(256, 0);
        plants.counts[7 * 16 + 6] = plants.counts[8 * 16 + 6] = 150;  // x from 28 to 36, z from 24 to 28
        file.SetPlants(plants);
        file.SetCamera(18, 16, 60);
        file.SetLinearFog(0xFFC0D0E0, 22, 70);
        file.SetSky(kSky);
        file.SetLightMap(kLightMap);
        file.SetGrid([](int x, int z) { return x == 40 && z < 60; });
        return file;
    }

    /// Returns the row, which may be changed until the map is entered.
    template <class File = SceneFile>
    LightQz::MAPCSV_STRUCT& AddMap(int mapId, const File& file) {
        // Map 1 gets the file 70000001 with the name "map1", and the row below refers to the file
        // by that id.
        AddCompressedFile({.id = kFirstConfig + mapId, .name = "map" + std::to_string(mapId), .type = "scenecfg"},
                          file.Write().all);
        // Adding the same id again replaces the row, so a reference returned earlier must not be
        // used any more.
        auto& row = *(rows_[mapId] = std::make_shared<LightQz::MAPCSV_STRUCT>());
        row.uSceneCfgResID = kFirstConfig + mapId;
        row.iSize_W = row.iSize_H = file.size;
        row.iBlockSize_X = row.iBlockSize_Y = 1;
        return row;
    }

    void Start() {
        using namespace LightQz;
        // The engine starts first because the rows and shaders below go into managers that are
        // reached through their `Inst` pointers. `Start` is also the only place that passes on
        // `rows_`, so a map added later does not get into the table.
        StartEngine();
        AddObjectRows();
        for (const auto& [mapId, row] : rows_) {
            CsvWrapperManager::Inst->GetCsv<MapCsv>(eAllCSV::eMap)->AddMapCsv(mapId, row);
        }
        auto& shaders = ShaderManager::Inst->m_mats;
        shaders[kLitShader] = runtime::Shader::Find("Hidden/scene_light/sl_diffuse");
        shaders[kSkyShader] = runtime::Shader::Find("Sky");
        shaders[kFoliageShader] = runtime::Shader::Find("Hidden/merge/scenelight/shadow_branch_opaque");
        for (const int grass : {19005, 19010}) {
            // The look is dereferenced unchecked, so both ids need an entry in the shader looks.
            shaders[grass] = runtime::Shader::Register("test/grass", *FindShaderLook(grass));
        }
        // Drops what was logged during the start, so `Errors` reports only what happens from here
        // on.
        log.Clear();
    }

    /// Changes the map and runs frames until everything in view has loaded.
    void Enter(int mapId, runtime::Vec3 position = kMiddle) {
        engine->GoToMap(mapId, position);
        FramesUntil([this] { return engine->GetLoadProgress(true) >= 1; });
    }
    /// Moves the focus and the camera, as the main player does.
    static void LookAt(runtime::Vec3 position) {
        // No frame runs here, so a test that waits for the effects of the move must run frames
        // itself. The camera is updated last, after its new look-at point is set.
        Scenes().SetFocusXZ(position.x, position.z);
        LightQz::RenderSingleton::Inst->SetLookAtPos(position);
        LightQz::RenderSingleton::Inst->UpdateMainCameraPos();
    }
    static LightQz::SceneSingleton& Scenes() { return *LightQz::SceneSingleton::Inst; }

    std::vector<std::string> Errors() const {
        std::vector<std::string> errors;
        for (const runtime::LogLine& line : log.Lines()) {
            if (line.level >= runtime::LogLevel::Error) {
                errors.push_back(line.text);
            }
        }
        return errors;
    }

    /// What is alive once the caches have been emptied.
    std::map<std::string, int64_t> Census() {
        using namespace LightQz;
        // The caches are emptied twice with frames in between, so that what is let go during the
        // first frames can be cleared by the second round.
        engine->OnLowMemoryCallback();
        Frames(3);
        engine->OnLowMemoryCallback();
        runtime::UnloadUnusedAssets();
        Frames(3);
        std::map<std::string, int64_t> census{{"entities", SceneEntity::ms_SENums},
                                              {"picks", Registry().HasPickFunctions()}};
        for (const runtime::Object* object : runtime::ObjectTable::All()) {
            if (object != nullptr && runtime::Object::LifeOf(object).alive) {
                // A type without a living object has no entry at all, rather than one of 0.
                ++census[std::string(object->ExactType().Name())];
            }
        }
        for (const CatalogueRow& row : catalogue.rows) {
            if (const auto resource = Service().GetResource(row.id)) {
                census["references of " + row.name] = resource->GetRef();
                // Gives back what `GetResource` took, so that taking a census does not itself keep
                // resources loaded and distort the next one.
                Service().UnLoadResource(resource);
            }
        }
        return census;
    }

private:
    static TemplateSection LitQuad(const std::string& name, runtime::Vec4 color) {
        TemplateSection section = Quad(name);
        MeshSection mesh = MeshSection::Quad();
        // The second uv set repeats the first, so a picture sampled through it, such as a light
        // map, covers the quad just as the first set would.
        mesh.uvs[1] = mesh.uvs[0];
        section.meshes = {mesh.Write()};
        section.materials = {
            MaterialSection{.shaderId = kLitShader, .properties = {MaterialSection::Vector(kColor, color)}}.Write()};
        return section;
    }

    std::map<int, std::shared_ptr<LightQz::MAPCSV_STRUCT>> rows_;

    // What a map's camera block changes.
    using View = LightQz::RenderConfig;
    // Assigning a setting its own value changes nothing now, but the guard remembers it and puts
    // it back. Members are destroyed after the destructor's body, so this happens once the engine
    // has stopped.
    const runtime::ScopedAssign<float> distance_{View::CameraHeight, View::CameraHeight};
    const runtime::ScopedAssign<float> pitch_{View::CameraLookAngle, View::CameraLookAngle};
    const runtime::ScopedAssign<float> yaw_{View::CameraRotateAngle, View::CameraRotateAngle};
    const runtime::ScopedAssign<float> defaultDistance_{View::s_fDefaultCameraDis, View::s_fDefaultCameraDis};
    const runtime::ScopedAssign<float> defaultPitch_{View::s_fDefaultCameraLookAngle, View::s_fDefaultCameraLookAngle};
    // Unlike the guards above, this one does change its setting: the automatic quality level is
    // off as long as the fixture lives.
    const runtime::ScopedAssign<bool> autoQuality_{LightQz::EngineQualitySet::m_bEnableAutoQLevel, false};
};
