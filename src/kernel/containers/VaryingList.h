#pragma once

#include "kernel/containers/BufferedList.h"

namespace LightQz {

/// A buffered list that can expose its first elements as an array of exactly that length, without copying. The UI's
/// draw calls share one such list for their triangle indices.
template <class T>
class VaryingList : public BufferedList<T> {
public:
    /// Calls `action(const Array<T>&)` with at most the first `length` elements; does nothing unless `length` is
    /// positive. The array is the list's buffer and regains its full length afterwards. The action must not change the
    /// list.
    template <class Action>
    void AsArrayOfLength(int32_t length, const Action& action) const {
        if (length > 0) {
            const typename Array<T>::ScopedLength shown(this->buffer, std::min(length, this->Count()));
            action(this->buffer);
        }
    }
    template <class Action>
    void TrimBuffer(const Action& action) const {
        AsArrayOfLength(this->Count(), action);
    }
};

using VaryingIntList = VaryingList<int32_t>;
using VaryingVector2List = VaryingList<runtime::Vec2>;
using VaryingVector3List = VaryingList<runtime::Vec3>;
using VaryingVector4List = VaryingList<runtime::Vec4>;
using VaryingColorList = VaryingList<runtime::Color>;

}  // namespace LightQz
