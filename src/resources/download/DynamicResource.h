#pragma once

#include <span>
#include <string>
#include <vector>

#include "resources/core/ResourceManager.h"

namespace LightQz {

/// Where a dynamic resource comes from and goes to.
struct DynamicSource {
    bool http = false;
    /// The file's URL on each server, or the path of a local file alone.
    std::vector<std::string> urls{};
    /// The file that an HTTP download writes. For a local file, it is only logged.
    std::string cachePath{};
    int64_t listedSize = 0;  // of an HTTP download, in bytes; 0 if no list gives it
};

/// A file without a catalogue row, fetched by `DynamicFetches` from a local path or over HTTP. Its bytes are its
/// content. The row's extra object is the `DynamicSource`.
class DynamicResource final : public Resource {
public:
    using Resource::Resource;

    bool Compress() const override { return false; }
    bool IsLoadAssetBundle() const override { return false; }
    bool IsLoadBytes() const override { return true; }
    bool IsDynamicRes() const override { return true; }
    bool UseHttp() const override;
    /// Also true after a failed fetch, so that the resource ages and frees its id.
    bool IsLoaded() const override { return m_bIsLoaded || m_Streamdata != nullptr; }
    void ReCreateFullPath() override;
    std::string GetFullUrl() override;
    void OnLoaded(int32_t nUseData) override;
    const DynamicSource& Source() const;

    /// Takes the stream out of the resource, which then no longer closes it.
    std::shared_ptr<RuvoStream> PopStream() { return std::move(m_Streamdata); }

    /// The URL on the server in use, or "" with a warning when the list is too short. Any thread.
    static std::string CurrentUrl(std::span<const std::string> urls);

    /// The digest of the file of an HTTP fetch. It stays empty when the download failed or was stopped.
    std::string m_strMD5;
    /// Why the file of an HTTP fetch could not be stored, if that has ended the download.
    std::string m_strStorageError;

private:
    void Init() override;
    bool _LoadByCustom() override { return true; }
    void _DestoryRes() override;

    bool m_bIsLoaded = false;
    bool m_bUseHttp = false;
};

/// The manager of the dynamic resources, which also hands out their eleven ids.
class DynamicResourceManager final : public ResourceManagerOf<DynamicResource> {
public:
    DynamicResourceManager() : ResourceManagerOf(eResType::eDynamic, "dynamic_res", AutoUnload::Yes, 0) {}

    bool CanUseErrorResource() const override { return false; }
    /// Goes round the ids, starting after the last one. 0 when all are taken.
    int32_t GetFreeResId();
    bool CheckIsFree(int32_t id);

private:
    int32_t m_nLastResId = 0;
};

}  // namespace LightQz
