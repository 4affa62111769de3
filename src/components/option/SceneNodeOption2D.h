#pragma once

#include "components/option/SceneNodeOption.h"

namespace runtime {
class SortingGroup;
}

namespace LightQz {

/// The option component of objects in 2D games. It sorts the object's renderers as one group and builds the node's 2D
/// collider from a shape record.
class SceneNodeOption2D : public SceneNodeOption {
public:
    /// A root gets a sorting group. Only one that exists already takes the `UseSortingGroup` setting.
    void SetIsRoot(bool value) override;
    void UseSortingGroup(bool bUse) override;
    /// The first call finds or adds the sorting group of the node, without enabling or disabling it.
    void CheckSortingGroup();
    /// Returns null before the component is made a root and before `CheckSortingGroup`.
    runtime::SortingGroup* GetSortingGroup() const;
    /// Null removes the collider and the rigid body.
    void SetCollider(const ColliderShapeParamsBase* params) override;

    static void Describe(runtime::TypeInfo<SceneNodeOption2D>& type);

private:
    runtime::Ref<runtime::SortingGroup> _sg;
    bool m_bHasSortingGroup = false;
    bool m_bUseSortingGroup = true;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::SceneNodeOption2D>();
