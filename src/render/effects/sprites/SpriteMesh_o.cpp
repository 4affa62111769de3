/*
 * Rewrites the positions, texture coordinates and colours of a mesh from unmodified source data,
 * so that repeated changes of size, tint or rectangle do not accumulate. The source is either the
 * sprite's own arrays or a record in shared tables, and the three read methods hide which. An
 * update compares its input with the value last applied, rebuilds its channel in a reused buffer
 * and hands that to the mesh. When a template is prepared, `F_InitMesh` fills the arrays and
 * `F_LinkMeshRender` then moves them into the tables.
 */
#include "render/effects/sprites/SpriteMesh_o.h"

#include <algorithm>

#include "render/effects/control/EffectCommon.h"
#include "render/effects/sprites/SpriteMeshRender_o.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {

using runtime::Color;
using runtime::Vec2;
using runtime::Vec3;
using runtime::Vec4;

static const runtime::Described<SpriteMesh_o> describedSpriteMesh_o;
static const runtime::Described<SpriteArea_o> describedSpriteArea_o;
static const runtime::Described<SpriteAni_o> describedSpriteAni_o;

void SpriteMesh_o::Describe(runtime::TypeInfo<SpriteMesh_o>& type) {
    type.Name("Talo.EffectMake.SpriteMesh_o")
        .Base<BaseEffect>()
        .Field("v_SizeEnable", &SpriteMesh_o::v_SizeEnable)
        .Field("v_Size", &SpriteMesh_o::v_Size)
        .Field("v_ColorEnable", &SpriteMesh_o::v_ColorEnable)
        .Field("v_Color", &SpriteMesh_o::v_Color)
        .Field("v_UvRectEnable", &SpriteMesh_o::v_UvRectEnable)
        .Field("v_UvOffsetEnable", &SpriteMesh_o::v_UvOffsetEnable)
        .Field("v_UvOffset", &SpriteMesh_o::v_UvOffset)
        .Field("v_bDataIndex", &SpriteMesh_o::v_bDataIndex)
        .Field("v_MeshRender", &SpriteMesh_o::v_MeshRender)
        .Field("m_vVertex", &SpriteMesh_o::m_vVertex)
        .Field("m_vUv", &SpriteMesh_o::m_vUv)
        .Field("m_vColor", &SpriteMesh_o::m_vColor);
}

void SpriteMesh_o::F_InitSprite() {
    auto* filter = GetNode().Get<runtime::MeshFilter>();
    // Without a filter the target becomes null. The updates then still record their inputs but
    // write nothing.
    if (runtime::Mesh* own = filter != nullptr ? filter->OwnMesh() : nullptr; own != m_Mesh.Get()) {
        // A link may have run the updates before this node became active, and those did not reach the new mesh.
        m_Mesh = own;
        // Zeros differ from the default inputs, such as a size of {1, 1, 1}, so the updates below
        // write even those to the new mesh. If the mesh is the same as before, only changed inputs
        // are written.
        v_OldSize = {};
        v_OldColor = v_OldUvRect = v_OldUvOffset = {};
    }
    UpdateSize();
    UpdateUv();
    UpdateColor();
}

// Only stores the flags. A channel that is switched off keeps what the mesh holds, and one that is
// switched on waits for its next update.
void SpriteMesh_o::F_SetEnable(bool bSizeEnable, bool bColorEnable, bool bUvRectEnable, bool bUvOffsetEnable) {
    v_SizeEnable = bSizeEnable;
    v_ColorEnable = bColorEnable;
    v_UvRectEnable = bUvRectEnable;
    v_UvOffsetEnable = bUvOffsetEnable;
}

// The source data.

const SpriteMeshData_o* SpriteMesh_o::MergedData() const {
    // `F_GetMeshData` has checked every index of a record it returns, which is why the read
    // methods can access the tables unchecked.
    return v_MeshRender ? v_MeshRender->F_GetMeshData(v_bDataIndex) : nullptr;
}

// An invalid record leaves `out` empty, which the callers take as a sign not to touch the mesh.
void SpriteMesh_o::ReadPositions(std::vector<Vec3>& out) const {
    out.clear();
    if (v_bDataIndex < 0) {
        out = m_vVertex;
    } else if (const SpriteMeshData_o* data = MergedData()) {
        for (const int32_t index : data->v_vVertex) {
            out.push_back(v_MeshRender->v_VertexPoint[index]);
        }
    }
}

