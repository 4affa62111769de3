#pragma once

#include <cstdint>
#include <string>

#include "resources/core/ResourceUse.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Texture2D;
}

namespace LightQz {

class RecordArchive;
class RuvoStream;

/// The ranges within which the quads of one kind of grass vary.
struct DetailLook {
    float m_minWidth = 0, m_maxWidth = 0, m_minHeight = 0, m_maxHeight = 0;
    float m_noiseSpread = 0;  // The largest step from one quad to the next.
    float m_bendFactor = 0;   // Only stored.
    runtime::Color m_cHealthyColor, m_cDryColor;
    int32_t m_renderMode = 0;  // Only stored.
};

/// A kind of grass as the exporter takes it from a terrain.
struct DetailSource : DetailLook {
    runtime::Ref<runtime::Texture2D> texture;
};

/// Base of the stored kinds of grass: the texture, and a random walk that lets size and colour drift from quad to quad.
class DetailPrototype : public DetailLook {
public:
    /// For the exporter. The texture's id is looked up in the catalogue by its name.
    void SetData(const DetailSource& source);
    /// Restarts the walk at random values.
    void InitData();

    // Each call takes one step.
    float GetWidth() { return Step(m_lastWidth, m_minWidth, m_maxWidth); }
    float GetHeight() { return Step(m_lastHeight, m_minHeight, m_maxHeight); }
    runtime::Color GetColor();

    /// Null until the texture has loaded.
    runtime::Texture2D* GrassTexture();
    /// Whether the texture has loaded or failed.
    bool HasTextureEnded() const { return m_rTexResource.HasEnded(); }
    bool HasTexture() const { return m_rTexResource.IsLoaded(); }
    /// The name of the texture if there is one, otherwise the stored name.
    const std::string& GrassTextureName() const;
    /// Requests the texture, provided that the engine has started.
    void OnDataLoaded();
    void Unload();

    std::string m_textureName;
    int32_t m_textureId = 0;

private:
    float Step(float& value, float min, float max) const;

    runtime::Ref<runtime::Texture2D> m_prototypeTexture;
    ResourceUse m_rTexResource;
    float m_lastWidth = 0, m_lastHeight = 0;
    float m_colorAlpha = 0;  // From 0 for healthy to 1 for dry.
};

/// The form in which the plant block stores a kind of grass.
class DetailPrototypeQz final : public DetailPrototype {
public:
    static constexpr uint32_t kMinSize = 66;
    /// Writing takes the id that the catalogue has for the texture's name. Reading requests the texture.
    void Fields(RecordArchive& field);
};

/// The stand-alone form, without bend factor and render mode. Versions up to 3 have no texture id.
class SceneDetailPrototype final : public DetailPrototype {
public:
    void ReadBlockData(RuvoStream& stream, int32_t version);
};

}  // namespace LightQz
