/*
 * Loads effects whose many children are merged into a few objects, and animates them by rewriting
 * per-child arrays in the materials. `Read` fills the objects first, because the animation,
 * transform and texture sections refer to them by index. `InitCombineMat` then sends all arrays to
 * the materials, after which `UpdateCombinedObject` evaluates the controllers for a time and sends
 * the arrays that changed. The two steps communicate through the `needUpdate` flags:
 * `UpdateKeyFrame` sets them and `UpdateMaterial` clears them. The animated values live in this
 * object, so players that share it also share its arrays and flags.
 */
#include "data/anim/EffectCombineDataBeta.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "data/anim/AnimationEnums.h"
#include "data/shader/StaticMeshShaderConfig.h"
#include "data/stream/ReadCount.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Numbers.h"

namespace LightQz {

using runtime::Mat4;
using runtime::Vec4;

namespace {

// Minimum stored sizes of the records, in bytes.
constexpr uint32_t kObjectSize = 10;
constexpr uint32_t kControllerSize = 9;
// The kind, two skipped numbers, the key count and the target count, 4 bytes each.
constexpr uint32_t kMergedCurveSize = 20;
constexpr uint32_t kMergedKeySize = 16;
constexpr uint32_t kTransformsSize = 8;
constexpr uint32_t kMatrixSize = 64;
constexpr uint32_t kTargetSize = 8;
// Two indices (8), a matrix (64), two vectors (32), two floats (8) and the queue (4) make 116. A
// second layer adds 32 more, which a minimum must not count.
constexpr uint32_t kChildSize = 116;
constexpr uint32_t kTextureGroupSize = 8;
// One vector and one mode; a second layer doubles this.
constexpr uint32_t kTextureSize = 20;

/// Children without stored values take no bytes, so the child count cannot be checked against the block's size alone.
/// This limit, far above the size of a shader's arrays, keeps a corrupt count from allocating gigabytes.
constexpr int64_t kMaxUndescribedChildren = 65536;

Mat4 ReadMatrix(RuvoStream& lf) {
    Mat4 matrix;
    for (float& number : matrix.m) {  // in column-major order
        number = lf.ReadFloat();
    }
    return matrix;
}

/// The number of curves of a scale, rotation or position. They are not played: the baked matrices contain their effect.
constexpr std::size_t kMovement = 3;

/// Returns the number of curves that form a value of this kind.
std::size_t CurvesOf(eAnimKeyFrameType kind) {
    // `UpdateKeyFrame` steps through the curve list by these counts, so a wrong count shifts all
    // later groups of the controller.
    switch (kind) {
        case eAnimKeyFrameType::eScale:
        case eAnimKeyFrameType::eRotate:
        case eAnimKeyFrameType::eTransform: return kMovement;  // the position
        case eAnimKeyFrameType::eColor:
        case eAnimKeyFrameType::eUV:
        case eAnimKeyFrameType::eUV2:
        case eAnimKeyFrameType::eUVSpeed: return 4;
        default: return 1;
    }
}

}  // namespace

// All arrays get one element per child, so a checked child index is valid in each of them. This
// includes the second layer's arrays, which are sized even if the material has no such layer.
EffectCombineDataBeta::MergedObject::MergedObject(int32_t childNum, int32_t materialId)
    : hasSecondLayer(StaticMeshShaderConfig::MaterialIsUVShader(materialId)) {
    for (auto* vectors : {&arrMatrixRow0, &arrMatrixRow1, &arrMatrixRow2, &arrCol, &arrUVTrans1, &arrUVTrans2,
                          &arrScroll, &uvTransform1, &uvTransform2, &sampleMode}) {
        vectors->resize(childNum);
    }
    for (auto* numbers : {&arrMultiplier, &arrVisable, &arrShowResult}) {
        numbers->resize(childNum);
    }
}

// Reading ---------------------------------------------------------------------------------------------------------

void EffectCombineDataBeta::Read(RuvoStream& lf, int32_t) {
    StaticMeshShaderConfig::InitCombineEffectPropertyID();
    objects_.clear();
    m_listController.clear();
    try {
        ReadObjects(lf);
        m_bHaveAnimator = lf.ReadBool();
        if (m_bHaveAnimator) {
            CollectAnimationData(lf);
        }
        CollectTransformData(lf);
        CollectTextureData(lf);
    } catch (const OutOfRanceError& error) {
        LDebug::Error("The data of a merged effect is damaged: ", error.what());
        // Partly read data must not be played. Without objects `InitCombineMat` returns false, and
        // without the animator flag `UpdateCombinedObject` does nothing.
        objects_.clear();
        m_listController.clear();
        m_bHaveAnimator = false;
    }
}

void EffectCombineDataBeta::ReadObjects(RuvoStream& lf) {
    combineObjectNum = 0;  // stays 0 if the header is damaged: callers size arrays by it
    const int32_t count = ReadCountOrZero(lf, kObjectSize);
    // The sizes are collected and checked before any object is created, so a corrupt count throws
    // before its arrays are allocated.
    std::vector<std::pair<int32_t, int32_t>> sizes;  // children, material
    int64_t children = 0;
    for (int32_t i = 0; i < count; ++i) {
        lf.ReadString();  // a name
        const int32_t childNum = lf.ReadInt();
        const int32_t materialId = lf.ReadInt();
        sizes.emplace_back(childNum, materialId);
        // The sum has 64 bits, so large 32-bit counts cannot overflow it before the check.
        children += childNum;
        // For a block of 1,000 bytes the limit is 65,536 children in total; one more throws.
        if (childNum < 0 || children > std::max<int64_t>(lf.Length(), kMaxUndescribedChildren)) {
            throw OutOfRanceError("子物体数量");
        }
    }
    combineObjectNum = count;
    objects_.reserve(count);
    for (const auto& [childNum, materialId] : sizes) {
        objects_.emplace_back(childNum, materialId);
    }
}

void EffectCombineDataBeta::CollectAnimationData(RuvoStream& lf) {
    const int32_t count = ReadCountOrZero(lf, kControllerSize);
    m_listController.resize(count);
    for (InnerAnimationController& controller : m_listController) {
        // The wrap mode comes first in the data and is needed by `ReadCurve`, since the stored
        // curves have none of their own.
        controller.warpMode = WrapModeFunc::IntToType(lf.ReadInt());
        controller.arrCurveSet.resize(ReadCount(lf, kMergedCurveSize));
        for (ANIMCURVEESET& curve : controller.arrCurveSet) {
            ReadCurve(lf, controller.warpMode, curve);
        }
        ReadInterpolateTransData(lf, controller);
    }
}

void EffectCombineDataBeta::ReadCurve(RuvoStream& lf, runtime::WrapMode wrapMode, ANIMCURVEESET& curve) const {
    curve.propetryId = static_cast<eAnimKeyFrameType>(lf.ReadInt());
    // Two stored numbers are not used, but must be consumed to reach the key count.
    lf.ReadInt();
    lf.ReadInt();
    std::vector<runtime::CurveKey> keys(ReadCount(lf, kMergedKeySize));
    for (runtime::CurveKey& key : keys) {
        key.time = lf.ReadFloat();
        key.value = lf.ReadFloat();
        key.inTangent = lf.ReadFloat();
        key.outTangent = lf.ReadFloat();
    }
    // Just four fields are stored per key; the weights keep the defaults of `CurveKey`.
    curve.animCurve.SetKeys(std::move(keys));
    curve.animCurve.before = wrapMode;
    curve.animCurve.after = wrapMode;
    curve.targets = ReadTargets(lf);
}

void EffectCombineDataBeta::ReadInterpolateTransData(RuvoStream& lf, InnerAnimationController& controller) const {
    if (!lf.ReadBool()) {
        return;
    }
    controller.arrTransSet.resize(ReadCountOrZero(lf, kTransformsSize));
    for (ANIMTRANSSET& transforms : controller.arrTransSet) {
        transforms.arrTransMatrix.resize(ReadCount(lf, kMatrixSize));
        for (Mat4& matrix : transforms.arrTransMatrix) {
            matrix = ReadMatrix(lf);
        }
        transforms.targets = ReadTargets(lf);
    }
    // The first set defines the loop length for all sets of the controller. A length of 0 turns
    // the wrapping off in `TransfromInterpolationUpdate`.
    if (!controller.arrTransSet.empty()) {
        controller.m_nAnimClipLen = static_cast<int32_t>(controller.arrTransSet.front().arrTransMatrix.size());
    }
}

void EffectCombineDataBeta::CollectTransformData(RuvoStream& lf) {
    // The spelling of this marker is part of the format and must match the data exactly.
    if (lf.ReadString() != "Tranform") {
        LDebug::Log("wrong data");
        return;
    }
    const int32_t count = ReadCountOrZero(lf, kChildSize);
    for (int32_t i = 0; i < count; ++i) {
        // `ReadChild` has checked both indices, so the array accesses below stay in range.
        const auto [k, c] = ReadChild(lf);
        MergedObject& object = objects_[k];
        const Mat4 matrix = ReadMatrix(lf);
        // The fourth row is not kept, as the shader arrays hold three rows per child.
        object.arrMatrixRow0[c] = matrix.Row(0);
        object.arrMatrixRow1[c] = matrix.Row(1);
        object.arrMatrixRow2[c] = matrix.Row(2);
        object.arrUVTrans1[c] = lf.ReadVector4();
        object.arrCol[c] = lf.ReadVector4();
        object.arrMultiplier[c] = lf.ReadFloat();
        object.arrVisable[c] = lf.ReadFloat();
        // The shader gets the product: a multiplier of 0.8 with a visibility of 0 gives 0.
        object.arrShowResult[c] = object.arrMultiplier[c] * object.arrVisable[c];
        // Children can only lower the queue of their merged object. The number is read in any
        // case, which keeps the stream in step.
        object.renderQueue = std::min(object.renderQueue, lf.ReadInt());
        // These vectors are stored only for materials with a second layer; reading them for others
        // would shift everything that follows.
        if (object.hasSecondLayer) {
            object.arrScroll[c] = lf.ReadVector4();
            object.arrUVTrans2[c] = lf.ReadVector4();
        }
    }
}

void EffectCombineDataBeta::CollectTextureData(RuvoStream& lf) {
    const int32_t groups = ReadCountOrZero(lf, kTextureGroupSize);
    for (int32_t i = 0; i < groups; ++i) {
        const int32_t k = lf.ReadInt();
        const int32_t count = ReadCountOrZero(lf, kTextureSize);
        // The index must be tested before `objects_[k]` is evaluated. A group may describe fewer
        // children than the object has, but not more.
        if (k < 0 || k >= combineObjectNum || count > static_cast<int32_t>(objects_[k].sampleMode.size())) {
            throw OutOfRanceError("合并物体索引");
        }
        MergedObject& object = objects_[k];
        // The entries carry no child index: entry j belongs to child j.
        for (int32_t j = 0; j < count; ++j) {
            object.uvTransform1[j] = lf.ReadVector4();
            const auto mode1 = static_cast<float>(lf.ReadInt());
            // The mode becomes a pair of complementary factors: 0 gives (1, 0) and 1 gives (0, 1).
            // The second layer uses z and w in the same way.
            object.sampleMode[j] = {1 - mode1, mode1, 0, 0};
            if (object.hasSecondLayer) {
                object.uvTransform2[j] = lf.ReadVector4();
                const auto mode2 = static_cast<float>(lf.ReadInt());
                object.sampleMode[j].z = 1 - mode2;
                object.sampleMode[j].w = mode2;
            }
        }
    }
}

MergedChild EffectCombineDataBeta::ReadChild(RuvoStream& lf) const {
    const int32_t combineId = lf.ReadInt();
    const int32_t objectId = lf.ReadInt();
    // The object index is tested first, because the size of the child arrays is taken from that
    // object.
    if (combineId < 0 || combineId >= combineObjectNum || objectId < 0 ||
        objectId >= static_cast<int32_t>(objects_[combineId].arrCol.size())) {
        throw OutOfRanceError("合并物体索引");
    }
    return {combineId, objectId};
}

std::vector<MergedChild> EffectCombineDataBeta::ReadTargets(RuvoStream& lf) const {
    std::vector<MergedChild> targets(ReadCountOrZero(lf, kTargetSize));
    for (MergedChild& target : targets) {
        target = ReadChild(lf);
    }
    // A missing target is logged but does not reject the effect; `UpdateKeyFrame` passes over such
    // curves.
    if (targets.empty()) {
        LDebug::Error("找不到动画的目标合并物体！数据错误");
    }
    return targets;
}

// Playing ---------------------------------------------------------------------------------------------------------

bool EffectCombineDataBeta::InitCombineMat(Materials arrMat) {
    // The objects are missing after `Destory`, after damaged data, or if the data holds none.
    if (objects_.empty()) {
        LDebug::Error("资源是否已被销毁:" + runtime::ToText(m_bDestroyed) +
                      ",资源已被释放但仍再次播放特效,资源引用计数有问题,请忽略下一条报错");
        return false;
    }
    using Config = StaticMeshShaderConfig;
    // Surplus materials or objects are ignored.
    for (std::size_t k = 0; k < std::min(arrMat.size(), objects_.size()); ++k) {
        // A null material ends the setup with a failure, although the materials before it have
        // already received their values.
        if (!arrMat[k]) {
            return false;
        }
        const MergedObject& object = objects_[k];
        runtime::PropertyBlock& values = arrMat[k]->Values();
        const auto set = [&](std::string_view name, const std::vector<Vec4>& vectors) {
            values.SetVectors(runtime::Shader::Id(name), vectors);
        };
        set(Config::strArrTintColor, object.arrCol);
        set(Config::strArrUVTrans, object.arrUVTrans1);
        set(Config::strArrMatrixRow0, object.arrMatrixRow0);
        set(Config::strArrMatrixRow1, object.arrMatrixRow1);
        set(Config::strArrMatrixRow2, object.arrMatrixRow2);
        set(Config::strArrTexTrans, object.uvTransform1);
        set(Config::strArrSampleMode, object.sampleMode);
        // The product of multiplier and visibility is sent, not the multiplier alone.
        values.SetFloats(runtime::Shader::Id(Config::strArrMultiplier), object.arrShowResult);
        if (object.hasSecondLayer) {
            set(Config::strArrScroll, object.arrScroll);
            set(Config::strArrUVTrans2, object.arrUVTrans2);
            set(Config::strArrTexTrans2, object.uvTransform2);
        }
        // Queues below 3000 are raised to it: 2900 becomes 3000, while 3050 stays.
        arrMat[k]->SetQueue(std::max(object.renderQueue, 3000));
    }
    // Applies the first frame at once, so that an animated effect does not start with its
    // unanimated values.
    UpdateCombinedObject(0, arrMat);
    return true;
}

void EffectCombineDataBeta::UpdateCombinedObject(double time, Materials arrMat) {
    if (m_bHaveAnimator) {
        // `ChangePlayer` also remembers the new player, so it must be called exactly once per
        // update.
        UpdateKeyFrame(time, ChangePlayer(arrMat));
        UpdateMaterial(arrMat);
    }
}

bool EffectCombineDataBeta::ChangePlayer(Materials arrMat) {
    // Players are told apart by the address of their material array. A caller that passes a new
    // array each time therefore counts as a new player each time.
    return std::exchange(m_player, arrMat.data()) != arrMat.data();
}

void EffectCombineDataBeta::UpdateKeyFrame(double time, bool playerChanged) {
    // The curves of a controller form a flat list in which consecutive curves make up one value.
    // The kind of a group's first curve decides how many belong to it: four for a color, one for a
    // visibility. The kinds of the others are not checked.
    for (InnerAnimationController& controller : m_listController) {
        std::span<ANIMCURVEESET> left = controller.arrCurveSet;
        while (!left.empty()) {
            if (left.front().targets.empty()) {
                left = left.subspan(1);  // an empty slot does not start a group
                continue;
            }
            const eAnimKeyFrameType kind = left.front().propetryId;
            // The list may end inside a group. With a color and two curves left, the count is 2,
            // and the group is skipped below.
            const std::size_t count = std::min(CurvesOf(kind), left.size());
            const std::span<ANIMCURVEESET> curves = left.first(count);
            left = left.subspan(count);
            const bool missing =
                std::ranges::any_of(curves, [](const ANIMCURVEESET& curve) { return curve.targets.empty(); });
            // The whole group is skipped, but it has already been removed from `left`, so the next
            // group still starts at the right curve.
            if (missing || count < CurvesOf(kind) || count == kMovement) {
                continue;
            }
            // Kinds with a single curve use x; the other numbers stay 0.
            float numbers[4] = {};
            for (std::size_t i = 0; i < count; ++i) {
                numbers[i] = curves[i].animCurve.At(time, curves[i].segment);
            }
            const Vec4 value{numbers[0], numbers[1], numbers[2], numbers[3]};
            // The last curve's targets stand for the whole group, so each value is set once and
            // not once per component.
            for (const MergedChild target : curves.back().targets) {
                SetObjectValue(target, value, kind);
            }
        }
        TransfromInterpolationUpdate(controller, time, playerChanged);
    }
}

void EffectCombineDataBeta::SetObjectValue(MergedChild child, const Vec4& value, eAnimKeyFrameType eChangeType) {
    // Changes the stored arrays and marks them. However many children change in a frame,
    // `UpdateMaterial` sends the array once.
    MergedObject& object = objects_[child.combineId];
    const int32_t c = child.objectId;
    switch (eChangeType) {
        case eAnimKeyFrameType::eColor:
            object.arrCol[c] = value;
            object.needUpdate[kTint] = true;
            break;
        case eAnimKeyFrameType::eUV:
            object.arrUVTrans1[c] = value;
            object.needUpdate[kFrame1] = true;
            break;
        case eAnimKeyFrameType::eUV2:
            object.arrUVTrans2[c] = value;
            object.needUpdate[kFrame2] = true;
            break;
        case eAnimKeyFrameType::eVisible:
        case eAnimKeyFrameType::eColorScale:
            (eChangeType == eAnimKeyFrameType::eVisible ? object.arrVisable : object.arrMultiplier)[c] = value.x;
            // Both factors are kept apart, so animating one does not lose the other: with a
            // multiplier of 0.8, hiding gives 0 and showing again gives 0.8.
            object.arrShowResult[c] = object.arrMultiplier[c] * object.arrVisable[c];
            object.needUpdate[kMultiplier] = true;
            break;
        case eAnimKeyFrameType::eUVSpeed:
            object.arrScroll[c] = value;
            object.needUpdate[kScroll] = true;
            break;
        // Other kinds with a single curve arrive here and change nothing.
        default: break;
    }
}

// Picks the baked matrix for the time and copies its rows to the targets, without blending between
// matrices. At 2.1 s the frame is 31 * 2 + 3 = 65; in a looping clip of 62 matrices it wraps to 3.
void EffectCombineDataBeta::TransfromInterpolationUpdate(const InnerAnimationController& controller, double time,
                                                         bool playerChanged) {
    // Each second has 31 matrices: one for every 1/30 s, and one for its end.
    int64_t frame =
        int64_t{31} * runtime::ToInt(time) + runtime::ToInt(static_cast<float>(time - std::trunc(time)) / 0.033333331f);
    // The length test also prevents a division by zero.
    if (controller.warpMode == runtime::WrapMode::Loop && controller.m_nAnimClipLen > 0) {
        frame %= controller.m_nAnimClipLen;
    }
    // A negative time gives a negative frame, even after the remainder, and is clamped to the
    // first matrix.
    frame = std::max<int64_t>(frame, 0);
    for (const ANIMTRANSSET& transforms : controller.arrTransSet) {
        const auto frames = static_cast<int64_t>(transforms.arrTransMatrix.size());
        // An empty set has no last matrix to fall back on. A set that has ended is still applied
        // once for a new player, whose materials have not received the final transform.
        if (frames == 0 || (frame >= frames && !playerChanged)) {
            continue;  // this set has ended; its targets keep the last transform
        }
        // The limit matters just for that case: frame 40 of a set of 31 matrices uses matrix 30.
        const Mat4& matrix = transforms.arrTransMatrix[std::min(frame, frames - 1)];
        for (const auto [k, c] : transforms.targets) {
            MergedObject& object = objects_[k];
            object.arrMatrixRow0[c] = matrix.Row(0);
            object.arrMatrixRow1[c] = matrix.Row(1);
            object.arrMatrixRow2[c] = matrix.Row(2);
            object.needUpdate[kRows] = true;
        }
    }
}

void EffectCombineDataBeta::UpdateMaterial(Materials arrMat) {
    using Config = StaticMeshShaderConfig;
    for (std::size_t k = 0; k < std::min(arrMat.size(), objects_.size()); ++k) {
        // Stops at the first null material. The flags of this and later objects stay set, so their
        // changes are sent by a later update.
        if (!arrMat[k]) {
            return;
        }
        MergedObject& object = objects_[k];
        runtime::PropertyBlock& values = arrMat[k]->Values();
        // Reads and clears the flag in one step, so a change is sent once.
        const auto changed = [&](Change change) { return std::exchange(object.needUpdate[change], false); };
        if (changed(kTint)) {
            values.SetVectors(Config::nArrTintColor, object.arrCol);
        }
        if (changed(kFrame1)) {
            values.SetVectors(Config::nArrUVTrans, object.arrUVTrans1);
        }
        if (changed(kFrame2)) {
            values.SetVectors(Config::nArrUVTrans2, object.arrUVTrans2);
        }
        if (changed(kScroll)) {
            values.SetVectors(Config::nArrScroll, object.arrScroll);
        }
        if (changed(kMultiplier)) {
            values.SetFloats(Config::nArrMultiplier, object.arrShowResult);
        }
        if (changed(kRows)) {
            values.SetVectors(Config::nArrMatrixRow0, object.arrMatrixRow0);
            values.SetVectors(Config::nArrMatrixRow1, object.arrMatrixRow1);
            values.SetVectors(Config::nArrMatrixRow2, object.arrMatrixRow2);
        }
    }
}

void EffectCombineDataBeta::Destory() {
    // Lets the error message of `InitCombineMat` tell released data from data that was never
    // loaded.
    m_bDestroyed = true;
    // Stops `UpdateCombinedObject` before it can reach the cleared lists.
    m_bHaveAnimator = false;
    objects_.clear();
    m_listController.clear();
}

}  // namespace LightQz