void SpriteMesh_o::ReadUvs(std::vector<Vec2>& out) const {
    out.clear();
    if (v_bDataIndex < 0) {
        out = m_vUv;
    } else if (const SpriteMeshData_o* data = MergedData()) {
        for (const int32_t index : data->v_vUv) {
            const auto [u, v] = v_MeshRender->v_UvPoint[index];
            out.push_back({u, v});
        }
    }
}

void SpriteMesh_o::ReadColors(std::vector<Color>& out) const {
    out.clear();
    // Needed for the white fill below, which takes one colour per vertex. It stays 0 for an
    // invalid record, so that `out` remains empty in that case.
    std::size_t vertexCount = 0;
    if (v_bDataIndex < 0) {
        vertexCount = m_vVertex.size();
        for (const Vec4 color : m_vColor) {
            out.push_back({color.x, color.y, color.z, color.w});
        }
    } else if (const SpriteMeshData_o* data = MergedData()) {
        vertexCount = data->v_vVertex.size();
        for (const int32_t index : data->v_vColor) {
            out.push_back(v_MeshRender->v_ColorPoint[index]);
        }
    }
    if (out.empty()) {
        out.assign(vertexCount, runtime::kWhite);
    }
}

// Writing the mesh.

void SpriteMesh_o::UpdateSize() {
    if (!v_SizeEnable || !SpriteInputChanged(v_Size, v_OldSize)) {
        return;
    }
    // Recorded even if there is no mesh or no data, so the same size is not tried again until it
    // changes or `F_InitSprite` finds another mesh.
    v_OldSize = v_Size;
    // Starts from the source each time: a size of 2 followed by 3 gives three times the source,
    // not six.
    ReadPositions(m_vCurVertex);
    for (Vec3& position : m_vCurVertex) {
        position = runtime::Scale(position, v_Size);
    }
    if (m_Mesh && !m_vCurVertex.empty()) {
        m_Mesh->SetPositions(m_vCurVertex);
    }
}

void SpriteMesh_o::UpdateUv() {
    if (!(v_UvRectEnable || v_UvOffsetEnable) ||
        !(SpriteInputChanged(v_UvRect, v_OldUvRect) || SpriteInputChanged(v_UvOffset, v_OldUvOffset))) {
        return;
    }
    // One pass applies both inputs, so both are recorded even if only one of them changed.
    v_OldUvRect = v_UvRect;
    v_OldUvOffset = v_UvOffset;
    ReadUvs(m_vCurUv);
    for (Vec2& uv : m_vCurUv) {
        uv = MapSpriteUv(uv, v_UvRect, v_UvOffset);
    }
    if (m_Mesh && !m_vCurUv.empty()) {
        m_Mesh->SetUvs(0, m_vCurUv);
    }
}

void SpriteMesh_o::UpdateColor() {
    if (!v_ColorEnable || !SpriteInputChanged<Vec4>(v_Color, v_OldColor)) {
        return;
    }
    v_OldColor = v_Color;
    ReadColors(m_vCurColor);
    for (Color& color : m_vCurColor) {
        // The tint multiplies the source colour: an alpha of 0.5 under a tint of alpha 0.5 becomes
        // 0.25. A white source takes on the tint itself.
        color = color * v_Color;
    }
    if (m_Mesh && !m_vCurColor.empty()) {
        m_Mesh->SetColors(m_vCurColor);
    }
}

// Like the other two setters, this goes through the checks of its update. While the channel is
// disabled, only the field changes.
void SpriteMesh_o::SetV_Size(Vec3 size) {
    v_Size = size;
    UpdateSize();
}

void SpriteMesh_o::SetV_Color(Color color) {
    v_Color = color;
    UpdateColor();
}

void SpriteMesh_o::SetV_UvOffset(Vec4 transform) {
    v_UvOffset = transform;
    UpdateUv();
}

// Preparing templates.

