#pragma once

#include <vector>

#include "runtime/scene/Node.h"
#include "ui/core/StreamDataBehaviour.h"
#include "ui/core/UIEnum.h"

namespace LightQz {

/// Makes its node reachable without a pointer. The event camera sends it the arrow keys and input fields send it Tab;
/// it then hovers a named neighbour, or the nearest navigable node in that direction.
class UIKeyNavigation : public StreamDataBehaviour {
public:
    /// The enabled components, in the order of enabling.
    static const std::vector<UIKeyNavigation*>& list();
    /// The component on the hovered node, or null.
    static UIKeyNavigation* current();
    /// Whether the node is active and has an enabled collider.
    static bool IsActive(const runtime::Node* node);
    bool isColliderEnabled() const { return Enabled() && IsActive(&GetNode()); }

    // The neighbours. Each may be null.
    runtime::Node* GetLeft() const { return GetNeighbour(onLeft, {-1, 0, 0}); }
    runtime::Node* GetRight() const { return GetNeighbour(onRight, {1, 0, 0}); }
    runtime::Node* GetUp() const { return GetNeighbour(onUp, {0, 1, 0}); }
    runtime::Node* GetDown() const { return GetNeighbour(onDown, {0, -1, 0}); }
    /// Returns the nearest navigable node within 45 degrees of a local direction. The weights scale the distances.
    runtime::Node* Get(runtime::Vec3 direction, float xWeight, float yWeight) const;
    /// Returns the centre of the node on the screen, or in the world if no event camera draws it.
    static runtime::Vec3 GetCenter(const runtime::Node& node);

    virtual void OnNavigate(int32_t key);
    virtual void OnKey(int32_t key);
    virtual void OnClick();
    void Start() override;
    static void Describe(runtime::TypeInfo<UIKeyNavigation>& type);

    /// The frame of the last key that was handled. Only one component acts in a frame.
    static inline int32_t mLastFrame = 0;

    /// The directions in which a neighbour is searched for. `eExplicit` also hides this node from the search of others.
    UIEnum::eConstraint constraint = UIEnum::eConstraint::eNone;
    runtime::Ref<runtime::Node> onUp, onDown, onLeft, onRight, onClick, onTab;
    bool startsSelected = false;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    runtime::Node* GetNeighbour(const runtime::Ref<runtime::Node>& named, runtime::Vec3 direction) const;
    runtime::Node* GetTabTarget() const;
    /// Returns false if keys are to be ignored in this frame.
    static bool ClaimFrame();

    bool mStarted = false;
};

/// The form of `UIKeyNavigation` that older UI data stores. Its neighbours are converted when it is enabled.
class UIButtonKeys : public UIKeyNavigation {
public:
    static void Describe(runtime::TypeInfo<UIButtonKeys>& type);

    runtime::Ref<UIButtonKeys> selectOnClick, selectOnUp, selectOnDown, selectOnLeft, selectOnRight;

protected:
    void OnEnable() override;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIKeyNavigation>();
