// Picking among 2,000 quick colliders, against a plain loop over an array of the same rectangles in world space. The
// colliders read the position and the scale of their nodes at each test, which the plain loop need not.

#include "bench/Ratio.h"
#include "components/collision/Collider2DQuick.h"
#include "components/collision/UPhysics.h"
#include "runtime/scene/Node.h"

using namespace LightQz;
using namespace runtime;

int main() {
    constexpr int kColumns = 50, kRows = 40, kTouches = 16;

    // As in a list, each row is a node with its items below it.
    Node* panel = Node::Create();
    panel->Transform().SetLocalScale({2, 2, 1});
    std::vector<Rect> rectangles;
    for (int y = 0; y < kRows; ++y) {
        Node* row = Node::Create("", panel);
        row->Transform().SetLocalPosition({0, 10.0f * y, 0});
        for (int x = 0; x < kColumns; ++x) {
            Node* item = Node::Create("", row);
            item->Transform().SetLocalPosition({10.0f * x, 0, 0});
            item->Add<BoxCollider2DQuick>()->size = {8, 8};
            rectangles.push_back({20.0f * x - 8, 20.0f * y - 8, 16, 16});
        }
    }
    const auto touch = [](int i) { return Vec2{60.0f * i + 1, 40.0f * i + 1}; };

    int picked = 0, found = 0;
    Collider2DQuick* colliders[UPhysics::s_maxRayCastHit];
    const Rect* hits[UPhysics::s_maxRayCastHit] = {};
    const bool within = WithinRatio(
        "16 touches among 2,000 quick colliders", 30,
        [&] {
            picked = 0;
            for (int i = 0; i < kTouches; ++i) {
                picked += UPhysics::OverlapPointNonAlloc(touch(i), colliders, -1);
            }
        },
        [&] {
            found = 0;
            for (int i = 0; i < kTouches; ++i) {
                for (const Rect& rectangle : rectangles) {
                    if (rectangle.Contains(touch(i))) {
                        hits[found++] = &rectangle;
                    }
                }
            }
        });
    return within && picked == kTouches && found == kTouches && hits[0] == &rectangles[0] ? 0 : 1;
}
