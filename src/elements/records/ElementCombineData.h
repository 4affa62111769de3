#pragma once

#include <memory>
#include <string>
#include <vector>

#include "elements/records/ElementData.h"
#include "elements/records/ElementGlobalData.h"
#include "elements/records/FrameKeys.h"
#include "elements/records/TypedKeys.h"

namespace LightQz {

/// Tells callers which parts of a request a combine needs. The service does not check them.
class ELEMENTCOMBINE_SUB_DATA final : public CopiedRecord<ELEMENTCOMBINE_SUB_DATA> {
public:
    void Fields(RecordArchive& field) override;

    bool _bNeedSrcHandle = false, _bNeedDestHandle = false;
    bool _bNeedSrcPosition = false, _bNeedDestPosition = false;
    float _fMinBlankTime = ELEMENT_GLOBAL_DATA::s_EngineElementLimitTime;  // seconds
};

/// The definition of a combine: its track records and their keys. Every combine that plays it shares it.
class ELEMENTCOMBINE_DATA final : public ELEMENTSTREAMDATA {
public:
    void Fields(RecordArchive& field) override;
    /// Writes nothing: only the authoring tools produce the binary form.
    void Save(RuvoStream&) override {}
    /// `_listKeysEx` is not copied.
    ELEMENTSTREAMDATA* CloneTo(ELEMENTSTREAMDATA* other) const override;
    std::shared_ptr<ELEMENTCOMBINE_DATA> Clone() const;
    /// Rebuilds `_listKeysEx` from `_listKeys`.
    void TransOldKeyDataToEx();

    /// The seconds after which the combine completes even if tracks remain.
    float _fLifeTime = 5;
    /// Whether the looping tracks run until the combine is deleted.
    bool _bForeverAlive = false;
    /// Whether the combine restarts when all tracks have ended.
    bool _bRepeat = false;
    bool _bHasDisplayAnim = true;
    int32_t _uID = 0;
    std::string _strDesc, _strClass;
    /// A combine with a positive weight counts against the play limits.
    int32_t _creatNumWeight = 0;
    std::vector<std::unique_ptr<ELEMENTDATA>> _listElement;
    std::vector<FrameKeyElementData> _listKeys;  // parallel to `_listElement`
    std::vector<FrameKeyElementDataEx> _listKeysEx;
    ELEMENTCOMBINE_SUB_DATA _subData;
};

/// The caster's animation in a combine, with times in seconds.
struct ELEMENT_ANIMATION_INFO_DATA {
    /// Takes the values of the last animation record. Returns false, and changes nothing, if there is none.
    bool GetAnimationInfo(const ELEMENTCOMBINE_DATA& data);
    void Reset() { *this = {}; }

    float _fBegainTime = 5;
    float _fAttackTime = -1;
    int32_t _uAnim = 1;
    int32_t _uAnimEvent = 10;
};

}  // namespace LightQz
