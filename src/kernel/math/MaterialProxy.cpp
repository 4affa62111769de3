/*
 * Forwards texture access to the material and packs floats into vectors and back, in the order x,
 * y, z, w.
 */
#include "kernel/math/MaterialProxy.h"

#include "kernel/math/ElementAt.h"
#include "runtime/graphics/Material.h"

namespace LightQz {

using runtime::Vec4;

void MaterialProxy::SetTexture(int32_t idx, runtime::Material& mtl, runtime::Texture* tex) {
    mtl.Values().SetTexture(idx, tex);
}

runtime::Texture* MaterialProxy::GetTexture(const runtime::Material& mtl, int32_t idx) {
    return mtl.GetTexture(idx);
}

Vec4 MaterialProxy::ConvertInputVectorData(std::span<const float> vec) {
    // Called only for its bounds check: index 3 exists only if there are four floats, and the
    // span's own indexing is unchecked.
    ElementAt(vec, 3);
    return {vec[0], vec[1], vec[2], vec[3]};
}

std::vector<Vec4> MaterialProxy::ConvertInputVectorDataArray(std::span<const float> vec) {
    std::vector<Vec4> vectors;
    vectors.reserve(vec.size() / 4);
    // `subspan(4)` stays in range because the conversion has already thrown for a shorter rest.
    // Six floats give one vector, then throw on the remaining two.
    for (; !vec.empty(); vec = vec.subspan(4)) {
        vectors.push_back(ConvertInputVectorData(vec));
    }
    return vectors;
}

const std::array<float, 4>& MaterialProxy::ConvertOutputVectorData(Vec4 v4d) {
    static std::array<float, 4> floats;
    return floats = {v4d.x, v4d.y, v4d.z, v4d.w};
}

std::vector<float> MaterialProxy::ConvertOutputVectorDataArray(std::span<const Vec4> vv) {
    std::vector<float> floats;
    floats.reserve(vv.size() * 4);
    for (const Vec4& v : vv) {
        floats.insert(floats.end(), {v.x, v.y, v.z, v.w});
    }
    return floats;
}

}  // namespace LightQz
