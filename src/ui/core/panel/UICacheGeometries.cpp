/*
 * Recycles the vertex, UV and colour lists of geometries to save allocations. Pushing moves a
 * geometry's lists into classes by capacity and leaves the geometry empty; pulling hands back
 * empty lists with room for the requested vertices. All callers share one GeometryLists, where
 * both kinds of positions use the same store.
 */
#include "ui/core/panel/UICacheGeometries.h"

#include <algorithm>
#include <utility>

namespace LightQz {
namespace {

/// The parked lists of one element type, in classes of equal capacity.
template <class List>
class ListsByCapacity {
public:
    ListsByCapacity() {
        // The classes are searched in this order: a quad and a sliced sprite are the most common geometries.
        for (const std::size_t capacity : {4, 36, 16, 8, 20, 12, 24, 28, 32}) {
            m_classes.push_back({capacity, {}});
        }
    }

    void Push(List& source) {
        List list = std::exchange(source, {});
        if (list.capacity() == 0 || list.capacity() > kMaxCapacity) {
            return;
        }
        auto found = std::ranges::find(m_classes, list.capacity(), &SizeClass::capacity);
        if (found == m_classes.end()) {
            found = m_classes.insert(found, {list.capacity(), {}});
        }
        // Some widgets park long lists and never take one, so the long ones would pile up.
        const bool isLong = list.capacity() > kSlicedSpriteCapacity;
        // A class of long lists holds at most 4096 elements in total: capacity 100 allows 40
        // lists, capacity 4096 just one. Capacities up to 36 allow 500 lists. A list beyond the
        // limit is freed on return.
        if (found->lists.size() < (isLong ? kMaxCapacity / list.capacity() : kMaxListsPerClass)) {
            list.clear();
            found->lists.push_back(std::move(list));
        }
    }

    void Pull(std::size_t count, List& target) {
        for (SizeClass& sizeClass : m_classes) {
            // The first class that fits wins, not the tightest: for 6 vertices, a parked list of
            // 36 is taken before one of 8. Capacities outside the initial nine are searched last.
            if (sizeClass.capacity >= count && !sizeClass.lists.empty()) {
                target = std::move(sizeClass.lists.back());
                sizeClass.lists.pop_back();
                return;
            }
        }
        target.reserve(count);
    }

private:
    static constexpr std::size_t kSlicedSpriteCapacity = 36;
    static constexpr std::size_t kMaxCapacity = 4096;
    static constexpr std::size_t kMaxListsPerClass = 500;

    struct SizeClass {
        std::size_t capacity;
        std::vector<List> lists;
    };
    std::vector<SizeClass> m_classes;
};

struct GeometryLists {
    static GeometryLists& Get() {
        // The object is never deleted, so geometries that are parked while other statics are being
        // destroyed still find it.
        static GeometryLists& lists = *new GeometryLists;
        return lists;
    }

    ListsByCapacity<VertexList> positions;
    ListsByCapacity<UvList> uvs;
    ListsByCapacity<ColorList> colors;
};

}  // namespace

void UICacheGeometries::PushToCatchedGeometries(UIGeometry& geometry) {
    GeometryLists& lists = GeometryLists::Get();
    lists.positions.Push(geometry.verts);
    lists.uvs.Push(geometry.uvs);
    lists.colors.Push(geometry.cols);
    lists.positions.Push(geometry.mRtpVerts);
}

void UICacheGeometries::PullFromCacheGeometries(int vertexCount, UIGeometry& geometry) {
    // A negative count would turn into a huge unsigned one and make reserve fail, so it is raised
    // to zero before the cast.
    const auto count = static_cast<std::size_t>(std::max(vertexCount, 0));
    GeometryLists& lists = GeometryLists::Get();
    lists.positions.Pull(count, geometry.verts);
    lists.uvs.Pull(count, geometry.uvs);
    lists.colors.Pull(count, geometry.cols);
    lists.positions.Pull(count, geometry.mRtpVerts);
}

void UICacheGeometries::Reset() {
    GeometryLists::Get() = {};
}

}  // namespace LightQz
