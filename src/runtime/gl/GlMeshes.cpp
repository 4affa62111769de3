#include "runtime/gl/GlMeshes.h"

#include <algorithm>
#include <cstddef>

namespace runtime {

/// The attribute of the bone weights, which follows that of the bone indexes.
constexpr GLuint kWeightsAttribute = static_cast<GLuint>(MeshChannel::Bones) + 1;

GlMeshes::GlMeshes(FrameStats& stats) : stats_(stats) {
    // Shaders read these values for channels that a mesh lacks. They belong to the context, not to a vertex array.
    for (GLuint attribute = 0; attribute <= kWeightsAttribute; ++attribute) {
        glVertexAttrib4f(attribute, 0, 0, 0, 0);
    }
    glVertexAttrib4f(static_cast<GLuint>(MeshChannel::Colors), 1, 1, 1, 1);
}

GlMeshes::~GlMeshes() {
    for (Item& item : items_.All()) {
        Free(item);
    }
}

void GlMeshes::Bind(GLuint array) {
    if (bound_ != array) {
        bound_ = array;
        glBindVertexArray(array);
    }
}

void GlMeshes::Draw(Mesh& mesh, Color color, GLsizei instances) {
    if (color != color_) {
        color_ = color;
        glVertexAttrib4f(static_cast<GLuint>(MeshChannel::Colors), color.r, color.g, color.b, color.a);
    }
    Item* item = items_.Find(mesh.handle);
    if (item == nullptr) {
        item = &items_.Add(mesh.handle);
        glGenVertexArrays(1, &item->array);
    }
    Bind(item->array);
    const uint32_t changed = mesh.TakeChanged();
    for (uint32_t i = 0; changed >> i != 0; ++i) {
        if (const auto channel = static_cast<MeshChannel>(i); changed & ChannelBit(channel)) {
            Upload(*item, mesh, channel);
        }
    }
    mesh.OnUploaded();
    if (item->indexCount == 0) {
        return;
    }
    if (instances > 0) {
        glDrawElementsInstanced(GL_TRIANGLES, item->indexCount, GL_UNSIGNED_INT, nullptr, instances);
    } else if (item->indexCount / 6 * 4 == static_cast<GLsizei>(mesh.Positions().size())) {
        DrawQuads(item->indexCount);
    } else {
        glDrawElements(GL_TRIANGLES, item->indexCount, GL_UNSIGNED_INT, nullptr);
    }
    ++stats_.drawCalls;
}

/// Mesa's software renderer draws two triangles as one rectangle, but splits long calls in the middle of a rectangle
/// and then misses all that follow.
void GlMeshes::DrawQuads(GLsizei indexCount) {
    constexpr GLsizei kMost = 1020;
    for (GLsizei first = 0; first < indexCount; first += kMost) {
        glDrawElements(GL_TRIANGLES, std::min(indexCount - first, kMost), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(first * sizeof(uint32_t)));
    }
}

void GlMeshes::Upload(Item& item, const Mesh& mesh, MeshChannel channel) {
    const auto index = static_cast<GLuint>(channel);
    GLuint& buffer = item.buffers[index];
    std::span<const std::byte> bytes = mesh.Bytes(channel);
    if (channel == MeshChannel::Triangles) {
        item.indexCount = static_cast<GLsizei>(bytes.size() / sizeof(uint32_t));
        Fill(GL_ELEMENT_ARRAY_BUFFER, buffer, bytes);
        return;
    }

    const GLint floats = channel == MeshChannel::Positions || channel == MeshChannel::Normals ? 3 : 4;
    const bool bones = channel == MeshChannel::Bones;
    const std::size_t size = mesh.Positions().size() * (bones ? sizeof(BoneWeight) : floats * sizeof(float));
    if (bytes.empty() || size == 0) {
        glDisableVertexAttribArray(index);
        if (bones) {
            glDisableVertexAttribArray(kWeightsAttribute);
        }
        return;
    }
    if (bytes.size() < size) {  // A channel that is shorter than the positions is padded with zeros.
        padded_.assign(bytes.begin(), bytes.end());
        padded_.resize(size);
        bytes = padded_;
    }
    Fill(GL_ARRAY_BUFFER, buffer, bytes.first(size));
    glEnableVertexAttribArray(index);
    if (bones) {
        glVertexAttribPointer(index, 4, GL_INT, GL_FALSE, sizeof(BoneWeight), nullptr);
        glEnableVertexAttribArray(kWeightsAttribute);
        glVertexAttribPointer(kWeightsAttribute, 4, GL_FLOAT, GL_FALSE, sizeof(BoneWeight),
                              reinterpret_cast<const void*>(offsetof(BoneWeight, weights)));
    } else {
        glVertexAttribPointer(index, floats, GL_FLOAT, GL_FALSE, 0, nullptr);
    }
}

void GlMeshes::Fill(GLenum target, GLuint& buffer, std::span<const std::byte> bytes) {
    const GLenum usage = buffer == 0 ? GL_STATIC_DRAW : GL_STREAM_DRAW;
    if (buffer == 0) {
        glGenBuffers(1, &buffer);
    }
    // Replacing the whole storage lets the driver go on without waiting for earlier draws that use the old content.
    glBindBuffer(target, buffer);
    glBufferData(target, static_cast<GLsizeiptr>(bytes.size()), bytes.data(), usage);
    stats_.uploadedBytes += bytes.size();
}

void GlMeshes::Free(Item& item) {
    if (item.array != 0) {
        glDeleteVertexArrays(1, &item.array);
        glDeleteBuffers(kMeshChannelCount, item.buffers);
    }
}

void GlMeshes::Drop(uint32_t handle) {
    if (Item* item = items_.Find(handle)) {
        if (bound_ == item->array) {
            bound_ = 0;
        }
        Free(*item);
        items_.Remove(handle);
    }
}

}  // namespace runtime
