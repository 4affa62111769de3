// Material sections, read as a material file and as part of a combined template. No material or texture may be left.

#include <algorithm>

#include "fuzz/resources/SectionFuzzing.h"
#include "resources/loaders/CombineMaterialLoader.h"
#include "resources/loaders/SplitMaterialLoader.h"

static const FuzzTarget kMaterialSectionsTarget("MaterialSections", [](std::span<const uint8_t> bytes) {
    FuzzedSection input(bytes);
    const LightQz::CombineMaterialLoader::Textures textures{runtime::Texture2D::White()};
    const auto countObjects = [] {
        runtime::ObjectTable::Collect();
        return std::ssize(runtime::ObjectTable::All()) - std::ranges::count(runtime::ObjectTable::All(), nullptr);
    };
    const auto objects = countObjects();

    LightQz::SplitMaterialLoader split("material", &input.stream);
    input.Read(split);
    split.Destroy();
    LightQz::CombineMaterialLoader combined("material", &input.stream, false, textures);
    input.Read(combined);
    combined.Destroy();

    input.Require(countObjects() == objects);
});
