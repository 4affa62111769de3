#pragma once

#include <string>
#include <vector>

#include "runtime/graphics/Material.h"
#include "runtime/scene/Node.h"
#include "ui/core/image/UIAtlas.h"

/// The rectangle is x, y, width and height. The border and the padding are left, bottom, right and top.
inline LightQz::UISpriteData MakeSpriteData(std::string name, std::array<int, 4> rect, std::array<int, 4> border = {},
                                            std::array<int, 4> padding = {}) {
    LightQz::UISpriteData sprite;
    sprite.name = std::move(name);
    sprite.SetRect(rect[0], rect[1], rect[2], rect[3]);
    sprite.SetBorder(border[0], border[1], border[2], border[3]);
    sprite.SetPadding(padding[0], padding[1], padding[2], padding[3]);
    return sprite;
}

inline runtime::Material* MakeUIMaterial(runtime::Texture* texture, const char* shader = "Unlit/Transparent Colored") {
    auto* material = runtime::Make<runtime::Material>(runtime::Shader::Find(shader));
    material->SetMainTexture(texture);
    return material;
}

/// An atlas on a node of its own. Without a texture, it gets a blank one of 128 by 128 pixels.
inline LightQz::UIAtlas* MakeAtlas(std::vector<LightQz::UISpriteData> sprites, runtime::Texture* texture = nullptr) {
    auto* atlas = runtime::Node::Create("atlas")->Add<LightQz::UIAtlas>();
    atlas->SetspriteMaterial(
        MakeUIMaterial(texture != nullptr ? texture : runtime::Make<runtime::Texture2D>(128, 128)));
    atlas->SetspriteList(std::move(sprites));
    return atlas;
}
