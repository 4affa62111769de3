#include "objects/display/DisplayObjectInfo.h"

#include "objects/display/DisplayAttachInfo.h"
#include "objects/tables/DISPLAYCONFIG.h"

namespace LightQz {

void DisplayObjectInfo::Destroy() {
    _handle = 0;
    _otherParent = nullptr;
    PoolObject::Destroy();
}

void DisplayObjectInfo::CloneTo(LeakTracker* other, bool /*bShallowCopy*/) const {
    if (auto* copy = dynamic_cast<DisplayObjectInfo*>(other)) {
        copy->_displayID = _displayID;
        copy->_bDefaultShow = _bDefaultShow;
        copy->_world = _world;
        copy->_vPos = _vPos;
        copy->_fDir = _fDir;
        copy->_fSize = _fSize;
        copy->_bone = _bone;
        copy->_uMatId = _uMatId;
        copy->_PickResulf = {};
    }
}

void DisplayObjectInfo::_CloneTo(DisplayObjectInfo* other) const {
    if (other != nullptr) {
        DisplayObjectFields fields = *this;
        fields._ShaderID = other->_ShaderID;
        fields._bNeedFlash = other->_bNeedFlash;
        fields._bNeedWaitAnim = other->_bNeedWaitAnim;
        static_cast<DisplayObjectFields&>(*other) = std::move(fields);
    }
}

void DisplayObjectInfo::CopyFrom(const DisplayAttachInfo& request) {
    _bone = request.ebone;
    _displayID = request.uResID;
    _world = request.world;
    _fSize = request.fScale;
    _bNeedFlash = request.bNeedFlash;
}

eCullLayerDefine DisplayObjectInfo::GetCullLayer(const DISPLAYCONFIG& row) const {
    if (_world == eWorldType::eTrueWorld) {
        return row._bNeedShadow ? eCullLayerDefine::eCL_Default : eCullLayerDefine::eCL_Transparent;
    }
    const bool showsDisplays = _world >= eWorldType::eCutSceneWorld && _world <= eWorldType::eCustomWorld3;
    return showsDisplays ? CullLayerDefine::World2Layer(_world) : eCullLayerDefine::eCL_Default;
}

}  // namespace LightQz
