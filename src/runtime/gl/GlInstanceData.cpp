/*
 * Packs the matrices of a draw into float texels and returns a texture that holds them. Upload
 * gathers the texels in a scratch vector, looks for a stored item with equal bytes and, failing
 * that, overwrites one through Fill. The comparison reads the copy kept in memory, so that copy
 * and its texture must change together.
 */
#include "runtime/gl/GlInstanceData.h"

#include <algorithm>
#include <cstring>

#include "runtime/gl/GlTextures.h"

namespace runtime {

GlInstanceData::~GlInstanceData() {
    for (const Item& item : items_) {
        glDeleteTextures(1, &item.name);
    }
}

GLuint GlInstanceData::Upload(std::span<const DrawInstance> instances, std::span<const Mat4> bones) {
    constexpr std::size_t kMostItems = 128;
    texels_.clear();
    // The fourth row is left out. An instance takes 4 texels and a bone 3, so after 2 instances
    // the first bone starts at texel 8.
    const auto addRows = [this](const Mat4& matrix) {
        texels_.insert(texels_.end(), {matrix.Row(0), matrix.Row(1), matrix.Row(2)});
    };
    for (const DrawInstance& instance : instances) {
        addRows(instance.world);
        texels_.push_back(instance.lightMapScaleOffset);
    }
    std::ranges::for_each(bones, addRows);

    for (const Item& item : items_) {
        if (item.texels.size() == texels_.size() &&
            std::memcmp(item.texels.data(), texels_.data(), texels_.size() * sizeof(Vec4)) == 0) {
            return item.name;
        }
    }
    if (items_.size() < kMostItems) {
        next_ = items_.size();
        items_.emplace_back();
    }
    Item& item = items_[next_];
    next_ = (next_ + 1) % kMostItems;
    item.texels.swap(texels_);
    Fill(item);
    return item.name;
}

void GlInstanceData::Fill(Item& item) {
    constexpr GLsizei kWidth = 1024;  // instance_data.glsl expects it.
    if (item.name == 0) {
        glGenTextures(1, &item.name);
    }
    GlTextures::BindForChange(item.name);
    const auto count = static_cast<GLsizei>(item.texels.size());
    // Storage only grows: 1025 texels need 2 rows, which a later 300 texels reuse.
    if (count > item.height * kWidth) {
        item.height = (count + kWidth - 1) / kWidth;
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, kWidth, item.height, 0, GL_RGBA, GL_FLOAT, nullptr);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    }
    // Rows go one by one because the last may be partial; a full rectangle would read past the
    // vector's end.
    for (GLsizei first = 0; first < count; first += kWidth) {
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, first / kWidth, std::min(count - first, kWidth), 1, GL_RGBA, GL_FLOAT,
                        &item.texels[first]);
    }
}

}  // namespace runtime
