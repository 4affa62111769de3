/*
 * Keeps a vertex array, a vertex buffer and an index buffer for each mesh handle and draws from
 * them. A draw first compares the stored version with the mesh's and uploads everything again if
 * they differ. The vertex array records where the attributes and indexes lie, so an unchanged mesh
 * only has to be bound. All binding of vertex arrays here goes through one cached name, which must
 * agree with the context's real binding.
 */
#include "runtime/graphics/gl/GlMeshes.h"

#include "runtime/graphics/gl/ProgramText.h"

namespace runtime {

/// One kind of vertex data, as the mesh holds it.
struct GlMeshes::Channel {
    Attribute attribute;
    const void* data;
    std::size_t count;
    std::size_t width;  // in floats

    std::size_t Stride() const { return width * sizeof(float); }
};

GlMeshes::GlMeshes() {
    // What a mesh lacks. These belong to the context, not to a vertex array.
    for (GLuint attribute = 0; attribute < kAttributeCount; ++attribute) {
        glVertexAttrib4f(attribute, 0, 0, 0, 0);
    }
    // A mesh without colors thus reads white, while other absent channels read zero.
    glVertexAttrib4f(kColor, 1, 1, 1, 1);
}

GlMeshes::~GlMeshes() {
    for (Item& item : items_.All()) {
        Free(item);
    }
}

void GlMeshes::Bind(GLuint array) {
    if (bound_ != array) {
        // A vertex array bound elsewhere without this cache would make a later call skip a binding
        // that is needed.
        bound_ = array;
        glBindVertexArray(array);
    }
}

void GlMeshes::Draw(Mesh& mesh) {
    Item* item = items_.Find(mesh.handle);
    if (item == nullptr) {
        item = &items_.Add(mesh.handle);
    }
    if (item->version != mesh.Version()) {
        Upload(*item, mesh);
        mesh.OnUploaded();
    }
    if (item->indexCount > 0) {
        Bind(item->array);
        glDrawElements(GL_TRIANGLES, item->indexCount, GL_UNSIGNED_INT, nullptr);
    }
}

// Fills the buffers from the mesh and records the layout in the item's vertex array. That array
// must be bound first, because both the attribute pointers and the index buffer binding are stored
// in it.
void GlMeshes::Upload(Item& item, const Mesh& mesh) {
    item.version = mesh.Version();
    if (item.array == 0) {
        glGenVertexArrays(1, &item.array);
        glGenBuffers(1, &item.vertices);
        glGenBuffers(1, &item.indexes);
    }
    Bind(item.array);
    glBindBuffer(GL_ARRAY_BUFFER, item.vertices);

    // One after the other in a single buffer. Channels that are too short end in zeros.
    const std::size_t count = mesh.Positions().size();
    const Channel channels[] = {
        {kPosition, mesh.Positions().data(), mesh.Positions().size(), 3},
        {kNormal, mesh.Normals().data(), mesh.Normals().size(), 3},
        {kTangent, mesh.Tangents().data(), mesh.Tangents().size(), 4},
        {kColor, mesh.Colors().data(), mesh.Colors().size(), 4},
        {kUv0, mesh.Uvs(0).data(), mesh.Uvs(0).size(), 4},
        {kUv1, mesh.Uvs(1).data(), mesh.Uvs(1).size(), 4},
        {kUv2, mesh.Uvs(2).data(), mesh.Uvs(2).size(), 4},
        {kUv3, mesh.Uvs(3).data(), mesh.Uvs(3).size(), 4},
    };
    std::size_t total = 0;
    for (const Channel& channel : channels) {
        // Short channels count at full length, since they are padded below. 100 vertices with
        // positions, normals and one set of uvs take 1200 + 1200 + 1600 = 4000 bytes.
        total += channel.count != 0 ? count * channel.Stride() : 0;
    }
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(total), nullptr, GL_DYNAMIC_DRAW);
    std::size_t offset = 0;
    for (const Channel& channel : channels) {
        if (channel.count == 0 || count == 0) {
            // The array may still have this attribute enabled from an earlier upload. Disabled, it
            // takes the constant value set in the constructor.
            glDisableVertexAttribArray(channel.attribute);
            continue;
        }
        const std::size_t stride = channel.Stride();
        const void* data = channel.data;
        if (channel.count < count) {
            const auto* first = static_cast<const uint8_t*>(data);
            // With 10 positions and 6 normals, 72 bytes are copied and 48 zero bytes follow. A
            // channel that is too long needs no copy, as only its first `count` entries are sent.
            padded_.assign(first, first + channel.count * stride);
            padded_.resize(count * stride);
            data = padded_.data();
        }
        glBufferSubData(GL_ARRAY_BUFFER, static_cast<GLintptr>(offset), static_cast<GLsizeiptr>(count * stride), data);
        glEnableVertexAttribArray(channel.attribute);
        glVertexAttribPointer(channel.attribute, static_cast<GLint>(channel.width), GL_FLOAT, GL_FALSE, 0,
                              reinterpret_cast<const void*>(offset));
        offset += count * stride;
    }

    const std::vector<uint32_t>& triangles = mesh.TrianglesToDraw();
    item.indexCount = static_cast<GLsizei>(triangles.size());
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, item.indexes);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(triangles.size() * sizeof(uint32_t)),
                 triangles.data(), GL_DYNAMIC_DRAW);
}

void GlMeshes::Free(Item& item) {
    if (item.array != 0) {
        glDeleteVertexArrays(1, &item.array);
        glDeleteBuffers(1, &item.vertices);
        glDeleteBuffers(1, &item.indexes);
    }
}

void GlMeshes::Drop(uint32_t handle) {
    if (Item* item = items_.Find(handle)) {
        if (bound_ == item->array) {
            // Deleting the bound array makes the context fall back to 0, and its name may be given
            // to a new array, which `Bind` would then take for bound already.
            bound_ = 0;
        }
        Free(*item);
        items_.Remove(handle);
    }
}

}  // namespace runtime
