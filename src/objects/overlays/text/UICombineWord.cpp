/*
 * Draws glyph batches, each with a mesh that is built once and then fed new arrays of corners and
 * colours. The texture has to be set before any data, because that step builds the node whose
 * material `SetData` writes to. The list grows with the number of batches and hides the meshes it
 * does not need.
 */
#include "objects/overlays/text/UICombineWord.h"

#include "data/render/ScreenCombineWord.h"
#include "data/render/ScreenQuad.h"
#include "data/shader/ShaderIds.h"
#include "kernel/core/LDebug.h"

namespace LightQz {

void UICombineWord::SetTexture(runtime::Texture& texture) {
    if (!m_node.IsBuilt()) {
        constexpr int32_t kVertices = UICombineWordData::S_MAX_VUVPOS_COUNT_PER_OBJECT;
        m_node.Build(MakeMeshEx<ScreenCombineWord>(kVertices, "ScreenCombineWord"), ShaderIds::QUAD_BASE_TEXT_SHADER);
        m_node.MoveToMainPlayer();
    }
    texture.SetSmooth(false);
    m_node.GetMaterial().SetMainTexture(&texture);
}

void UICombineWord::SetData(const UICombineWordData& batch) {
    static const int32_t posUvId = runtime::Shader::Id(ScreenQuad::s_POSUVSET);
    runtime::PropertyBlock& values = m_node.GetMaterial().Values();
    values.SetVectors(posUvId, batch.PosUVs());
    values.SetVectors(OverlayNode::ColorId(), batch.Colors());
}

void UICombineWordList::SetTexture(runtime::Texture* texture) {
    mTexture = texture;
    if (texture != nullptr) {
        for (const auto& word : mList) {
            word->SetTexture(*texture);
        }
    }
}

void UICombineWordList::CreateNewObject(int32_t count) {
    for (int32_t i = 0; i < count; ++i) {
        auto word = std::make_unique<UICombineWord>();
        word->SetTexture(*mTexture);
        // The counter is shared by all lists and only grows here, so later meshes get higher
        // orders: 10000, 10001 and so on.
        word->SetDeep(sDeep++);
        mList.push_back(std::move(word));
    }
}

void UICombineWordList::Update(const UICombineWordDataCollection& collection) {
    if (!mTexture) {
        LDebug::Error("UICombineWordList:请先设置贴图，再创建对象");
        return;
    }
    // Before the first glyph there is no batch although `RenderCount` is already 1, so going on
    // would read past the end. Once a batch exists it stays, and its blanked quads wipe the last
    // text from the screen.
    if (collection.AllData().empty()) {
        return;
    }
    // Three batches and one mesh add two meshes. One batch and three meshes give -2, for which the
    // loop adds none.
    CreateNewObject(collection.RenderCount() - static_cast<int32_t>(mList.size()));
    for (int32_t i = 0; i < std::ssize(mList); ++i) {
        mList[i]->SetVisible(i < collection.RenderCount());
        if (i < collection.RenderCount()) {
            mList[i]->SetData(collection.AllData()[i]);
        }
    }
}

}  // namespace LightQz
