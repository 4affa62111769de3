#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "ui/core/Replaceable.h"
#include "ui/core/UIEnum.h"
#include "ui/core/image/UISpriteData.h"

namespace runtime {
class Material;
class Texture;
}  // namespace runtime

namespace LightQz {

/// One material whose texture packs many images, and the named rectangles of those images. Sprites and bitmap fonts
/// look their images up in it. An atlas with a replacement answers every query from the last atlas of that chain.
class UIAtlas : public Replaceable<UIAtlas> {
public:
    runtime::Material* spriteMaterial() const;
    void SetspriteMaterial(runtime::Material* value);
    runtime::Texture* texture() const;
    bool premultipliedAlpha();
    /// The scale from atlas pixels to widget units.
    float pixelSize() const { return Effective().mPixelSize; }
    /// Clamps the value to 0.25..4.
    void SetpixelSize(float value);

    const std::vector<UISpriteData>& spriteList();
    void SetspriteList(std::vector<UISpriteData> value);
    /// Returns null for an unknown name. The result is valid until the list is replaced or sorted.
    const UISpriteData* GetSprite(const std::string& name);
    /// Changes whenever the sprites may have changed, and is never the same for two atlases. A copy of a sprite is up
    /// to date while the number stays the same.
    uint64_t SpriteVersion() const { return Effective().mSpriteVersion; }
    /// Returns the prefix if it is a sprite's name, and otherwise a random name that starts with it.
    std::optional<std::string> GetRandomSprite(const std::string& prefix);
    /// Shifts a sprite's rectangle in the texture, and rebuilds the widgets that draw it.
    void MoveSprite(const std::string& name, int dx, int dy);
    /// Rebuilds the name map.
    void MarkSpriteListAsChanged();
    void SortAlphabetically();
    std::vector<std::string> GetListOfSprites();
    /// Returns the name that equals `match`, or else all names that contain each of its words. Case is ignored.
    std::vector<std::string> GetListOfSprites(std::string_view match);
    std::vector<std::string> GetListOfSpritesMatch(std::string_view match) { return GetListOfSprites(match); }
    /// Converts the sprite list of an older atlas. Returns false if there is nothing to convert.
    bool Upgrade();

    static bool CheckIfRelated(const UIAtlas* a, const UIAtlas* b);
    /// Rebuilds every sprite, bitmap font and label that uses this atlas.
    void MarkAsChanged();

    static void Describe(runtime::TypeInfo<UIAtlas>& type);

private:
    friend class Replaceable<UIAtlas>;
    friend class UIAtlasLoader;

    void DropContent() { material = nullptr; }

    runtime::Ref<runtime::Material> material;
    int nMatId = -1;
    std::vector<UISpriteData> mSprites;
    float mPixelSize = 1;
    UIEnum::eCoordinates mCoordinates = UIEnum::eCoordinates::ePixels;
    std::vector<UIAtlasSprite> sprites;
    /// Whether the material uses premultiplied alpha; none until it is first asked for.
    std::optional<bool> mPMA;
    std::unordered_map<std::string, std::size_t> mSpriteIndices;
    /// The number of sprites from which the map was built.
    std::size_t mSpriteIndicesCount = 0;
    static inline uint64_t s_nSpriteVersions = 0;
    uint64_t mSpriteVersion = ++s_nSpriteVersions;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIAtlas>();
