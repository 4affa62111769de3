#pragma once

#include "ui/core/UIWidget.h"

namespace runtime {
class SortingGroup;
}

namespace LightQz {

/// A widget without geometry. It reserves a position in its panel's drawing order for an effect, and offers a rectangle
/// for hit testing and layout.
class UIBlankWidget : public UIWidget {
public:
    bool isVisible() const override;
    bool hasVertices() const override { return true; }
    /// Passes the order to the sorting group on the node, if there is one.
    void SetOrigSortingOrder(int order) override;

    static void Describe(runtime::TypeInfo<UIBlankWidget>& type);

protected:
    void OnInit() override;

private:
    runtime::Ref<runtime::SortingGroup> m_sg;
};

}  // namespace LightQz
