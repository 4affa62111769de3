// Reading the world matrices of 10,000 nodes, six deep, after their root has moved, against the bare products of the
// same matrices in two arrays.

#include "bench/Ratio.h"
#include "runtime/scene/Node.h"

using namespace runtime;

// Builds the tree twice, as nodes and as a flat array of local matrices, then moves the root by
// one and reads each world matrix. Product passes the right operand's columns, three floats out of
// each four, to AffineProduct. The sums make use of every matrix read, and main checks the total
// at the end.
static Mat4 Product(const Mat4& a, const Mat4& b) {
    const auto column = [&b](int c) { return Vec3{b.m[4 * c], b.m[4 * c + 1], b.m[4 * c + 2]}; };
    return AffineProduct(a, column(0), column(1), column(2), column(3));
}

int main() {
    constexpr int kCount = 10'000;
    constexpr int kChildren = 7;  // 1 + 7 + 49 + 343 + 2401 + the rest
    // Nodes 1 to 7 get parent 0 and node 8 gets parent 1. A parent's index is below its child's,
    // so one forward loop finds world[parent] already computed.
    const auto parentOf = [](int i) { return (i - 1) / kChildren; };

    std::vector<Transform*> transforms;
    std::vector<Mat4> local(kCount), world(kCount);
    for (int i = 0; i < kCount; ++i) {
        Node* node = Node::Create("", i > 0 ? &transforms[parentOf(i)]->GetNode() : nullptr);
        transforms.push_back(&node->Transform());
        transforms[i]->SetLocalPosition({float(i % 10), 1, 2});
        transforms[i]->SetLocalEuler({0, float(i % 90), 0});
        local[i] = Trs(transforms[i]->LocalPosition(), transforms[i]->LocalRotation(), {1, 1, 1});
    }

    float sum = 0, x = 0;
    const bool within = WithinRatio(
        "World matrices of a moving tree", 2,
        [&] {
            transforms[0]->SetLocalPosition({x += 1, 0, 0});
            for (const Transform* transform : transforms) {
                sum += transform->World().m[12];
            }
        },
        [&] {
            local[0].m[12] = x += 1;
            world[0] = local[0];
            for (int i = 1; i < kCount; ++i) {
                world[i] = Product(world[parentOf(i)], local[i]);
                sum += world[i].m[12];
            }
        });
    return within && sum != 0 ? 0 : 1;
}
