#pragma once

#include "runtime/scene/Component.h"

namespace LightQz {

/// Puts a copy of another node below its own node when it wakes, so that a template stores a repeated part only once.
class RepeatEffect final : public runtime::Behaviour {
public:
    static void Describe(runtime::TypeInfo<RepeatEffect>& type);

    runtime::Ref<runtime::Node> m_CopyEffect;  // The node to copy.
    runtime::Ref<runtime::Node> m_Effect;      // The copy. If the template already holds one, no other is made.

private:
    /// Throws ArgumentError if making the copy would lead to copying the same node again without end.
    void Wake() override;
    runtime::Node& CloneSource();
};

/// Records in a template which node its own node was copied from. It has no behaviour.
class RepeatMark final : public runtime::Behaviour {
public:
    static void Describe(runtime::TypeInfo<RepeatMark>& type);

    runtime::Ref<runtime::Node> m_CopyEffect;
};

}  // namespace LightQz
