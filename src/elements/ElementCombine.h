#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "elements/ElementCombineLocation.h"
#include "elements/records/ElementCombineData.h"
#include "objects/registry/DisplayRef.h"

namespace LightQz {

class ElementTrack;

/// One playing combine. It owns a track for each enabled record of its definition, drives the tracks every frame and
/// decides when it has completed. The element service creates and destroys it.
///
/// A callback may delete the combine. Whoever causes a callback therefore holds a `shared_ptr` to the combine, which
/// keeps the tracks and the request valid until that call has returned.
class ElementCombine : public std::enable_shared_from_this<ElementCombine> {
public:
    ElementCombine(uint32_t handle, Pooled<ElementCombineLocation> location, std::shared_ptr<ELEMENTCOMBINE_DATA> data);
    ~ElementCombine();
    ElementCombine(const ElementCombine&) = delete;
    ElementCombine& operator=(const ElementCombine&) = delete;

    /// Creates and prepares the tracks. Those that end at once raise their callbacks.
    void Init();
    /// Returns true once the combine has completed. Each such call raises the end callback again.
    bool UpdateElementCombine(float fDTime);
    /// Ends the tracks. They report their end, but no hit.
    void Destroy(bool toTargetState);

    /// Called by a track for a hit or its configured hit time. Returns the result of the request's callback.
    bool OnItemElementPlayCom(int32_t selfIndex, eElementType type, eTrackCollideType collideType);
    // The state of a track's parent. An unknown index logs a warning and gives true.
    bool IsEnd(int32_t selfIndex);
    bool IsBegin(int32_t selfIndex);

    void SetVisible(bool visible);
    bool GetVisible() const { return m_visible; }
    const std::string& GetElementCombineName() const { return m_data->_strDesc; }
    ElementCombineLocation& GetLocation() const { return *m_Location; }
    /// The display object that the request named as its source or its destination when the combine was created.
    const DisplayRef& GetDisplay(bool source) const { return source ? m_source : m_destination; }
    uint32_t GetHandle() const { return m_uHandle; }
    int32_t GetWeight() const { return m_data->_creatNumWeight; }
    bool IsRepeat() const { return m_data->_bRepeat; }
    bool IsForeverAlive() const { return m_data->_bForeverAlive; }

private:
    std::span<const std::unique_ptr<ElementTrack>> Tracks() const {
        return {m_listElementTrack.data(), m_listElementTrackCount};
    }
    ElementTrack* FindTrack(int32_t selfIndex) const;
    void ApplyEndlessTime();
    void CreateTracks();
    bool OnlyWaits() const;
    bool Complete();

    uint32_t m_uHandle;
    bool m_visible = true;
    bool m_destroyed = false;
    float m_fElspTime = 0;  // unscaled seconds since the last start
    std::size_t m_nEndTrackNums = 0;
    const Pooled<ElementCombineLocation> m_Location;
    const DisplayRef m_source, m_destination;
    std::shared_ptr<ELEMENTCOMBINE_DATA> m_data;
    std::size_t m_listElementTrackCount = 0;
    std::array<std::unique_ptr<ElementTrack>, ELEMENT_GLOBAL_DATA::MAX_TRACK_NUM> m_listElementTrack;
    OnElementHitTarget m_flyHitTargetCall;
    OnElementConfigTime m_configTimeHitTargetCall;
};

}  // namespace LightQz
