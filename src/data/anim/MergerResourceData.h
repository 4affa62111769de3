#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "data/stream/RuvoStream.h"

namespace LightQz {

// The exporter's description of how an effect was merged: the atlas rectangles of its textures, the merged materials
// and models, and the groups of renderers that are drawn together.

struct MERGER_RESOURCE_DATA {
    static constexpr int32_t VERSION_START = 1, VERSION_SECOND = 2, VERSION_THREE = 3, VERSION_FOUR = 4,
                             VERSION_FIVE = 5, VERSION_SIX = 6, VERSION_SEVEN = 7, VERSION_EIGHT = 8;
    static constexpr int32_t s_curVersion = VERSION_START;
    static constexpr std::string_view s_extCurFlag = "";
    static constexpr int32_t FILE_END_FLAG = 0xFEFEFA;
    static inline bool s_useMergerEnable = false;

    // Names of the per-renderer properties in the exporter's shaders.
    static constexpr std::string_view s_strTransform = "v&_uvtransform1", s_strTransform2 = "v&_uvtransform2",
                                      s_strTransMatrix = "v&_transmatrix", s_strUVFrame1 = "v&_uvframe1",
                                      s_strUVFrame2 = "v&_uvframe2", s_strTexSampleMode = "v&_texsamplemode",
                                      s_strTexture1 = "_Texture1", s_strTexture2 = "_Texture2",
                                      s_strGetTransMatrix = "_transmatrix", s_strGetUVFrame1 = "_uvframe1",
                                      s_strGetUVFrame2 = "_uvframe2", s_strGetColorFrame = "_color";
};

/// Base class of the merge description's records. All of them ignore the version argument.
class MergerBaseData {
public:
    virtual ~MergerBaseData() = default;
    virtual void Save(RuvoStream& /*lf*/, int32_t /*version*/) const {}
    virtual void Read(RuvoStream& /*lf*/, int32_t /*version*/) {}
    virtual void Destroy() {}
};

class MergerFileItemBaseData : public MergerBaseData {
public:
    void Read(RuvoStream& lf, int32_t version) override;

    std::string _resName;
    uint32_t _resID = 0;
    bool _isMerger = false;
};

class MergerTexBmpItemData final : public MergerFileItemBaseData {
public:
    void Read(RuvoStream& lf, int32_t version) override;

    std::string _saveBmpMapName;  // the atlas
    float _uStart = 0, _vStart = 0, _uEnd = 0, _vEnd = 0;
};

class MergerTextureData final : public MergerBaseData {
public:
    void Read(RuvoStream& lf, int32_t version) override;
    void Destroy() override;

    std::vector<std::unique_ptr<MergerTexBmpItemData>> _texItems;
    std::map<std::string, MergerTexBmpItemData*> _texsDic;  // by resource name; the last duplicate wins
};

class MergerMatItemData final : public MergerFileItemBaseData {
public:
    void Read(RuvoStream& lf, int32_t version) override;

    RuvoStream _matData{MemoryBuffer(), true};
};

class MergerMaterialData final : public MergerBaseData {
public:
    void Read(RuvoStream& lf, int32_t version) override;
    void Destroy() override;

    std::vector<std::unique_ptr<MergerMatItemData>> _matItems;
    std::map<std::string, MergerMatItemData*> _matDic;  // by resource name; the last duplicate wins
};

class MergerModelItemData final : public MergerFileItemBaseData {
public:
    void Read(RuvoStream& lf, int32_t version) override;

    RuvoStream _modelData{MemoryBuffer(), true};
};

class MergerModelData final : public MergerBaseData {
public:
    void Read(RuvoStream& lf, int32_t version) override;
    void Destroy() override;

    std::vector<std::unique_ptr<MergerModelItemData>> _modelItems;
};

/// A renderer that was merged.
class MergerEffectNodeItemData final : public MergerBaseData {
public:
    void Read(RuvoStream& lf, int32_t version) override;
    void Destroy() override;

    bool _isMergerd = false;
    int32_t _mergerIndex = 0;
    std::string _renderID;
    std::string _modelID;
    std::string _shipMat;
    std::vector<std::string> _shipTexs;
};

/// A group of renderers that are drawn together.
class MergerNodeItemData final : public MergerBaseData {
public:
    void Read(RuvoStream& lf, int32_t version) override;
    void Destroy() override;

    bool _isMerger = false;
    std::vector<std::unique_ptr<MergerEffectNodeItemData>> _effNodes;
};

class MergerNodesData final : public MergerBaseData {
public:
    void Read(RuvoStream& lf, int32_t version) override;
    void Destroy() override;

    std::vector<std::unique_ptr<MergerNodeItemData>> _effNodes;
    std::vector<std::string> _mergeredHeads;  // the render id of each group's first renderer
    // In these maps, a later entry replaces an earlier one with the same key.
    /// By the render id of the group's first renderer.
    std::map<std::string, std::vector<MergerEffectNodeItemData*>> _mergeredInfos;
    std::map<std::string, bool> _mergeredNameInfos;  // by render id: whether others are drawn with it
    std::map<std::string, MergerEffectNodeItemData*> _mergeredRenderS;  // by model id
};

/// Information about what was left unmerged. The client reads and discards it.
class MergerUnMergerInfo final : public MergerBaseData {
public:
    void Read(RuvoStream& lf, int32_t version) override;
};

class MergerResourceData final : public MergerFileItemBaseData {
public:
    void Read(RuvoStream& lf, int32_t version) override;
    void Destroy() override;

    bool _isInited = false;
    int32_t _version = MERGER_RESOURCE_DATA::s_curVersion;
    std::string _extFlag;
    MergerFileItemBaseData _srcRes;
    MergerTextureData _mergerTex;
    MergerMaterialData _mergerMat;
    MergerModelData _mergerModel;
    MergerNodesData _mergerNodes;
    MergerUnMergerInfo _unmergerInfo;
};

}  // namespace LightQz
