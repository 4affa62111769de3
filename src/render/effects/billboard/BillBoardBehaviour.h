#pragma once

#include "kernel/core/RuvoBehaviour.h"
#include "kernel/data/ObjectTypes.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Camera;
}

namespace LightQz {

/// Turns its node's z axis against the view direction of a camera after all updates of a frame. The camera is that of
/// the world that shows the node's layer, unless a display object has chosen another. Templates carry it.
class BillBoardBehaviour : public RuvoBehaviour {
public:
    /// A camera from outside is kept until the component is disabled; any other only until the node's layer changes.
    /// Without a camera the node stays as it is.
    void SetRenderCamera(runtime::Camera* camera, bool isFromOutside);

    void LateUpdate() override;

    int GetTrueType() const override { return static_cast<int>(eOutterBehaviour::eBillBoardBehaviour); }
    void CloneTo(RuvoBehaviour* other) const override;
    RuvoBehaviour* NewEmpty() const override;
    static void Describe(runtime::TypeInfo<BillBoardBehaviour>& type);

    /// The world axis about which the node turns.
    eBillBoardAxisType m_uRotAxis = eBillBoardAxisType::eAxisAny;

protected:
    void OnEnable() override { ChooseCameraByLayer(); }
    void OnDisable() override { SetRenderCamera(nullptr, false); }

private:
    void ChooseCameraByLayer();

    runtime::Ref<runtime::Transform> m_cameraTf;
    runtime::Vec3 m_carmeraBack;  // The point that the node looks at. Only a 3D game updates it.
    int32_t m_layer = 0;          // The layer for which the camera was chosen.
    bool m_bIsOutCamera = false;
};

void Describe(runtime::TypeInfo<eBillBoardAxisType>& type);

}  // namespace LightQz
