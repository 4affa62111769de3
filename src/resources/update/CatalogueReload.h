#pragma once

#include <cstdint>
#include <memory>
#include <span>

namespace LightQz {

class Resource;
class RuvoStream;

/// Parses a loaded resource again from the bytes of a new file, and returns whether that succeeded. Throws ZlibError
/// if the resource is stored compressed and the bytes are not.
bool ReloadResource(Resource& res, std::shared_ptr<RuvoStream> stream);

/// Reloads each of the loaded resources to which the catalogue now assigns another cache file.
void ReloadPreloadedResources(std::span<const int32_t> resIds);

}  // namespace LightQz
