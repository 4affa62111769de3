/*
 * Builds element definitions byte by byte and checks how they are read, stored, copied, turned
 * into text and edited. Head and ResourcePart make the leading parts of a track, Combine wraps
 * tracks and keys into one definition, and the fixture's Read puts a file header in front and
 * feeds the bytes to the resource under test. That resource lives as long as one test, so repeated
 * reads within a test work on the same set of definitions. The builders leave out the fields that
 * a given data version does not store, and the expected values change with the version
 * accordingly.
 */
#include <gmock/gmock.h>

#include "data/stream/ElementRuvoText.h"
#include "data/stream/RecordArchive.h"
#include "elements/records/CharacterRecords.h"
#include "elements/records/ElementCombineData.h"
#include "elements/records/ElementCombineResource.h"
#include "elements/records/FlightRecords.h"
#include "elements/records/ScreenRecords.h"
#include "elements/tracks/ElementTrackFactory.h"
#include "kernel/core/EngineErrors.h"
#include "runtime/core/Log.h"
#include "tests/support/Bytes.h"

namespace {

using namespace LightQz;
using runtime::Vec3;

// Both bounds are inclusive. One version beyond either end makes the load return false and log a
// message.
constexpr int kNewest = ELEMENT_GLOBAL_DATA::s_curVersion, kOldest = ELEMENT_GLOBAL_DATA::s_curCanLoadMinVer;

/// The head of a track: from 0.5 s to 120000 s, bound to the destination, child 4 of track 3, with link type 5.
Bytes Head(int type, int version = kNewest) {
    Bytes out;
    // The end time is deliberately larger than a record keeps: 120000 comes back as 99999.
    out.Text("FLAG_LOCUS").Int(type).Float(0.5, 120000).Byte(0).Int(3, 4, 5, 9).Byte(1).Byte(0);
    // Version 29 appends a set byte and version 31 a clear one, so a head of version 28 has
    // neither, one of version 30 has the first, and one of version 31 has both. The values are the
    // opposite of what a record holds when the byte is absent, which shows whether it was really
    // read.
    for (const int since : {29, 31}) {
        if (version >= since) {
            out.Byte(since == 29);
        }
    }
    return out;
}

/// The fields of a resource record, after its head.
Bytes ResourcePart(int resId, int version = kNewest) {
    Bytes out = Bytes().Int(resId).Text("fire").Byte(0);
    return version >= 30 ? out.Byte(0) : out;
}

// Builds one definition: its own fields, the counted tracks, then the keys. The default for the
// keys is a bare count of zero, and the tracks must have been built for the same version as the
// definition.
Bytes Combine(int id, const std::vector<Bytes>& tracks, const Bytes& keys = Bytes().Int(0), int version = kNewest) {
    Bytes out;
    out.Text("FLAG_COMBINE").Int(id).Text("fireball").Text("mage").Float(2.5).Byte(0).Int(7).Byte(1);
    if (version >= 32) {
        out.Byte(0);
    }
    // The length of this block depends on the version: nothing for 32, one integer for 33, four
    // flags for 34 and 35, and four flags plus a float from 36 on. A reader that takes the wrong
    // branch would find the track count at the wrong offset.
    if (version == 33) {
        out.Int(99);
    } else if (version >= 34) {
        out.Byte(1).Byte(0).Byte(0).Byte(1).Add(version >= 36 ? Bytes().Float(0.25) : Bytes());
    }
    out.Int(tracks.size());
    for (const Bytes& track : tracks) {
        out.Add(track);
    }
    return out.Add(keys);
}

class ElementData : public testing::Test {
protected:
    bool Read(const std::vector<Bytes>& combines, std::size_t cut = 0, int version = kNewest) {
        Bytes file = Bytes().Int(version).Text("extra").Int(combines.size());
        for (const Bytes& combine : combines) {
            file.Add(combine);
        }
        // Dropping bytes from the end imitates a truncated file. The counts written earlier stay
        // as they were, so the reader still expects the missing data.
        file.all.resize(file.all.size() - cut);
        RuvoStream stream = file.Stream();
        return resource.ReadFromStream(stream);
    }
    // The definition must exist, since the pointer is not checked. A wrong index or a record of
    // another type throws, because of `at` and the cast to a reference, and so ends the test
    // instead of reading a wrong object.
    template <class Record>
    const Record& Track(int id, std::size_t index) {
        return dynamic_cast<const Record&>(*resource.GetElementCombineData(id)->_listElement.at(index));
    }
    /// The binary form of a record, without the error that `Save` logs for resource records.
    static std::vector<uint8_t> Stored(ELEMENTSTREAMDATA& record) {
        RuvoStream stream(std::vector<uint8_t>(), false);
        RecordArchive archive(stream, RecordArchive::Write);
        record.Fields(archive);
        return stream.PopBuffer().Take();
    }

