#pragma once

namespace LightQz {

/// Registers the pool of game events and the resource managers of the files "animevent" and "ccevent". The object
/// registry calls it when it starts.
void RegisterAnimEventAssets();

}  // namespace LightQz
