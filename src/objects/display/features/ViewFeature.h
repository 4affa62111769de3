#pragma once

#include "objects/display/features/Feature.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Node;
}

namespace LightQz {

/// Shows the view range of a display of the ball game as a disc with a soft edge. The disc is a node below the body,
/// on a layer of its own; all discs share one mesh, and their nodes are pooled.
class ViewFeature final : public Feature {
public:
    using Feature::Feature;

    /// The disc is inactive at first.
    bool InitSelf() override;
    void Update(double fTime, float fDTime) override;
    void ResetFeatureEnd(DynamicObject* body, std::shared_ptr<DISPLAYCONFIG> row) override;
    void Destroy() override;
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;

    void SetActive(bool active);
    /// `viewSize` is the distance from the display's edge to the disc's, and `fadeSize` the width of the soft edge.
    void UpdateViewSize(float viewSize, float fadeSize);
    runtime::Node* GetViewObject() const;

private:
    static runtime::Node* _CreateViewObject();
    void SendParam();

    runtime::Ref<runtime::Node> m_ViewObject;
    bool m_bHasAttached = false;  // The disc has been fitted to the body.
    float m_ViewSize = 1, m_FadeSize = 0.5f;
    runtime::Vec4 m_Param;
};

}  // namespace LightQz
