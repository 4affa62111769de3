/*
 * Passes each of the four attach hooks, unchanged and at once, to the display that owns the
 * feature, so a 3D display's reaction to attachments lives in the display itself.
 */
#include "objects/display/attach/AttachFeature3D.h"

#include "objects/display/DisplayObjectQz.h"

namespace LightQz {

void AttachFeature3D::OnObjectAttached(AttachInfo& info) {
    m_disyplayobject->OnObjectAttached(info);
}

void AttachFeature3D::OnObjectDettached(AttachInfo& info) {
    m_disyplayobject->OnObjectDettached(info);
}

void AttachFeature3D::OnDisplayAttached(DisplayObjectQz& child, DisplayObjectInfo& info) {
    m_disyplayobject->OnDisplayAttached(child, info);
}

void AttachFeature3D::OnDisplayDettached(DisplayObjectInfo& info) {
    m_disyplayobject->OnDisplayDettached(info);
}

}  // namespace LightQz
