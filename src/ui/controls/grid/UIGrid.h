#pragma once

#include "ui/controls/grid/UIChildLayout.h"

namespace LightQz {

/// Places the children of its node in cells of a fixed size, line by line. UI data creates it; scripts, drag and drop
/// and the list widgets ask it for a new layout.
class UIGrid : public UIChildLayout {
public:
    void Reposition() override;
    Children GetChildList() override;
    void SetAtRest(bool isAtRest) override;
    /// Returns null for an index outside the child list.
    runtime::Transform* GetChild(int32_t index);
    /// Returns -1 for a transform that is not in the child list.
    int32_t GetIndex(const runtime::Transform* child);
    /// Makes the transform, which may be null, a child and places all children again.
    void AddChild(runtime::Transform* child);
    void AddChildSort(runtime::Transform* child, bool /*sort*/) { AddChild(child); }
    /// Places the other children as if this one were gone. It stays a child of the node.
    bool RemoveChild(runtime::Transform* child);

    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<UIGrid>& type);

    UIEnum::eArrangement arrangement = UIEnum::eArrangement::eHorizontal;
    /// With 0 or less, all children are in one line.
    int32_t maxPerLine = 0;
    float cellWidth = 200, cellHeight = 200;
    /// Moves the children to their cells with springs.
    bool animateSmoothly = false;
    /// The older form of alphabetic sorting. The next layout converts it.
    bool sorted = false;

protected:
    /// Gives each child of the list its cell.
    virtual void ResetPosition(const Children& children);

private:
    void MoveChild(runtime::Transform& child, runtime::Vec3 position) const;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIGrid>();
