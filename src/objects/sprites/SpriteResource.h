#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "resources/core/ResourceManager.h"

namespace runtime {
class AnimatorOverrideController;
}

namespace LightQz {

// The text of a list of the following records has a '|' after each record, and a '_' between the numbers of a record.
// Positions are pixels in the text and world units in the record. A record with too few numbers is left unchanged, and
// a part that is not a number throws ParseError.

/// The anchor point of a sprite animation in one direction.
struct SPRITEEXDATA {
    float x = 0, y = 0;
    float time = 0;  // seconds

    void FromString(std::string_view text);
    /// Appends to the list.
    static void StringToDataList(std::string_view text, std::vector<SPRITEEXDATA>& list);
};

/// The position of the feet of a sprite animation in one direction.
struct SPRITEFOOTINFO {
    float x = 0, y = 0;

    void FromString(std::string_view text);
    std::string ToString() const;
    /// Appends to the list.
    static void StringToDataList(std::string_view text, std::vector<SPRITEFOOTINFO>& list);
    static std::string DataListToString(const std::vector<SPRITEFOOTINFO>& list);
};

/// One animation of an eight-direction sprite object. Its file is a bundle whose last asset is an override controller,
/// which all users share. The top byte of its row's extra value is the animation index, and the extra string holds the
/// anchor of each source direction.
class SpriteResource final : public Resource {
public:
    using Resource::Resource;

    bool IsLoadAssetBundle() const override { return true; }
    bool Compress() const override { return false; }
    bool IsLoaded() const override;
    void SetSceneNode(runtime::Object* obj) override;

    /// Returns the controller.
    runtime::Object* InstantiateSceneNode(eCullLayerDefine layer) override;
    void ActiveGO(runtime::Object* /*obj*/, bool /*active*/) override {}
    void ComBinScenenode1(runtime::Object* /*obj*/, eCullLayerDefine /*layer*/) override {}
    void UnComBinScenenode1(runtime::Object* /*obj*/) override {}

    /// Empty if the extra string is damaged.
    const std::vector<SPRITEEXDATA>& GetExInfo() const { return m_vData; }
    int32_t GetAnimationIndex() const { return m_nIndex; }

private:
    void Init() override;
    bool _LoadByCustom() override;
    bool _LoadByCustomByTimeOut(double /*lastFrameTime*/, float /*timeOut*/) override { return false; }
    void _DestoryRes() override { m_rac = nullptr; }

    runtime::Ref<runtime::AnimatorOverrideController> m_rac;
    int32_t m_nIndex = 0;
    std::vector<SPRITEEXDATA> m_vData;
};

/// A released sprite animation is cached for the default time unless animation caching is off.
class SpriteResourceManager : public ResourceManagerOf<SpriteResource> {
public:
    SpriteResourceManager();
};

}  // namespace LightQz
