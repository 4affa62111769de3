#pragma once

#include <vector>

#include "runtime/math/Matrix.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

using VertexList = std::vector<runtime::Vec3>;
using UvList = std::vector<runtime::Vec2>;
using ColorList = std::vector<runtime::Color>;
using TangentList = std::vector<runtime::Vec4>;

/// The vertices of one widget, as it filled them and transformed into its panel's space. Draw calls copy from here.
class UIGeometry {
public:
    bool hasVertices() const { return !verts.empty(); }
    bool hasTransformed() const { return !mRtpVerts.empty() && mRtpVerts.size() == verts.size(); }
    void Clear();
    void ApplyTransform(const runtime::Mat4& widgetToPanel, bool generateNormals);
    /// Appends the transformed geometry. Normals with tangents, and second coordinates, are optional.
    void WriteToBuffers(VertexList& v, UvList& u, ColorList& c, VertexList* n, TangentList* t, UvList* u2) const;
    /// Appends the transformed geometry, with `defT` as the tangent of every vertex.
    void WriteToMergerBuffers(VertexList& v, UvList& u, ColorList& c, TangentList& t, runtime::Vec4 defT) const;

    VertexList verts;
    UvList uvs;
    ColorList cols;
    VertexList mRtpVerts;

private:
    runtime::Vec3 mRtpNormal;
    runtime::Vec4 mRtpTan;
};

}  // namespace LightQz
