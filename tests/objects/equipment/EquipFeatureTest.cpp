/*
 * Checks how a display puts on, replaces and takes off single parts of a suit. A request names the
 * suit by text or by number, or goes straight to the EquipFeature when a callback is wanted, and
 * it is finished in later frames unless the suit is already cached. The tests therefore make
 * requests, call Settle and then compare the part's mesh with that of the cached suit template.
 * Users reads the reference count of a suit, which shows whether replaced or failed requests have
 * let it go.
 */
#include "data/shader/ShaderIds.h"
#include "objects/equipment/EquipData.h"
#include "objects/equipment/EquipFeature.h"
#include "runtime/graphics/Renderer.h"
#include "tests/support/ObjectFixture.h"

namespace LightQz {
namespace {

using enum eBoneName;

class EquipFeatureTest : public ObjectFixture {
protected:
    static constexpr int kRobe = 20000010, kDamaged = 20000011;

    EquipFeatureTest() {
        // The file is listed as a model, but its content is three bytes, which gives the tests a
        // suit that fails to load.
        AddFile({.id = kDamaged, .name = "damaged", .type = "model", .extra = 1}, {1, 2, 3});
        AddTemplate(kRobe, "robe", "model", Figure({0, 1, 0, 1}));
        Start();
    }

    // The part must be a child of the model and have a skinned renderer, because neither result is
    // checked for null.
    static runtime::Mesh* MeshOf(const runtime::Node& model, std::string_view part) {
        return model.Child(part)->Get<runtime::SkinnedRenderer>()->SharedMesh();
    }
    /// Whether the part is that of the suit, which must be in the template cache.
    static bool Wears(const DisplayObjectQz& display, std::string_view part, int suit) {
        const runtime::Node* model = Registry().EquipCache().TryGetObj(suit);
        // A worn part uses the suit's own mesh object, so comparing pointers is enough to tell
        // whose part it is. A suit that is not in the cache gives false.
        return model != nullptr && MeshOf(*display.GetNode(), part) == MeshOf(*model, part);
    }
    static void Settle(const DisplayObjectQz& display) {
        // The condition also becomes true when a request has failed, so tests of bad suits can use
        // this too.
        FramesUntil([&display] { return display.GetEquipFeature()->SuitChanged(); });
    }
    static void Delete(const DisplayObjectQz& display) {
        Registry().DeleteDisplayObject(display.GetDisplayHandle());
        // Deletion takes frames to complete. Reference and cache counts are final only when no
        // display is waiting any more.
        FramesUntil([] { return Registry().WaitingDisplayNums() == 0; });
    }
    static int Users(int resID) {
        const auto resource = Service().GetResource(resID);
        Service().UnLoadResource(resource);
        // One reference is not counted as a user: a count of 3 gives 2, and a count of 1 gives 0.
        // A null resource gives 0 as well.
        return resource != nullptr ? resource->GetRef() - 1 : 0;
    }
};

TEST_F(EquipFeatureTest, APartIsBoundToTheBodysBonesAndCanBeTakenOff) {
    DisplayObjectQz& hero = ReadyDisplay();
    runtime::Mesh* own = MeshOf(*hero.GetNode(), "mod_leg");
    EXPECT_TRUE(hero.ChangeEquipment_Engine(kRobe, ePart_leg, false));
    std::vector<int> changed;
    // This asks for the same slot before any frame has run, so the robe must be dropped and only
    // this callback may report slot 20.
    hero.GetEquipFeature()->ChangeEquipment_Engine(
        kSuit, ePart_leg, [&changed](runtime::Node*, int32_t slot) { changed.push_back(slot); });
    Settle(hero);
    EXPECT_TRUE(Wears(hero, "mod_leg", kSuit));
    EXPECT_FALSE(Wears(hero, "mod_chest", kSuit));
    EXPECT_EQ(Users(kRobe), 0);  // The second request has replaced the first.
    EXPECT_EQ(changed, std::vector({20}));
    // Bone 1 of the new part has to be the hero's own head and not the suit's, or the part would
    // not follow the hero's animation.
    EXPECT_EQ(&hero.GetNode()->Child("mod_leg")->Get<runtime::SkinnedRenderer>()->bones[1]->GetNode(),
              hero._GetBoneObject(eHead));

    // The name "0" stands for no suit. The slot then returns to the mesh that the body came with.
    EXPECT_FALSE(hero.ChangeEquipment("0", ePart_leg, false));
    Settle(hero);
    EXPECT_EQ(MeshOf(*hero.GetNode(), "mod_leg"), own);
}

TEST_F(EquipFeatureTest, TheDefaultSuitIsOnBeforeTheDisplayShowsAndAQueuedChangeWins) {
    DISPLAYCONFIG& row = AddDisplayRow(9, kFigure);
    row._strBody = row._strShoes = "suit";
    row._idxBody = row._idxShoes = kSuit;
    DisplayObjectQz& guard = *Registry().GetDisplayObject(CreateDisplay(9));
    // The display is still loading, so the request is queued. It replaces the row's default for
    // the shoes, while the default for the body stays.
    EXPECT_FALSE(guard.ChangeEquipment_Engine(kRobe, ePart_shoes, false));
    FramesUntil([&guard] { return guard.IsShowing(); });
    EXPECT_TRUE(Wears(guard, "mod_chest", kSuit));
    EXPECT_TRUE(Wears(guard, "mod_shoes", kRobe));
}

TEST_F(EquipFeatureTest, PartsOfADisplayThatIsDrawnIntoATextureGetReplacementShaders) {
    DisplayObjectQz& hero = *Registry().GetDisplayObject(CreateDisplay());
    hero.ChangeToRTShader();
    FramesUntil([&hero] { return hero.IsShowing(); });
    runtime::Shader* replacement = runtime::Shader::Register("test/rt");
    const auto shaderOf = [&hero](std::string_view part) {
        return hero.GetNode()->Child(part)->Get<runtime::Renderer>()->SharedMaterial()->Shader();
    };
    // The entry is keyed by shader name and added after the body is shown. The suit's leg, put on
    // later under the same shader name, is replaced, while the chest is not put on again and keeps
    // its shader.
    ShaderManager::Inst->m_dRtRelpaceShader[shaderOf("mod_leg")->Name()] = replacement;
    hero.ChangeEquipment("suit", ePart_leg, false);
    Settle(hero);
    EXPECT_EQ(shaderOf("mod_leg"), replacement);
    EXPECT_NE(shaderOf("mod_chest"), replacement);
}

TEST_F(EquipFeatureTest, BadRequestsEndAndChangeNothing) {
    DisplayObjectQz& hero = ReadyDisplay();
    // A name that is not in the tables becomes resource 0, as the log line checked below shows.
    hero.ChangeEquipment("unknown", ePart_body, false);
    // The sword has no mod_glove node, so this request fails only when the part is looked up.
    hero.ChangeEquipment_Engine(kSword, ePart_hand, false);
    for (const eBoneName slot : {eWeapon_r, ePart_end, eBoneCount}) {
        // The call returns true for a slot that takes no suit part, but nothing is stored in the
        // slot and no reference to the suit is kept.
        EXPECT_TRUE(hero.ChangeEquipment_Engine(kSuit, slot, false));
        EXPECT_EQ(hero.GetEquipFeature()->GetEquipmentObject(slot), nullptr);
    }
    Settle(hero);
    EXPECT_TRUE(log.Contains("Can not find suit resource: 0"));
    EXPECT_TRUE(log.Contains("，part-: mod_glove"));
    EXPECT_EQ(Users(kSuit), 0);
}

TEST_F(EquipFeatureTest, ASuitThatCannotBeWornLeavesItsSlotsAndStopsNobodyElse) {
    DisplayObjectQz& hero = ReadyDisplay();
    const runtime::Mesh* own = MeshOf(*hero.GetNode(), "mod_chest");
    // The two suits fail in different ways: kSpark is no model, and kDamaged has unusable content.
    for (const int suit : {kSpark, kDamaged}) {
        for (const eBoneName slot : {ePart_body, ePart_leg}) {
            hero.ChangeEquipment_Engine(suit, slot, false);
        }
        Settle(hero);
        // Another display must still be able to load, show and be deleted after the failure. A
        // failed request that stayed at the head of a queue would block it.
        Delete(ReadyDisplay(kProp));
        EXPECT_EQ(Users(suit), 0);
    }
    EXPECT_EQ(MeshOf(*hero.GetNode(), "mod_chest"), own);
}

TEST_F(EquipFeatureTest, APartThatIsTakenOffWhileTheBodyLoadsIsNotPutOn) {
    DisplayObjectQz& hero = *Registry().GetDisplayObject(CreateDisplay());
    hero.ChangeEquipment("suit", ePart_body, false);
    hero.ChangeEquipment("suit", ePart_leg, false);
    // Both parts are still queued at this point. Taking off the body must cancel that slot alone,
    // so the leg arrives as usual.
    EXPECT_FALSE(hero.ChangeEquipment("0", ePart_body, false));
    FramesUntil([&hero] { return hero.IsShowing(); });
    Settle(hero);
    EXPECT_FALSE(Wears(hero, "mod_chest", kSuit));
    EXPECT_TRUE(Wears(hero, "mod_leg", kSuit));
}

TEST_F(EquipFeatureTest, ABodyWithoutPartsDoesNotFetchWhatItWasGivenWhileItLoaded) {
    DisplayObjectQz& prop = *Registry().GetDisplayObject(CreateDisplay(kProp));
    prop.ChangeEquipment("suit", ePart_leg, false);
    FramesUntil([&prop] { return prop.IsShowing(); });
    // These frames give a wrongly started fetch time to appear in the list of loaded suits.
    Frames(3);
    EXPECT_TRUE(prop.GetLoadedEquipRes().empty());
}

TEST_F(EquipFeatureTest, ATransparentFigureStaysTransparentWithNewPartsAndAfterAnOutline) {
    constexpr int kTwin = 77;
    const auto table = CsvWrapperManager::Inst->GetCsv<ShaderindexCsv>(eAllCSV::eShaderIndex);
    // The third field links the opaque shader to number kTwin, under which the transparent shader
    // is stored below.
    table->AddShaderCSV(std::make_shared<SHADERIND>(
        SHADERIND{"lightqz/3d/normal/opaque/texture", ShaderIds::SHADER_OPAQUE_TEXTURE, kTwin, ""}));
    ShaderManager::Inst->PreLoadShader();
    ShaderManager::Inst->AddNewShader(runtime::Shader::Find("lightqz/3d/normal/opaque/texture"));
    runtime::Shader* transparent = runtime::Shader::Register("test/transparent");
    ShaderManager::Inst->m_mats[kTwin] = transparent;
    ShaderManager::Inst->m_mats[ShaderIds::SHADER_OUTLINE_OPAQUE_TEXTURE] = runtime::Shader::Register("test/outlined");
    DisplayObjectQz& hero = ReadyDisplay();
    hero.SetCastOutline(true, runtime::kWhite, runtime::kWhite, 1);
    Frames();
    // The alpha is set while the outline shader is in use. When the outline goes, the material
    // must change to the transparent shader and not to the opaque one it had before.
    hero.ForceSetAlpha(0.5f);
    hero.SetCastOutline(false, {}, {}, 0);
    Frames();
    // The new leg arrives after the alpha was set, so the feature has to apply the transparent
    // shader and the alpha of 0.5 to it as well.
    hero.ChangeEquipment("suit", ePart_leg, false);
    Settle(hero);
    for (const char* part : {"mod_leg", "mod_chest"}) {
        const runtime::Material& material = *hero.GetNode()->Child(part)->Get<runtime::Renderer>()->SharedMaterial();
        EXPECT_EQ(material.Shader(), transparent);
        EXPECT_EQ(material.Color().a, 0.5f);
    }
}

TEST_F(EquipFeatureTest, ACachedPartOvertakesALoadAndOutlivesItsEviction) {
    DisplayObjectQz& first = ReadyDisplay();
    // This leaves the suit in the template cache, which lets the second display wear it without
    // loading.
    first.ChangeEquipment_Engine(kSuit, ePart_body, false);
    Settle(first);
    DisplayObjectQz& second = ReadyDisplay();
    second.ChangeEquipment_Engine(kRobe, ePart_body, false);
    Frames();
    ASSERT_NE(second.GetEquipFeature()->GetLoadingRes()[17], nullptr);
    second.ChangeEquipment_Engine(kSuit, ePart_body, false);
    // The robe finishes loading after the suit was put on. Its late arrival must not overwrite
    // slot 17.
    Load(kRobe);
    Frames(3);
    EXPECT_TRUE(Wears(second, "mod_chest", kSuit));

    Delete(first);
    // With the first display deleted and the cache emptied, the single user left is the second
    // display, which must hold its own reference to keep the mesh alive.
    Registry().EquipCache().ReleaseAllResource();
    EXPECT_EQ(Users(kSuit), 1);
}

TEST_F(EquipFeatureTest, AChangeThatReplacesALoadingPartKeepsItsCallbackAndItsMaterial) {
    DisplayObjectQz& hero = ReadyDisplay();
    hero.ChangeEquipment_Engine(kRobe, ePart_body, false);
    EquipFeature& feature = *hero.GetEquipFeature();
    Frames();
    ASSERT_NE(feature.GetLoadingRes()[17], nullptr);
    int calls = 0;
    // The callback belongs to the second request, so it must run once, and only when the suit's
    // chest is already on the body.
    feature.ChangeEquipment_Engine(kSuit, ePart_body, [&](runtime::Node*, int32_t) {
        ++calls;
        EXPECT_TRUE(Wears(hero, "mod_chest", kSuit));
    });
    const runtime::Ref material = runtime::Make<runtime::Material>(runtime::Shader::Register("test/dyed"));
    // The suit is not on yet, so the material has to wait for it. The discarded robe, which is
    // loaded first, must not use it up.
    feature.ChangeEquipMaterial(ePart_body, material.Get());
    Load(kRobe);
    Settle(hero);
    EXPECT_EQ(calls, 1);
    const runtime::Node& chest = *hero.GetNode()->Child("mod_chest");
    EXPECT_EQ(chest.Get<runtime::Renderer>()->SharedMaterial()->Shader(), material->Shader());

    feature.ChangeEquipment_Engine(kRobe, ePart_body, {});
    Frames();
    feature.ChangeEquipMaterial(ePart_body, material.Get());  // It is for the part that is loading.
    Settle(hero);
    EXPECT_EQ(chest.Get<runtime::Renderer>()->SharedMaterial()->Shader(), material->Shader());
}

TEST_F(EquipFeatureTest, AnOutlineIncludesPartsThatArePutOnLater) {
    const auto table = CsvWrapperManager::Inst->GetCsv<ShaderindexCsv>(eAllCSV::eShaderIndex);
    // The third field is 0 here, so this row gives no transparent counterpart.
    table->AddShaderCSV(std::make_shared<SHADERIND>(
        SHADERIND{"lightqz/3d/normal/opaque/texture", ShaderIds::SHADER_OPAQUE_TEXTURE, 0, ""}));
    ShaderManager::Inst->PreLoadShader();
    runtime::Shader* outlined = runtime::Shader::Register("test/outlined");
    ShaderManager::Inst->m_mats[ShaderIds::SHADER_OUTLINE_OPAQUE_TEXTURE] = outlined;
    DisplayObjectQz& hero = ReadyDisplay();
    const auto shaderOf = [&hero](std::string_view part) {
        return hero.GetNode()->Child(part)->Get<runtime::Renderer>()->SharedMaterial()->Shader();
    };
    const runtime::Shader* plain = shaderOf("mod_leg");
    hero.SetCastOutline(true, runtime::kWhite, runtime::kWhite, 1);
    // The outline was switched on just before and no frame has run, so the suit's leg arrives on a
    // figure that is already meant to be outlined.
    hero.ChangeEquipment_Engine(kSuit, ePart_leg, false);
    Settle(hero);
    Frames();
    for (const char* part : {"mod_leg", "mod_chest"}) {
        EXPECT_EQ(shaderOf(part), outlined);
    }
    hero.ChangeEquipment_Engine(kSuit, ePart_shoes, false);  // The suit is loaded, so it is put on at once.
    // The outline ends in the same frame in which the shoes are put on. The leg from the suit must
    // return to the plain shader just like the body's own chest.
    hero.SetCastOutline(false, {}, {}, 0);
    Frames();
    for (const char* part : {"mod_leg", "mod_chest"}) {
        EXPECT_EQ(shaderOf(part), plain);
    }
}

TEST_F(EquipFeatureTest, NobodyInheritsTheClothesOfADeletedDisplay) {
    // With no instantiation budget the body's own parts never arrive, so the body cannot be cached.
    for (const int budget : {0, 1}) {
        DisplayObjectQz& hero = ReadyDisplay();
        runtime::Mesh* own = MeshOf(*hero.GetNode(), "mod_chest");
        hero.ChangeEquipment_Engine(kSuit, ePart_body, false);
        Settle(hero);
        {
            // The budget applies only while this block deletes the hero. The earlier value returns
            // at its end, before the next display is built.
            const runtime::ScopedAssign speed(EngineQualitySet::s_InstObjectSpeed, budget);
            Frames();
            Delete(hero);
        }
        // With budget 0 the body is thrown away and the cache holds 0 objects. With budget 1 it
        // gets its own parts back and the cache holds 1.
        EXPECT_EQ(Registry().ObjectCacheNums(), budget);
        EXPECT_EQ(Users(kSuit), 1);  // the template cache
        // This display may be built anew or take the cached body. In both cases it has to show the
        // body's own chest.
        EXPECT_EQ(MeshOf(*ReadyDisplay().GetNode(), "mod_chest"), own);
    }
}

TEST_F(EquipFeatureTest, AFullCacheEvictsTheMostUsedTemplate) {
    EquipData cache;
    for (int id = 1; id <= 21; ++id) {
        cache.StoreRes(id, {}, nullptr);
    }
    cache.TryGetObj(8);
    cache.TryGetObj(5);
    // Entry 22 forces one out. Entry 5, fetched last, goes, while 8, fetched before it, and 1,
    // never fetched, both stay.
    cache.StoreRes(22, {}, nullptr);
    EXPECT_FALSE(cache.HasRes(5));
    EXPECT_TRUE(cache.HasRes(8) && cache.HasRes(1) && cache.HasRes(22));
}

}  // namespace
}  // namespace LightQz
