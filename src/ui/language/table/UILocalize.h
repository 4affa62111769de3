#pragma once

#include <string>

#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

/// Shows the translation of a key from `Localization` on its node: as a label's text or as a sprite's name. It follows
/// every change of the language.
class UILocalize : public StreamDataBehaviour {
public:
    /// Ignores an empty value. The label of an input field gets it as the default text, and the sprite of a button as
    /// the normal sprite.
    void SetValue(const std::string& value);
    void OnLocalize();

    void Start() override;
    static void Describe(runtime::TypeInfo<UILocalize>& type);

    /// If it is empty, the label's text becomes the key.
    std::string key;

protected:
    void OnEnable() override;

private:
    bool mStarted = false;
};

}  // namespace LightQz
