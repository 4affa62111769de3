#pragma once

#include <array>
#include <vector>

#include "render/effects/trails/EffectMaterilBehaviour.h"

namespace LightQz {

/// What `LightingBoltBehaviour` and `LinkTargetBehaviour` share: up to ten lines between two points. The mesh is built
/// once, and the shape goes to the shader as arrays that are randomised every `randomInterval` seconds.
class LinkLinesBehaviour : public EffectMaterilBehaviour {
public:
    static constexpr int32_t S_MAX_LINK_NUM = 10;

    void CloneTo(RuvoBehaviour* other) const override;
    void Update() override;
    static void Describe(runtime::TypeInfo<LinkLinesBehaviour>& type);

    // The owner writes these world positions every frame. Disabling the effect clears them.
    runtime::Vec3 srcPos, destPos;

    // The lists have one entry for each line. The vectors are ranges, and missing entries are 0.
    std::vector<int32_t> segementNum;
    std::vector<float> uvSpeed;
    std::vector<runtime::Vec2> randomCenterPos;  // Where the arc is highest, from 0 at the source to 1.
    std::vector<runtime::Vec2> randomWidth;
    std::vector<runtime::Vec2> randomRotate;  // The angle of the arc around the line, in degrees.
    float randomInterval = 0.03f;

protected:
    using LineVectors = std::array<runtime::Vec4, S_MAX_LINK_NUM>;

    LinkLinesBehaviour(runtime::VertexPlacement placement, int32_t maxSegments)
        : m_placement(placement), m_maxSegments(maxSegments) {}

    void OnEnable() override;
    void OnDisable() override;

    /// Draws new values for the lines with `RandomizeRotation` and `SetLineInfo`, and sends the subclass's own arrays.
    virtual void GetRandomValue() = 0;
    /// Adds the subclass's own channels to a newly built mesh.
    virtual void CompleteMesh() {}

    /// The number of lines that are drawn.
    std::size_t LinkNum() const;
    void RandomizeRotation(std::size_t line);
    void SetLineInfo(std::size_t line, float size, float center);
    template <class T>
    static T EntryOf(const std::vector<T>& list, std::size_t line) {
        return line < list.size() ? list[line] : T();
    }
    static float RandomIn(const std::vector<runtime::Vec2>& ranges, std::size_t line);

private:
    void InitMeshStream();
    void UpdateDirection();
    void Randomize();

    const runtime::VertexPlacement m_placement;
    const int32_t m_maxSegments;
    LineVectors m_shaderValLineInfo;
    std::array<runtime::Mat4, S_MAX_LINK_NUM> m_shaderValRotateMatrix;
    runtime::Vec3 m_preSrcPos, m_preDestPos, m_directVec;  // As they were last sent to the material.
    double m_preUpdateTime = 0, m_preRandomHeightTime = 0;
};

}  // namespace LightQz