    runtime::Log::Capture log;
    ElementCombineResource resource{nullptr};
};

// Writes the same content in the layout of each supported version. Where a version lacks a field,
// the expectation is the value that the record has without it, for example 5.1 for the minimum
// blank time before version 36.
TEST_F(ElementData, EveryVersionIsReadWithItsOwnLayout) {
    for (int version = kOldest; version <= kNewest; ++version) {
        SCOPED_TRACE(version);
        const auto since = [version](int first, const Bytes& fields) { return version >= first ? fields : Bytes(); };
        Bytes bone = Head(1, version).Add(ResourcePart(11, version)).Float(1, 2, 3).Byte(0).Int(7).Byte(0).Int(5);
        bone.Byte(0).Add(since(27, Bytes().Byte(1).Float(0.5).Byte(1)));
        Bytes place = Head(2, version).Add(ResourcePart(11, version)).Float(1, 2, 3).Byte(1);
        place.Add(since(38, Bytes().Byte(0))).Byte(1).Float(4, 5, 6, 7, 8, 9);
        Bytes color = Head(9, version).Byte(1);
        // Before version 35 a colour track was longer, and its light value was the second float.
        // Both layouts must yield 0.75, and the bytes around it must be skipped exactly, or the
        // shake track that follows would not be found.
        version >= 35 ? color.Float(0.75)
                      : color.Float(9, 0.75).Byte(1).Short(0).Float(1, 2, 3, 4, 5, 6, 7, 8, 9, 1, 2, 3);
        const Bytes shake = Head(12, version).Float(1, 2, 3, 4, 5, 6).Add(since(28, Bytes().Byte(0)));
        const Bytes animation = Head(7, version).Int(5, 11).Float(2).Add(since(37, Bytes().Int(12)));
        // One key item with three groups of frames, of which the first two are empty. The single
        // frame of the third, at 0.5 s with the value 1, 2, 3, has to arrive in offsetFrame.
        Bytes keys = Bytes().Int(1).Text("").Byte(1);
        for (const int count : {0, 0, 1}) {
            keys.Text("").Int(7).Text("Foo").Byte(0).Int(1).Text("").Float(0, 0, 0, 0).Int(count);
        }
        keys.Text("").Float(0.5, 1, 2, 3);

        // Both definitions have the id 5. The first has no tracks, so the track checks below can
        // succeed only if the later definition replaces the earlier one.
        const Bytes first = Combine(5, {}, Bytes().Int(0), version);
        const Bytes second = Combine(5, {bone, place, color, shake, animation}, keys, version);
        ASSERT_TRUE(Read({first, second}, 0, version));
        const ELEMENTCOMBINE_DATA& data = *resource.GetElementCombineData(5);
        EXPECT_EQ(data._fLifeTime, 2.5f);
        EXPECT_EQ(data._creatNumWeight, 7);
        EXPECT_TRUE(data._bRepeat);
        EXPECT_EQ(data._bHasDisplayAnim, version < 32);
        EXPECT_EQ(data._subData._bNeedDestPosition, version >= 34);
        EXPECT_EQ(data._subData._fMinBlankTime, version >= 36 ? 0.25f : 5.1f);
        EXPECT_EQ(data._listKeys.at(0).offsetFrame._keyFrames.at(0)._value, (Vec3{1, 2, 3}));

        const auto& bind = Track<BIND_OBJECT_ELEMENTDATA>(5, 0);
        EXPECT_EQ(bind._fEndTime, 99999);
        EXPECT_EQ(bind._nLinkFlag, eEleDataLinkType::eLinkStart);
        EXPECT_EQ(bind._bRotBindSource, version >= 29);
        EXPECT_EQ(bind._bUpdateScaleEnable, version < 31);
        EXPECT_EQ(bind._bCanReplaceByClinet, version < 30);
        EXPECT_EQ(bind._object1Bone, eBoneName::eHead);
        EXPECT_EQ(bind._fScaleDelta, version >= 27 ? 0.5f : 0);
        EXPECT_EQ(Track<BIND_POSITION_ELEMENTDATA>(5, 1)._bUseCustomRotate, version < 38);
        EXPECT_EQ(Track<BIND_POSITION_ELEMENTDATA>(5, 1)._vOffsetCenterR2, (Vec3{7, 8, 9}));
        EXPECT_EQ(Track<COLOR_ELEMENTDATA>(5, 2)._lightValue, 0.75f);
        EXPECT_EQ(Track<CAMERA_EFFECT_ELEMENTDATA>(5, 3)._bIsShakeFocus, version < 28);
        EXPECT_EQ(Track<ANIMATION_ELEMENTDATA>(5, 4)._uAnimEndTime, version >= 37 ? 12 : 0);
        // The bone and the position track both refer to resource 11, and it is listed once.
        EXPECT_THAT(resource.GetElementRefResID(5), testing::ElementsAre(11));
    }
}

// Checks the stored length of each type first, then sends a changed record through the text form,
// the binary form, Clone and CloneTo, and compares the stored bytes after each.
TEST_F(ElementData, EveryRecordHasItsStoredSizeAndSurvivesBothFormsAndCopying) {
    // The stored bytes after the head, by type. A resource part has 8, a bone part 29, a position part 39.
    constexpr int kResource = 8, kBone = kResource + 29, kPlace = kResource + 39, kFlight = kBone + 8;
    constexpr int kLiner = kFlight + 55, kLiner3D = kFlight + 100;
    // Indexed by type minus one, so the order must follow the type numbers. A new type needs a new
    // entry at the end.
    const int sizes[] = {kBone,
                         kPlace,
                         kBone + 5,
                         kLiner,
                         kBone + 8,
                         13,
                         16,
                         12,
                         5,
                         24,
                         1,
                         25,
                         kLiner + 16,
                         20,
                         kBone + 28,
                         kResource + 4,
                         kResource + 4,
                         kResource + 56,
                         kResource,
                         kResource,
                         kResource,
                         kLiner3D,
                         0,
                         8,
                         kBone + 16,
                         28,
                         22,
                         kBone + 8,
                         20,
                         kBone + 33,
                         kPlace + 25,
                         kFlight + 61,
                         9,
                         kBone + 42,
                         13,
                         kLiner3D,
                         13,
                         kBone + 16,
                         kResource + 4,
                         kPlace + 5,
                         kLiner,
                         kBone,
                         kPlace,
                         kLiner};
    // The marker with its two-byte length and the type integer take 2 + 10 + 4 = 16 bytes. The
    // rest of the head takes two floats, a flag, four integers and four more flags: 8 + 1 + 16 + 4
    // = 29.
    constexpr std::size_t kTypeEnd = 16, kHead = kTypeEnd + 29;
    // The data version is static state, and no file header is read here to set it.
    ELEMENT_GLOBAL_DATA::s_dataVersion = kNewest;
    for (int type = 1; type < ElementType::kCount; ++type) {
        SCOPED_TRACE(type);
        const auto fresh = ElementTrackFactory::CreateElementData(static_cast<eElementType>(type));
        std::vector<uint8_t> bytes = Stored(*fresh);
        ASSERT_EQ(bytes.size(), kHead + sizes[type - 1]);

        // Read a record that differs from the defaults: its flags are all set, and its integers are 1.
        ElementRuvoText text;
        fresh->SaveToTxt(text);
        ElementRuvoText changed;
        // The marker and the type are copied unchanged, because the loader needs them to choose
        // the record class.
        changed.WriteString(text.ReadString());
        changed.WriteString(text.ReadString());
        for (int item = 0; text.ReadAvailable(); ++item) {
            const std::string value = text.ReadString();
            // Flags are inverted, and other items become 1, 2 or 3 by their position. Neighbouring
            // numbers therefore differ, and a copy that swaps two of them changes the stored
            // bytes.
            changed.WriteString(value == "True" ? "False" : value == "False" ? "True" : std::to_string(item % 3 + 1));
        }
        const auto record = ELEMENTDATA::LoadAndNewByStr(changed);
        // The text reader must consume exactly as many items as the writer produced.
        EXPECT_FALSE(changed.ReadAvailable());
        bytes = Stored(*record);
        // Without a real difference from the defaults, a copy that does nothing would pass the
        // comparisons below.
        EXPECT_NE(bytes, Stored(*fresh));

        RuvoStream stream(bytes, true);
        EXPECT_EQ(Stored(*ELEMENTDATA::LoadAndNew(stream)), bytes);
        EXPECT_EQ(Stored(*record->Clone()), bytes);
        record->CloneTo(fresh.get());
        EXPECT_EQ(Stored(*fresh), bytes);
    }
    ELEMENTDATA plain;
    // A copy into a record of another class must throw instead of writing a part of the fields.
    EXPECT_THROW(SOUND_ELEMENTDATA().CloneTo(&plain), runtime::NullReferenceError);
}

TEST_F(ElementData, FieldsThatAreStoredOutOfOrderReachTheirMembers) {
    // The common part of a flight record in the newest layout. The short stands for two one-byte
    // flags, and the integer 7 near the end is the source bone, which is read as eHead.
    const auto flight = [](int type) {
        Bytes out = Head(type).Add(ResourcePart(1)).Float(0, 0, 0).Byte(0).Int(8).Byte(0).Int(0).Short(0);
        return out.Float(0).Byte(0).Int(7).Float(0.5);
    };
    // The numbers are mostly distinct, so a value that lands in the wrong member shows up. In the
    // liner record 6 and 9 are the flight and lerp types, 11 is the speed and 12 the acceleration.
    ASSERT_TRUE(Read(
        {Combine(1, {flight(4).Float(0, 0, 0, 0, 0, 0).Int(6, 9).Float(11).Byte(0).Byte(1).Float(12, 1, 2, 3).Byte(0),
                     flight(32).Float(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13).Byte(0).Int(9, 1),
                     Head(14).Float(0, 1, 0, 2, 3), Head(6).Float(1).Byte(1).Float(2, 3), Head(8).Float(1, 2, 3),
                     Head(35).Float(1, 2, 3).Byte(0), Head(10).Float(1, 2, 3, 4, 5, 6),
                     Head(26).Float(1, 2, 3, 4, 5, 6).Int(7)})}));
    const auto& liner = Track<FLIGHT_LINER_ELEMENTDATA>(1, 0);
    EXPECT_EQ(std::tuple(liner._eFlightType, liner._eLerpType, liner._fSpeed, liner._fAccSpeed, liner.srcBone()),
              std::tuple(eFlightType::eDest2Dest, 9, 11, 12, eBoneName::eHead));
    // The stored flight type 9 is unknown. It is logged, and the record falls back to eSrc2Dest
    // instead of failing the load.
    const auto& special = Track<FLIGHT_SPECIAL_ELEMENTDATA>(1, 1);
    EXPECT_EQ(std::tuple(special._vRandomStartMax.z, special._fSinTime, special._fLinerAccSpeed, special._eFlightType),
              std::tuple(6, 7, 13, eFlightType::eSrc2Dest));
    EXPECT_TRUE(log.Contains("未知的飞行轨迹枚举类型！9"));
    EXPECT_EQ(Track<MOVE_ELEMENTDATA>(1, 2)._fStartSpeed, 3);
    EXPECT_EQ(Track<KNOCK_BACK_ELEMENTDATA>(1, 3)._fSpeed, 2);
    EXPECT_EQ(Track<SLOWMOTION_ELEMENTDATA>(1, 4)._fFadeIn, 2);
    EXPECT_EQ(Track<OBJECT_SCALE_ELEMENTDATA>(1, 5)._fOutScaleTime, 3);
    EXPECT_EQ(Track<AFTERIMAGE_ELEMENTDATA>(1, 6)._imgMixColor.r, 3);
    EXPECT_EQ(Track<CHARGE_ELEMENTDATA>(1, 7)._eTargetType, eLinkTargetType::eLink2Obj);
}

// Covers two kinds of failure: an unsupported version or an unknown track type returns false with
// a log entry, while data that ends too early throws.
TEST_F(ElementData, BadFilesAreReportedAndEarlierDefinitionsStay) {
    EXPECT_FALSE(Read({}, 0, kNewest + 1));
    EXPECT_TRUE(
        log.Contains("elementdata load Fail， code version is to low(" + std::to_string(kNewest) + ") data version("));
    EXPECT_FALSE(Read({}, 0, kOldest - 1));
    EXPECT_TRUE(log.Contains("elementdata load Fail， data version is to low(25) engine support min version(26）"));

    // Reading stops at the unknown type in the second definition. The first one is kept, and the
    // third is not reached.
    EXPECT_FALSE(Read({Combine(1, {}), Combine(2, {Head(45)}), Combine(3, {})}));
    EXPECT_TRUE(log.Contains("unknown type 45"));
    EXPECT_EQ(resource.AllCombines().size(), 1u);

    // The file ends right after this key count, so no key can be read.
    EXPECT_THROW(Read({Combine(1, {}, Bytes().Int(1 << 30))}), OutOfRanceError);
    // Six bytes are the four of the key count and two of the last float, so the data ends in the
    // middle of the track.
    EXPECT_THROW(Read({Combine(1, {Head(8).Float(1, 2, 3)})}, 6), OutOfRanceError);
}

// Type 11 leaves its track in the list but disabled, and type 14 stays enabled. The load as a
// whole succeeds, and the definition after it is read too.
TEST_F(ElementData, APostEffectThatDataCannotUseCostsOnlyItsOwnTrack) {
    const auto postEffect = [](int type) { return Head(39).Add(ResourcePart(0)).Int(type); };
    ASSERT_TRUE(Read({Combine(1, {postEffect(11), postEffect(14)}), Combine(2, {})}));
    EXPECT_FALSE(Track<POST_EFFECT_ELEMENTDATA>(1, 0)._bEnable);
    EXPECT_TRUE(Track<POST_EFFECT_ELEMENTDATA>(1, 1)._bEnable);
    EXPECT_TRUE(log.Contains("its post effect: 11"));
    EXPECT_EQ(resource.AllCombines().size(), 2u);
}

TEST_F(ElementData, TheTextFormDropsResourceIdsAndLifeTimes) {
    ASSERT_TRUE(Read({Combine(5, {Head(19).Add(ResourcePart(11))})}));
    const auto data = resource.GetElementCombineData(5)->Clone();
    data->_subData._fMinBlankTime = 9;
    data->_listKeys.emplace_back().scaleFrame._keyFrames = {{0.5f, {5, 5, 5}}, {0.25f, {1, 2, 3}}};
    ElementRuvoText text;
    // The file header is written by hand, because the definition's SaveToTxt adds just its own
    // items after it.
    text.SetText(std::to_string(kNewest) + ";;1;combines;0;first");
    data->SaveToTxt(text);
    text.WriteString("last");
    EXPECT_THAT(text.Text(), testing::HasSubstr(";KeyItem;0.25;1;2;3;"));

    ASSERT_TRUE(resource.ReadFromeTxt(text));
    ELEMENTCOMBINE_DATA& read = *resource.GetElementCombineData(5);
    EXPECT_EQ(read._fLifeTime, 5);
    EXPECT_EQ(read._subData._fMinBlankTime, 5.1f);
    EXPECT_EQ(Track<SPRITE_ELEMENTDATA>(5, 0)._uResID, 0);
    EXPECT_EQ(Track<SPRITE_ELEMENTDATA>(5, 0)._sResName, "fire");

    // The keys can be sorted, converted to typed keys, stored and played.
    read._listKeys[0].scaleFrame.SortKeyFrames();
    EXPECT_EQ(read._listKeys[0].scaleFrame.maxTime(), 0.5f);
    read.TransOldKeyDataToEx();
    RuvoStream stream(Stored(read._listKeysEx.at(0)), true);
    FrameKeyElementDataEx typed;
    typed.Load(stream);
    const ElementKeyTypeData list = typed._frameKeys.at(0).Clone();
    EXPECT_EQ(list._name, "缩放");
    // Scale frames hold vectors, so both of them have no float key.
    EXPECT_THAT(list.FloatKeys(), testing::ElementsAre(nullptr, nullptr));
    ElementFrameKeyBase player;
    ASSERT_TRUE(player.Init(list));
    // 0.375 s is half way between the frames at 0.25 s and 0.5 s, so 1, 2, 3 and 5, 5, 5 give 3,
    // 3.5, 4. After the last frame its value is held.
    player.UpdateCustom(0.375f);
    EXPECT_EQ(player.GetVector3Value(), (Vec3{3, 3.5f, 4}));
    player.UpdateCustom(9);
    EXPECT_EQ(player.GetVector3Value(), (Vec3{5, 5, 5}));
}

TEST_F(ElementData, ToolsCanNameTypesAndEditDefinitions) {
    EXPECT_EQ(ElementType::StringToInt("Inserve"), -1);
    EXPECT_EQ(ElementType::StringToInt("eInverseVisible"), 23);
    EXPECT_EQ(ElementType::Type2String(static_cast<eElementType>(-1)), "nullres");
    EXPECT_TRUE(ElementType::GetAllTypeString().ends_with(",SplineFly3D,"));
    EXPECT_FALSE(ElementType::Action3DContains(eElementType::eSlowMotion));

    EXPECT_TRUE(resource.TryCreateEC(1, "a", "") && resource.TryCreateEC(2, "b", ""));
    EXPECT_FALSE(resource.AddCombine(1, resource.GetElementCombineData(2)));
    // Moves definition 1 to the id 2, although that id is taken. Afterwards 1 is free and 2
    // carries the new description.
    EXPECT_TRUE(resource.RestBindEC(1, 2, "c", ""));
    EXPECT_EQ(resource.GetElementCombineData(1), nullptr);
    EXPECT_EQ(resource.GetElementCombineData(2)->_strDesc, "c");

    MOVE_ELEMENTDATA move;
    move._fEndTime = 1;
    move._fStartSpeed = 0.73456f;
    // The start speed contributes 0.73456 in one second. The sum with the acceleration's share,
    // 1.23456, is rounded to four decimals.
    EXPECT_EQ(move.GetMoveDistence(), 1.2346f);
}

}  // namespace
