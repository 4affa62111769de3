#pragma once

#include <string>

#include "resources/loaders/RelatedResources.h"
#include "resources/loaders/ResourceLoaderBase.h"
#include "runtime/core/Object.h"

namespace runtime {
class Node;
}

namespace LightQz {

/// Reads a `UIFont` from the token-stream format. Whoever creates the loader owns the resulting node.
class UIFontLoader : public ResourceLoaderBase {
public:
    /// Creates the node below the resource service's font root.
    UIFontLoader(std::string resourceName, RuvoStream* stream);

    /// Adds an atlas or a font to which the record may refer. Call it before parsing.
    void SetRelatedResource(const std::shared_ptr<Resource>& resource) { m_dResourcesNeeded.Add(resource); }
    runtime::Node* GetResult() const;

protected:
    int32_t EndToken() const override { return FLAG_SINGLE_UI_END_TOKEN; }
    bool ParseAtOnce() const override { return true; }
    void _Parse(int32_t token) override;

private:
    RelatedResources m_dResourcesNeeded;
    runtime::Ref<runtime::Node> m_gUIFontObject;
};

}  // namespace LightQz
