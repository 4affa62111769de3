/*
 * Streams the index first and the vector second; both methods must keep this order and agree with
 * `Length`.
 */
#include "data/light/LightmapInfo.h"

#include "data/stream/RuvoStream.h"

namespace LightQz {

void LightmapInfo::Read(RuvoStream& ls) {
    m_idx = ls.ReadInt();
    m_scaleoffset = ls.ReadVector4();
}

void LightmapInfo::Save(RuvoStream& ls) const {
    ls.WriteInt(m_idx);
    ls.WriteVector4(m_scaleoffset);
}

}  // namespace LightQz
