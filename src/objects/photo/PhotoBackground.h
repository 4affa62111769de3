#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "kernel/data/WorldType.h"
#include "objects/photo/PhotoStageData.h"
#include "resources/core/ResourceUse.h"
#include "runtime/core/Object.h"

namespace runtime {
class Material;
class Node;
class Texture;
}  // namespace runtime

namespace LightQz {

class ScreenQuad;

/// The background images of a photo stage. It loads the chosen one, and shows it as a rectangle in the picture that is
/// drawn before everything else in the stage's world.
class PhotoBackground {
public:
    /// The stage's data must outlive it.
    explicit PhotoBackground(const PhotoStageData& stage);
    ~PhotoBackground();
    PhotoBackground(const PhotoBackground&) = delete;
    PhotoBackground& operator=(const PhotoBackground&) = delete;

    /// Chooses an image and shows it in this world once it is loaded. -1 shows none, and any other index outside the
    /// list changes nothing.
    void Use(int32_t index, eWorldType world);
    int32_t ActiveIndex() const { return m_uActiveBackground; }
    /// Shows the image in this rectangle of the screen, in place of the one in the table.
    void SetScreenRectangle(runtime::Vec4 rectangle);
    void SetSortingOrder(int32_t order);
    /// Destroys the node and releases the images. The choice is kept.
    void Release();

    /// Null until a background has been set.
    runtime::Node* GetNode() const;

private:
    void OnImageEnded(int32_t index, bool loaded);
    void SetBackTex(runtime::Texture* texture);
    bool CreateNode();
    void ApplySettings() const;
    /// The image as "name(id)".
    std::string Describe(int32_t index) const;

    const PhotoStageData& m_stage;
    std::vector<ResourceUse> m_images;
    int32_t m_uActiveBackground = 0;
    eWorldType m_world = eWorldType::eMaxWorld;
    std::optional<runtime::Vec4> m_screenRectangle;
    int32_t m_sortingOrder = 0;

    runtime::Ref<runtime::Node> m_backgroundNode;
    runtime::Ref<runtime::Material> m_mBGMaterial;
    std::unique_ptr<ScreenQuad> m_quad;
};

}  // namespace LightQz
