#include "lua_api/engine/drag/DragRecords.h"

namespace luaBridge {

const runtime::Type& DragData::ExactType() const {
    return runtime::TypeOf<DragData>();
}

void DragData::Describe(runtime::TypeInfo<DragData>& type) {
    type.Name("luaBridge.manager.DragData")
        .Field("traggle", &DragData::traggle)
        .Field("target", &DragData::target)
        .Field("rect", &DragData::rect)
        .Field("idx", &DragData::idx)
        .Field("callbackId", &DragData::callbackId)
        .Field("offsetCallbackId", &DragData::offsetCallbackId);
}

const runtime::Type& RoleRotateData::ExactType() const {
    return runtime::TypeOf<RoleRotateData>();
}

void RoleRotateData::Describe(runtime::TypeInfo<RoleRotateData>& type) {
    type.Name("luaBridge.manager.RoleRotateData")
        .Field("traggle", &RoleRotateData::traggle)
        .Field("idx", &RoleRotateData::idx);
}

const runtime::Type& RoundRotateData::ExactType() const {
    return runtime::TypeOf<RoundRotateData>();
}

void RoundRotateData::Describe(runtime::TypeInfo<RoundRotateData>& type) {
    type.Name("luaBridge.manager.RoundRotateData")
        .Field("traggle", &RoundRotateData::traggle)
        .Field("target", &RoundRotateData::target)
        .Field("radius", &RoundRotateData::radius)
        .Field("vertical", &RoundRotateData::vertical)
        .Field("idx", &RoundRotateData::idx)
        .Field("callbackId", &RoundRotateData::callbackId)
        .Field("beginCallbackId", &RoundRotateData::beginCallbackId)
        .Field("endCallbackId", &RoundRotateData::endCallbackId);
}

}  // namespace luaBridge
