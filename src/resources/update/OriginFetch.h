#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace LightQz {

class DynamicResource;

/// Downloads one file from the resource origin for an update or repair channel, through the single HTTP fetch of the
/// resource service. The owner polls it once a frame, so no answer arrives inside a start call or after the owner is
/// gone. The transport retries network failures without limit.
class OriginFetch {
public:
    enum class DefaultPort { Omit, Write };
    /// What happens to a file that is at the save path already.
    enum class Existing { Resume, Discard };

    /// The URL of a file on each configured server. `path` is relative to the catalogue folder.
    static std::vector<std::string> Urls(std::string_view path, DefaultPort port = DefaultPort::Omit);

    /// Forgets an earlier fetch and tries to start this one. Returns false if the resource service is busy, in which
    /// case `Poll` keeps trying. `listedSize` is in bytes, and 0 if no list gives it.
    bool Start(std::string savePath, std::vector<std::string> urls, Existing existing, int64_t listedSize = 0);
    /// Returns a value once, when the fetch has ended: the MD5 of the file, or "" if it is incomplete. Throws IoError
    /// once instead if the file could not be stored.
    std::optional<std::string> Poll();
    /// Called after `Poll` has returned the MD5 of a damaged file. Replaces the file by the copy of the next server, or
    /// returns false if every server has been asked. Throws IoError.
    bool FetchNextCopy();
    /// Forgets the fetch. A download that is running continues.
    void Reset();

    /// True from `Start` until `Poll` has returned the result.
    bool IsActive() const { return m_ended != nullptr; }
    /// Whether the resource service has accepted the fetch.
    bool IsDownloading() const { return m_dyRes != nullptr; }
    /// From 0 to 0.99.
    float Progress() const;

private:
    bool TryStart();

    std::string m_savePath;
    std::vector<std::string> m_vCacheUrls;
    Existing m_existing = Existing::Resume;
    int64_t m_listedSize = 0;
    std::size_t m_damagedCopies = 0;
    std::shared_ptr<DynamicResource> m_dyRes;
    std::shared_ptr<bool> m_ended;  // Shared with the callback that the resource service holds.
};

}  // namespace LightQz
