#include <algorithm>

#include "runtime/graphics/Material.h"

namespace runtime {
namespace {

constexpr auto kById = [](const auto& entry) { return entry.first; };

}  // namespace

PropertyBlock::Data* PropertyBlock::Entry(int32_t id) {
    if (id <= 0) {
        return nullptr;
    }
    auto found = std::ranges::lower_bound(entries_, id, {}, kById);
    if (found == entries_.end() || found->first != id) {
        found = entries_.emplace(found, id, Data());
    }
    return &found->second;
}

const PropertyBlock::Data* PropertyBlock::Find(int32_t id) const {
    const auto found = std::ranges::lower_bound(entries_, id, {}, kById);
    return found == entries_.end() || found->first != id ? nullptr : &found->second;
}

PropertyBlock::TextureSlot* PropertyBlock::Slot(int32_t id) {
    Data* data = Entry(id);
    if (data == nullptr) {
        return nullptr;
    }
    TextureSlot* slot = std::get_if<TextureSlot>(data);
    return slot != nullptr ? slot : &data->emplace<TextureSlot>();
}

void PropertyBlock::SetVector(int32_t id, Vec4 value) {
    if (TextureSlot* slot = Slot(Shader::ScaledTexture(id))) {
        slot->scale = {value.x, value.y};
        slot->offset = {value.z, value.w};
    } else {
        Set(id, value);
    }
}

void PropertyBlock::SetTexture(int32_t id, Texture* texture) {
    if (TextureSlot* slot = Slot(id)) {
        slot->texture = texture;
    }
}

void PropertyBlock::SetTextureScale(int32_t id, Vec2 scale) {
    if (TextureSlot* slot = Slot(id)) {
        slot->scale = scale;
    }
}

void PropertyBlock::SetTextureOffset(int32_t id, Vec2 offset) {
    if (TextureSlot* slot = Slot(id)) {
        slot->offset = offset;
    }
}

template <class T>
void PropertyBlock::SetArray(int32_t id, std::span<const T> values) {
    if (Data* data = Entry(id)) {
        std::vector<T>* array = std::get_if<std::vector<T>>(data);  // The storage is reused from frame to frame.
        if (array == nullptr) {
            array = &data->emplace<std::vector<T>>();
        }
        array->assign(values.begin(), values.end());
    }
}

void PropertyBlock::SetFloats(int32_t id, std::span<const float> values) {
    SetArray(id, values);
}

void PropertyBlock::SetVectors(int32_t id, std::span<const Vec4> values) {
    SetArray(id, values);
}

void PropertyBlock::SetMatrices(int32_t id, std::span<const Mat4> values) {
    SetArray(id, values);
}

void PropertyBlock::SetAll(const PropertyBlock& other) {
    for (const auto& [id, data] : other.entries_) {
        const TextureSlot* slot = std::get_if<TextureSlot>(&data);
        if (slot != nullptr && !slot->texture) {  // Without a texture, only scale and offset are set.
            SetTextureScale(id, slot->scale);
            SetTextureOffset(id, slot->offset);
        } else {
            Set(id, data);
        }
    }
}

}  // namespace runtime
