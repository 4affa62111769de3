#include <limits>
#include <random>

#include "tests/runtime/particles/ParticleFixture.h"
#include "tests/support/Allocations.h"

namespace runtime {
namespace {

/// Fills every described field with a mix of ordinary and extreme values, as a damaged file might.
class Scrambler {
public:
    explicit Scrambler(uint32_t seed) : random_(seed), extremeOneIn_(2 + seed % 5 * 6) {}

    float Float() {
        using Limits = std::numeric_limits<float>;
        const float extreme = Pick({0.0f, Limits::quiet_NaN(), Limits::infinity(), Limits::max(), Limits::denorm_min(),
                                    1e-20f, 1e-6f, 999999.0f, 1e18f});
        return Extreme() ? extreme * Pick({1.0f, 1.0f, -1.0f}) : Pick({0.0f, 0.01f, 0.3f, 1.0f, 2.0f, 40.0f});
    }
    Vec3 Vector() { return {Float(), Float(), Float()}; }
    template <class T>
    void Fill(T& value) {
        Fill(TypeOf<T>(), &value);
    }

private:
    template <class T>
    T Pick(std::initializer_list<T> values) {
        return values.begin()[random_() % values.size()];
    }
    bool Extreme() { return random_() % extremeOneIn_ == 0; }

    void Fill(const Type& type, void* address) {
        switch (type.GetKind()) {
            case Type::Kind::Bool: *static_cast<bool*>(address) = random_() % 3 != 0; break;
            case Type::Kind::Float: *static_cast<float*>(address) = Float(); break;
            case Type::Kind::Integer:
            case Type::Kind::Enum: {
                const int32_t value =
                    Extreme() ? Pick({INT32_MIN, -1, 8, 10, 12, 15, 16, INT32_MAX}) : int32_t(random_() % 5);
                std::memcpy(address, &value, sizeof(value));
                break;
            }
            case Type::Kind::List:
                type.Resize(address, random_() % 4);
                for (std::size_t i = 0; i < type.Count(address); ++i) {
                    Fill(type.Element(), type.At(address, i));
                }
                break;
            default:
                for (const Field& field : type.Fields()) {
                    FillField(field, address);
                }
                break;
        }
    }
    void FillField(const Field& field, void* owner) {
        const Type& type = field.ValueType();
        if (type.GetKind() == Type::Kind::Reference) {
            return;
        }
        if (void* address = field.Address(owner)) {
            Fill(type, address);
        } else {
            const std::shared_ptr<void> value = type.MakeValue();
            Fill(type, value.get());
            field.Set(owner, type.Read(value.get()));
        }
    }

    std::mt19937 random_;
    uint32_t extremeOneIn_;
};

template <class T>
bool AllFinite(const std::vector<T>& values) {
    const auto* floats = reinterpret_cast<const float*>(values.data());
    return std::all_of(floats, floats + values.size() * sizeof(T) / sizeof(float),
                       [](float f) { return std::isfinite(f); });
}

using RandomSettingsTest = ParticleFixture;

TEST_F(RandomSettingsTest, AnySettingsGiveAFiniteMesh) {
    const Ref<Material> lit = Make<Material>(Shader::Find("Hidden/merge/static/diffuse"));
    int meshes = 0;
    for (uint32_t seed = 0; seed < 300; ++seed) {
        SCOPED_TRACE(seed);
        Scrambler scrambler(seed);
        NewSystem();
        scrambler.Fill(Edit());
        scrambler.Fill(*renderer);
        Edit().main.maxParticles = std::min(Edit().main.maxParticles, 10);
        renderer->SetEnabled(true);
        renderer->SetParticleMesh(Mesh::Primitive(Mesh::Kind::Quad));
        renderer->SetSharedMaterial(lit.Get());
        camera->orthographic = seed % 2 == 0;
        for (const double seconds : {0.02, 0.0, 0.3, 0.02, 2.0, 1e7, 0.02}) {
            node->Transform().SetLocalPosition(scrambler.Vector());
            node->Transform().SetLocalEuler(scrambler.Vector());
            node->Transform().SetLocalScale(scrambler.Vector());
            camera->Transform().SetLocalPosition(scrambler.Vector());
            camera->Transform().SetLocalEuler(scrambler.Vector());
            camera->orthographicSize = scrambler.Float();
            Frames(1, seconds);
            for (Vec4& custom : system->CustomData()) {
                custom.x = scrambler.Float();
            }
            ASSERT_TRUE(AllFinite(Live()));
            if (const Mesh* mesh = renderer->MeshToDraw()) {
                ++meshes;
                ASSERT_TRUE(AllFinite(mesh->Positions()) && AllFinite(mesh->Normals()));
                ASSERT_TRUE(AllFinite(mesh->Colors()) && AllFinite(mesh->Uvs()));
                ASSERT_TRUE(AllFinite(std::vector{renderer->WorldBounds()}));
                ASSERT_EQ(mesh->TrianglesToDraw(), mesh->Triangles());
            }
        }
    }
    EXPECT_GT(meshes, 300);
}

TEST_F(RandomSettingsTest, HugeCountsAreLimited) {
    Edit().main.maxParticles = INT32_MAX;
    Edit().emission.rateOverTime = 1e30f;
    Edit().emission.bursts = {{0, INT32_MAX, INT32_MAX, INT32_MAX, 0}};
    renderer->renderMode = ParticleRenderer::Mode::Mesh;
    renderer->SetParticleMesh(Mesh::Primitive(Mesh::Kind::Sphere));
    const Allocations allocations;
    Frames(1);
    EXPECT_EQ(system->ParticleCount(), 100000);
    EXPECT_LT(allocations.Largest(), 16u << 20);
}

}  // namespace
}  // namespace runtime
