#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "data/csv/CsvWrapper.h"

namespace LightQz {

/// One row of the animation table.
struct ANIMATIONDATA {
    int32_t uAnimID = 1;
    std::string strName;
    bool bLoop = false;
};

/// The table "animation": the ids, names and loop flags of all animations. Every animated object uses its static
/// lookups. The ids are expected to run from 1 without gaps.
///
/// The lookups by id are built by the first load and never change, because objects size their arrays by them.
class AnimationCsv : public CsvWrapper {
public:
    AnimationCsv() { m_bOnlyLoadCsv = false; }

    void ClearCsv() override;
    void _Save(bool bClearOldData) override;

    /// The number of rows plus 1, because no animation has the id 0.
    static int32_t GetAnimationCount();
    /// The count at the first load.
    static int32_t MaxAnimationNums();
    /// Null for an unknown name.
    static std::shared_ptr<const ANIMATIONDATA> GetAniCSV(const std::string& name);
    /// 0 for an unknown name.
    static int32_t GetAnimIndex(const std::string& name);
    static int32_t GetStandAnimIndex();
    /// Warns and returns "stand" for an id outside the table.
    static const std::string& GetAnimNameByIndex(int32_t uIdx);
    static bool IsLoop(int32_t idx);

    // Times in seconds that the game sets at run time.
    static float GetAnimationStartTime(int32_t id);
    static void SetAnimationStartTime(int32_t id, float value);
    static void SetMinAnimationTime(int32_t id, float fTime);

    /// Empties all static lookups. No animated object may exist.
    static void Reset();

protected:
    void _Load() override;

private:
    static void InitAllAnimation();
};

}  // namespace LightQz
