/*
 * Carries the vertices of a widget from its own space into draw call lists. Once verts, uvs and
 * cols are filled, ApplyTransform writes the panel-space copy, which the two write methods then
 * append; without that copy they append nothing.
 */
#include "ui/core/UIGeometry.h"

namespace LightQz {
namespace {

template <class T>
void AppendAll(std::vector<T>& to, const std::vector<T>& from) {
    to.insert(to.end(), from.begin(), from.end());
}

}  // namespace

void UIGeometry::Clear() {
    verts.clear();
    uvs.clear();
    cols.clear();
    mRtpVerts.clear();
}

// Has to run again after verts change, since the copy keeps its old size and positions until then.
void UIGeometry::ApplyTransform(const runtime::Mat4& widgetToPanel, bool generateNormals) {
    const runtime::Mat4 matrix = widgetToPanel;  // The copy cannot alias the vertices, so it stays in registers.
    mRtpVerts.resize(verts.size());
    runtime::Vec3* out = mRtpVerts.data();
    for (const runtime::Vec3& vertex : verts) {
        *out++ = matrix.AffinePoint(vertex);
    }
    if (generateNormals) {
        // One normal and tangent serve all the vertices, as one matrix turns them all.
        mRtpNormal = Normalize(matrix.Direction({0, 0, -1}));
        const runtime::Vec3 tangent = Normalize(matrix.Direction({1, 0, 0}));
        mRtpTan = {tangent.x, tangent.y, tangent.z, -1};
    }
}

void UIGeometry::WriteToBuffers(VertexList& v, UvList& u, ColorList& c, VertexList* n, TangentList* t,
                                UvList* u2) const {
    if (mRtpVerts.empty()) {
        return;
    }
    AppendAll(v, mRtpVerts);
    AppendAll(u, uvs);
    AppendAll(c, cols);
    // `t` is used whenever `n` is given, so the two must be passed together.
    if (n != nullptr) {
        n->insert(n->end(), mRtpVerts.size(), mRtpNormal);
        t->insert(t->end(), mRtpVerts.size(), mRtpTan);
    }
    if (u2 != nullptr) {
        // Takes x and y from before the transformation.
        for (const runtime::Vec3& vertex : verts) {
            u2->push_back({vertex.x, vertex.y});
        }
    }
}

void UIGeometry::WriteToMergerBuffers(VertexList& v, UvList& u, ColorList& c, TangentList& t,
                                      runtime::Vec4 defT) const {
    WriteToBuffers(v, u, c, nullptr, nullptr, nullptr);
    t.insert(t.end(), mRtpVerts.size(), defT);
}

}  // namespace LightQz
