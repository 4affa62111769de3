/*
 * Holds the references that the features share, exchanges the body and its row when the display id
 * changes, and drops everything on destruction.
 */
#include "objects/display/features/Feature.h"

#include "objects/engine/DynamicObject.h"

namespace LightQz {

Feature::Feature(DisplayObjectQz* display, DynamicObject* body, std::shared_ptr<DISPLAYCONFIG> row,
                 ConditionBase* condition)
    : m_object(body), m_display(std::move(row)), m_con(condition), m_disyplayobject(display) {}

// The display and the condition stay as they are, since only the body and the row are exchanged.
void Feature::ResetFeatureEnd(DynamicObject* body, std::shared_ptr<DISPLAYCONFIG> row) {
    m_object = body;
    m_display = std::move(row);
}

void Feature::Destroy() {
    m_object = nullptr;
    m_display = nullptr;
    m_con = nullptr;
    m_disyplayobject = nullptr;
    LeakTracker::Destroy();
    runtime::Destroy(this);
}

void Feature::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    LeakTracker::CloneTo(other, bShallowCopy);
    if (auto* copy = dynamic_cast<Feature*>(other)) {
        copy->m_ImportantedObject = m_ImportantedObject;
    }
}

// A missing body counts as not ready.
bool Feature::IsInited() const {
    return m_object && m_object->IsInited();
}

}  // namespace LightQz
