#pragma once

#include "objects/display/attach/AttachFeature.h"
#include "runtime/graphics/Image.h"
#include "tests/support/DrawnObjectFixture.h"

/// It comes first among the base classes of a fixture, because the registry reads the game type when it starts.
template <int32_t Type>
struct InGameType {
    const runtime::ScopedAssign<int32_t> gameType{LightQz::GlobalConfig::s_GameType, Type};
};

/// The object registry of a 2D game of this type, with a screen.
template <int32_t Type>
class PlanarFixture : private InGameType<Type>, public DrawnObjectFixture {
protected:
    static void ExpectAt(runtime::Vec3 point, runtime::Vec3 wanted) {
        EXPECT_LT(Length(point - wanted), 1e-3f) << point.x << ", " << point.y << ", " << point.z;
    }
    /// Attaches a resource or a display and runs frames until it has been placed.
    static void Attach(LightQz::DisplayObjectQz& display, LightQz::eBoneName bone, int32_t id, bool isDisplay = false) {
        ASSERT_TRUE(display.AttachByInfo(LightQz::DisplayAttachInfo::NewEmpty_Engine(bone, id, isDisplay, 0)));
        const LightQz::AttachFeature& attachments = *display.GetAttachFeature();
        FramesUntil([&] {
            return isDisplay ? bool(attachments.FindDisplayInfo(bone)->_otherParent)
                             : attachments.GetBoneAttachInfo(bone)->back()->IsAttached();
        });
    }
};
