#include <gmock/gmock.h>

#include <cmath>

#include "elements/ElementLimitConfigCsv.h"
#include "tests/support/Allocations.h"
#include "tests/support/ElementFixture.h"

namespace {

using namespace LightQz;
using enum LightQz::eElementType;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

class ElementService : public ElementFixture {
protected:
    void SetUp() override { Start(); }

    /// Runs frames of 1/8 s, and returns the events with the number of their frame.
    std::vector<std::string> Timeline(int frames) {
        std::vector<std::string> timeline;
        for (int frame = 1; frame <= frames; ++frame) {
            Frames(1, 0.125);
            for (const std::string& event : TakeEvents()) {
                timeline.push_back(std::to_string(frame) + ": " + event);
            }
        }
        return timeline;
    }
    static ELEMENTDATA& AddChild(int id, int parent, eEleDataLinkType link, float begin, float end) {
        ELEMENTDATA& child = AddTrack(id, eSlowMotion, begin, end);
        child._nParentIndex = parent;
        child._nLinkFlag = link;
        return child;
    }
};

TEST_F(ElementService, HandlesAreReusedLastFreedFirstAndRunOutAt255) {
    AddTrack(1, eSlowMotion);
    EXPECT_EQ(Play(Request(0)), 0u);
    EXPECT_EQ(Play(Request(9)), 0u);
    EXPECT_TRUE(log.Contains("ElementData can not find ID:9"));
    ElementCombineLocation& lost = Request(1);
    lost._vDestPos.x = NAN;
    EXPECT_EQ(Play(lost), 0u);

    for (uint32_t handle = 1; handle <= 255; ++handle) {
        ASSERT_EQ(Play(Request(1), handle != 7), handle);
    }
    EXPECT_EQ(Play(Request(1)), 0u);
    EXPECT_TRUE(log.Contains("out of rance ElementCombine total numbers255"));

    const uint64_t serial = Elements().GetSerial(5);
    for (const uint32_t handle : {3u, 5u, 5u, 0u, 256u, 999u}) {
        Elements()._DeleteElementCombine(handle, true);
    }
    EXPECT_EQ(Play(Request(1)), 5u);
    EXPECT_EQ(Play(Request(1)), 3u);
    EXPECT_NE(Elements().GetSerial(5), serial);

    // A combine that is not deleted automatically stays, and reports its end in every frame.
    Elements()._ClearAllElementCombine(false, true);
    TakeEvents();
    EXPECT_THAT(Timeline(9), ElementsAre("8: end 0", "8: done", "9: done"));
    Elements()._ClearAllElementCombine(true, true);
    EXPECT_FALSE(IsPlaying(7));
}

TEST_F(ElementService, TracksFollowTheirTimesAndTheirParents) {
    using enum eEleDataLinkType;
    AddTrack(1, eSlowMotion, 0.25f, 0.5f)._nBeAttackTime = 9;
    AddChild(1, 0, eLinkStart, 3, 3.25f)._nBeAttackTime = 3;  // It starts when its parent ends, and keeps its duration.
    AddChild(1, 0, eLinkEnd, 3, 0.375f);                      // It starts with its parent, and keeps its end.
    AddTrack(1, eSlowMotion)._bEnable = false;
    Play(Request(1));
    EXPECT_THAT(Timeline(7), ElementsAre("3: time 0", "3: end 2", "4: end 0", "5: time 1", "6: end 1", "6: done"));

    // Without a link, or in a cycle, a child never starts, and only the life time ends the combine.
    AddChild(2, 1, eLinkEnd, 0, 0.1f);
    AddChild(2, 0, eLinkEnd, 0, 0.1f);
    AddChild(2, 0, eEleDataLinkType::eNone, 0, 0.1f);
    AddChild(2, 77, eLinkStart, 0, 0.125f);
    Definition(2)._fLifeTime = 0.5f;
    Play(Request(2));
    EXPECT_THAT(Timeline(4), ElementsAre("2: end 3", "4: done", "4: end 0", "4: end 1", "4: end 2"));
    EXPECT_TRUE(log.Contains("element Index is Invalild + 77"));

    AddTrack(3, eSlowMotion, 0, 0.125f);
    AddChild(3, 0, eEleDataLinkType::eNone, 0, 0.1f);
    Definition(3)._fLifeTime = 0.5f;
    Play(Request(3));
    EXPECT_THAT(Timeline(4), ElementsAre("2: end 0", "4: done", "4: end 1"));
}

TEST_F(ElementService, LongFramesReportTheHitsUpToTheEndOfTheirTracks) {
    AddTrack(1, eSlowMotion, 0, 0.3f)._nBeAttackTime = 6;   // It lies before the end,
    AddTrack(1, eSlowMotion, 0, 0.4f)._nBeAttackTime = 12;  // at the end,
    AddTrack(1, eSlowMotion, 0, 0.4f)._nBeAttackTime = 13;  // or after it.
    for (const double firstFrame : {0.125, 1.0}) {
        Play(Request(1));
        Frames(1, firstFrame);
        Frames(2, 1);
        EXPECT_THAT(TakeEvents(), UnorderedElementsAre("time 0", "time 1", "end 0", "end 1", "end 2", "done"));
    }
}

TEST_F(ElementService, ARequestScalesAndShiftsTheTimes) {
    AddTrack(1, eSlowMotion, 0, 0.5f);
    AddTrack(1, eSlowMotion, 0, 0.5f)._bUpdateScaleEnable = false;
    AddTrack(1, eHide, 0, 0.5f)._bUpdateScaleEnable = false;  // Unitised time delays it by one animation frame.
    AddTrack(1, eSlowMotion, 0, 0.25f);                       // The request cuts all of its time away.
    ElementCombineLocation& request = Request(1);
    request._fElementUpdateScaleFactor = 0.5f;
    request._bUnitizationTime = true;
    request._fReduceBlankTime = 0.25f;
    Play(request);
    EXPECT_THAT(TakeEvents(), ElementsAre("end 3"));
    EXPECT_TRUE(log.Contains("减少空白关键帧时间异常，轨迹时长:0.25 < 减少空间帧时间:0.25"));
    EXPECT_THAT(Timeline(4), ElementsAre("2: end 1", "3: end 2", "4: end 0", "4: done"));
}

TEST_F(ElementService, CombinesRepeatLiveForeverOrHaveTooManyTracks) {
    AddTrack(1, eSlowMotion, 0, 0.25f)._nBeAttackTime = 1;
    Definition(1)._bRepeat = true;
    Definition(1)._fLifeTime = 0.1f;
    Play(Request(1));
    EXPECT_THAT(Timeline(4), ElementsAre("1: time 0", "2: end 0", "3: time 0", "4: end 0"));
    Elements()._ClearAllElementCombine(true, true);

    AddTrack(2, eAttachPos, 0, 0.25f);
    Definition(2)._bForeverAlive = true;
    const uint32_t forever = Play(Request(2));
    Frames(4, 2);
    Frames(2, 100000);
    ASSERT_EQ(Effects().size(), 1u);
    Elements().SetElementVisible(forever, false);
    EXPECT_FALSE(Effects()[0]->IsActive() || Elements().GetElementVisible(forever));
    Elements()._DeleteElementCombine(forever, true);
    EXPECT_THAT(Effects(), IsEmpty());

    for (int i = 0; i < 14; ++i) {
        AddTrack(3, eAttachPos);
    }
    Definition(3)._listKeys.clear();
    Play(Request(3));
    Frames(2);
    EXPECT_EQ(Effects().size(), 12u);
    EXPECT_TRUE(log.Contains("more than 12 enabled tracks"));
}

TEST_F(ElementService, TracksThatCannotPlayDoNotKeepTheirCombineAlive) {
    AddTrack(1, eSlowMotion, 0, 0.25f);
    AddTrack(1, eCharge, 0.125f);
    AddTrack(1, eFly, 0.125f);
    AddChild(1, 2, eEleDataLinkType::eLinkEnd, 0, 1);  // The flight that it waits for never starts.
    for (const bool repeats : {false, true}) {
        Definition(1)._bRepeat = repeats;
        ElementCombineLocation& request = Request(1);
        request._vDestPos = {};    // The charge begins at its end,
        request._uHandleDest = 0;  // and the flight has no target.
        Play(request);
        std::vector<std::string> expected{"1: hit 2", "1: end 2", "1: hit 1", "1: end 1", "2: end 0"};
        if (!repeats) {  // A repeating combine waits, because it would report the hits again in every frame.
            expected.insert(expected.end(), {"3: done", "3: end 3"});
        }
        EXPECT_EQ(Timeline(9), expected);
    }
}

TEST_F(ElementService, WhatFollowsAFlightWithoutATargetKeepsItsTime) {
    AddTrack(1, eSlowMotion, 0, 0.25f);
    ELEMENTDATA& flight = AddTrack(1, eFly);
    flight._nParentIndex = 0;
    flight._nLinkFlag = eEleDataLinkType::eLinkStart;
    AddChild(1, 1, eEleDataLinkType::eLinkEnd, 0, 0.5f);
    AddChild(1, 2, eEleDataLinkType::eLinkStart, 0, 0.25f);
    ElementCombineLocation& request = Request(1);
    request._uHandleDest = 0;
    Play(request);
    EXPECT_THAT(Timeline(9), ElementsAre("1: hit 1", "1: end 1", "2: end 0", "4: end 2", "6: end 3", "6: done"));
}

TEST_F(ElementService, ARefusedHitEndsTheChildrenAndADeletedCombineReportsNoHit) {
    AddTrack(1, eFly);
    AddChild(1, 0, eEleDataLinkType::eLinkStart, 0, 1);
    ElementCombineLocation& request = Request(1);
    request._ElementHitTarget = [](uint32_t, ElementCombineLocation&, int32_t, eElementType) { return false; };
    Play(request);
    FramesUntil([this] { return !events.empty(); });
    EXPECT_THAT(TakeEvents(), ElementsAre("end 1", "end 0"));

    Elements()._DeleteElementCombine(Play(Request(1)), true);
    EXPECT_THAT(TakeEvents(), ElementsAre("end 0", "end 1"));
}

TEST_F(ElementService, CombinesBeyondTheLimitsShowNothingButStillHit) {
    const auto table = CsvWrapperManager::Inst->GetCsv<ElementLimitConfigCsv>(eAllCSV::eElementInfo);
    for (const int id : {1, 2}) {
        AddTrack(id, eFly, 0.5f);
        Definition(id)._creatNumWeight = 1;
        table->Add(std::make_shared<ELEMENTITEMLIMITDATA>(ELEMENTITEMLIMITDATA{id, "", 2, 5}));
    }
    Elements()._SetElementGroupLimit(5, 3);
    const auto isLimited = [this](int id, auto change) {
        ElementCombineLocation& request = Request(id);
        change(request);
        Play(request);
        return request._bIsLimitState;
    };
    const auto plain = [](ElementCombineLocation&) {};
    EXPECT_FALSE(isLimited(1, plain) || isLimited(1, plain) || isLimited(2, plain));
    EXPECT_TRUE(isLimited(1, plain));  // by its own limit
    EXPECT_TRUE(isLimited(2, plain));  // by its group, and yet counted
    EXPECT_FALSE(isLimited(1, [](auto& request) { request._ImportElementCombine = true; }));
    EXPECT_FALSE(isLimited(1, [](auto& request) { request._WorldType = eWorldType::eCutSceneWorld; }));
    ELEMENT_PLAY_INFO info;
    ASSERT_TRUE(Elements()._GetCurrentElementPlayInfo(info, false));
    EXPECT_EQ(std::tuple(info.CreatWeightCount, info.itemInfo[1]->_hasCreatNum, info.groupInfo[0]->_hasCreatNum),
              std::tuple(7, 2, 3));
    Elements()._ClearAllElementCombine(true, true);
    EXPECT_EQ(info.itemInfo[0]->_hasCreatNum + info.itemInfo[1]->_hasCreatNum + info.groupInfo[0]->_hasCreatNum, 0);
    TakeEvents();

    const runtime::ScopedAssign weightLimit(EngineQualitySet::s_MaxTheSameTimeElementCombineNums, 0);
    EXPECT_TRUE(isLimited(1, plain));
    EXPECT_THAT(Timeline(6), IsEmpty());
    EXPECT_THAT(Effects(), IsEmpty());
    EXPECT_THAT(Timeline(1), ElementsAre("1: hit 0", "1: end 0", "1: done"));
}

TEST_F(ElementService, ARequestWithMissingResourcesRaisesItsCallbacksInTheNextUpdate) {
    AddTrack(1, eAniamtion)._nBeAttackTime = 6;
    AddTrack(1, eFly)._nSelfIndex = 8;
    Registry().DeleteDisplayObject(caster);
    ElementCombineLocation& request = Request(1);
    request._SrcSkillAnimEventEnd = [this](const runtime::Value&, int32_t) {
        events.push_back("animation");
        EXPECT_EQ(Play(Request(1)), 256u);
    };
    EXPECT_EQ(Play(request), 256u);
    EXPECT_THAT(Timeline(3), ElementsAre("1: time 0", "1: animation", "1: end 0", "1: hit 1", "1: end 1", "1: done",
                                         "2: time 0", "2: end 0", "2: hit 1", "2: end 1", "2: done"));
}

TEST_F(ElementService, AnEffectOfTheExtraPackPlaysAsSoonAsThePackIsInstalled) {
    for (const int id : {1, 2}) {
        AddTrack<RESOURCE_ELEMENTDATA>(id, eAttachPos)._uResID = 999;
        Definition(id)._bHasDisplayAnim = false;
    }
    const runtime::ScopedAssign hasPack(GlobalConfig::s_bHasExtraPack, true);
    const runtime::ScopedAssign installed(GlobalConfig::s_bExtraPackDownloaded, false);
    EXPECT_EQ(Play(Request(1)), 256u);
    GlobalConfig::s_bExtraPackDownloaded = true;
    EXPECT_LT(Play(Request(1)), 256u);
    ElementCombineLocation& replaced = Request(2);
    replaced._sBindPosResName = "spark";
    EXPECT_LT(Play(replaced), 256u);

    // What has been found is not searched again.
    GlobalConfig::s_bExtraPackDownloaded = false;
    EXPECT_LT(Play(Request(1)), 256u);
    EXPECT_EQ(Play(Request(2)), 256u);
}

TEST_F(ElementService, EveryCallbackMayDeleteItsOwnCombineAndPlayAnother) {
    AddTrack(1, eAttachPos, 0, 0.1f)._nBeAttackTime = 1;
    AddTrack(1, eFly);
    AddTrack(1, eLightingBolt, 0, 2);
    AddTrack(2, eSlowMotion, 0, 99);
    for (const bool targetDies : {false, true}) {
        for (int victim = 0; victim < 6; ++victim) {
            SCOPED_TRACE(victim);
            int calls = 0;
            uint32_t successor = 0;
            const auto react = [&](ElementCombineLocation& request) {
                if (calls++ == victim) {
                    Elements()._DeleteElementCombine(request._uHandleID, true);
                    successor = Play(Request(2));
                }
                return true;
            };
            ElementCombineLocation& request = Request(1);
            request._ElementHitTarget = request._ElementConfigTimeHitTarget =
                [&](uint32_t, ElementCombineLocation& self, int32_t, eElementType) { return react(self); };
            request._ElementItemTrackEnd = [&](int32_t, ElementCombineLocation& self, eElementType) { react(self); };
            request._ElementCombineEnd = [&](ElementCombineLocation& self) { react(self); };
            Play(request);
            Frames(4, 0.05);
            if (targetDies) {
                Registry().DeleteDisplayObject(std::exchange(target, CreateDisplay(kHero, {0, 10})));
            }
            Frames(40, 0.05);
            EXPECT_TRUE(IsPlaying(successor));
            EXPECT_THAT(Effects(), IsEmpty());
            Elements()._ClearAllElementCombine(true, true);
        }
    }
}

TEST_F(ElementService, AFrameOfFlightsDoesNotAllocate) {
    for (const eElementType type :
         {eFly, eLinerFly3D, eSplineFly, eSplineFly3D, eSpecialFly, eLightingBolt, eRandomFly}) {
        AddTrack(1, type, 0, 4);
    }
    Play(Request(1));
    Frames(4);
    const Allocations allocations;
    Elements().SingletonUpdate(0, 0.02f);
    EXPECT_EQ(allocations.Count(), 0);
}

}  // namespace