void SpriteMesh_o::F_InitMesh() {
    const auto* filter = GetNode().Get<runtime::MeshFilter>();
    if (filter == nullptr || filter->SharedMesh() == nullptr) {
        return;
    }
    // `v_bDataIndex` is left alone. While it is 0 or more, the updates read the record and not the
    // arrays filled below.
    m_Mesh = filter->SharedMesh();
    // A disabled channel keeps the previous contents of its array. If that is empty,
    // `F_LinkMeshRender` will refuse to link.
    if (v_SizeEnable) {
        m_vVertex = m_Mesh->Positions();
    }
    if (v_UvRectEnable || v_UvOffsetEnable) {
        m_vUv.clear();
        for (const Vec4 uv : m_Mesh->Uvs()) {
            m_vUv.push_back({uv.x, uv.y});
        }
    }
    if (v_ColorEnable) {
        m_vColor.assign(m_Mesh->Colors().begin(), m_Mesh->Colors().end());
        // White stands in for missing colours, so that a mesh without any can still be linked.
        if (m_vColor.empty()) {
            m_vColor.assign(m_Mesh->VertexCount(), runtime::kWhite);
        }
    }
}

void SpriteMesh_o::F_LinkMeshRender(SpriteMeshRender_o* mr) {
    if (mr == nullptr || m_vVertex.empty() || m_vUv.empty() || m_vColor.empty()) {
        return;
    }
    // The exchanges empty the arrays. The temporaries they return live until the end of the
    // statement, so the spans stay valid during the call. The index can be that of an existing
    // record with an equal mesh.
    v_bDataIndex =
        mr->F_AddMeshData(std::exchange(m_vVertex, {}), std::exchange(m_vUv, {}), std::exchange(m_vColor, {}));
    v_MeshRender = mr;
}

Vec4 SpriteMesh_o::GetUvRect() const {
    std::vector<Vec2> uvs;
    ReadUvs(uvs);
    // A sprite that still uses its own arrays is refused, even if they are filled.
    if (v_bDataIndex < 0 || uvs.empty()) {
        runtime::Log::Error((v_bDataIndex < 0 ? "优化之后才能获得Uv大小:" : "vUvPoint为空不能获得Uv大小:") +
                            EffectCommon::F_GetPath(GetNode()));
        return {};
    }
    std::vector<SpriteRect_o> points;
    for (const Vec2 uv : uvs) {
        const Vec2 mapped = MapSpriteUv(uv, v_UvRect, kNeutralUvTransform);
        // Each point becomes a rectangle of zero size, so the bounding box covers just the points.
        points.push_back({mapped.x, mapped.y, 0, 0});
    }
    return SpriteRect_o::BoundingUv(points, 1, 1);  // They are in texture units already.
}

// SpriteArea_o

void SpriteArea_o::Describe(runtime::TypeInfo<SpriteArea_o>& type) {
    type.Name("Talo.EffectMake.SpriteArea_o").Base<SpriteMesh_o>().Base<SpriteCornerArea>();
}

void SpriteArea_o::F_Init() {
    // Must come before the set-up, whose `UpdateUv` writes this rectangle to the mesh.
    v_UvRect = AreaUv();
    F_InitSprite();
}

void SpriteArea_o::F_SetUvRect(int32_t texWidth, int32_t texHeight, Vec2 startPixel, Vec2 pixelNum) {
    v_TexWidth = texWidth;
    v_TexHeight = texHeight;
    v_StartPixel = startPixel;
    v_PixelNum = pixelNum;
}

// This is more than a query: it replaces `v_UvRect`, so the next `UpdateUv` can write the area to
// the mesh.
Vec4 SpriteArea_o::F_GetUvRect() {
    v_UvRect = AreaUv();
    return GetUvRect();
}

// SpriteAni_o

void SpriteAni_o::Describe(runtime::TypeInfo<SpriteAni_o>& type) {
    type.Name("Talo.EffectMake.SpriteAni_o").Base<SpriteMesh_o>().Base<SpriteListAnimation>();
}

void SpriteAni_o::Wake() {
    F_Init();
    // `F_Init` does not lift a stop, so this has to.
    F_Stop(false);
}

void SpriteAni_o::OnLinkEnabled() {
    if (MustReplay()) {
        Wake();
    }
}

void SpriteAni_o::F_Init() {
    if (const auto first = StartFrames()) {
        // Stored before the set-up, so that the first write already shows the first frame.
        v_UvRect = *first;
        F_InitSprite();
    }
}

void SpriteAni_o::Update() {
    // The animation does not advance until a set-up has found a mesh.
    if (m_Mesh) {
        // If there is no new frame, the rectangle keeps its value and `UpdateUv` sees no change.
        v_UvRect = StepFrames(runtime::Time::Delta() * m_fSpeedZoom).value_or(v_UvRect);
    }
}

}  // namespace LightQz
