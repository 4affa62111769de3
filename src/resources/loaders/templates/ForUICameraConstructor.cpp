/*
 * Reads a UI camera's settings from its record and copies them to a new camera on the master copy.
 * The fields have no tags, so `LoadData` must read them in exactly the stored order, including the
 * values it discards. A single optional field, the background colour, depends on the clear flags
 * read just before it.
 */
#include "resources/loaders/templates/ForUICameraConstructor.h"

#include "data/stream/RuvoStream.h"
#include "resources/loaders/templates/OutterScriptHelper.h"

namespace LightQz {

static const OutterScriptHelper::Entry<ForUICameraConstructor> kUICameraEntry(
    ResourceToken::FLAG_SCENENODE_UI_CAMERA_TOKEN);

bool ForUICameraConstructor::LoadData(RuvoStream& stream) {
    m_enabled = stream.ReadBool();
    stream.ReadInt();    // The camera type. The runtime has only one.
    stream.ReadFloat();  // The aspect ratio, which follows the screen instead.
    m_farClip = stream.ReadFloat();
    m_nearClip = stream.ReadFloat();
    m_hdr = stream.ReadBool();
    m_multisampling = stream.ReadBool();
    m_clearFlags = static_cast<runtime::ClearFlags>(stream.ReadInt());
    // For other clear flags the record has no colour, and reading one would swallow the depth and
    // the fields after it.
    if (m_clearFlags == runtime::ClearFlags::Color) {
        m_background = stream.ReadNativeColor();
    }
    m_depth = stream.ReadFloat();
    m_orthographic = stream.ReadBool();
    // One number serves both projections. `Instantiate` writes it to the property that
    // `m_orthographic` selects, and the other keeps the camera's default.
    m_projectionValue = stream.ReadFloat();
    stream.ReadRect();  // The viewport in pixels, which the next rectangle replaces.
    m_viewport = stream.ReadRect();
    m_cullingMask = stream.ReadUInt();
    return true;
}

runtime::Object* ForUICameraConstructor::Instantiate(runtime::Node& node, eCullLayerDefine /*layer*/,
                                                     const InstantiatedObjects& /*master*/) {
    auto* camera = node.Add<runtime::Camera>();
    camera->SetEnabled(m_enabled);
    camera->farClip = m_farClip;
    camera->nearClip = m_nearClip;
    camera->hdr = m_hdr;
    camera->multisampling = m_multisampling;
    camera->clearFlags = m_clearFlags;
    // Without a stored colour the camera keeps its own background.
    if (m_clearFlags == runtime::ClearFlags::Color) {
        camera->background = m_background;
    }
    camera->depth = m_depth;
    camera->orthographic = m_orthographic;
    (m_orthographic ? camera->orthographicSize : camera->fieldOfView) = m_projectionValue;
    camera->SetViewport(m_viewport);
    camera->cullingMask = m_cullingMask;
    return camera;
}

}  // namespace LightQz
