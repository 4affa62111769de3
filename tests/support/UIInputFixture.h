#pragma once

#include "components/collision/Collider2DQuick.h"
#include "runtime/input/Input.h"
#include "tests/support/UIFixture.h"

/// The UI fixture with scripted input. Positions are UI units from the centre of the screen, and each step of the input
/// runs one frame.
class UIInputFixture : public UIFixture {
protected:
    using Phase = runtime::TouchPhase;

    static runtime::Vec2 OnScreen(runtime::Vec2 position) { return position + runtime::Vec2{400, 300}; }

    static void Touch(Phase phase, runtime::Vec2 position, int device = 0) {
        runtime::Input::ReportTouch(device, phase, OnScreen(position));
        Frames();
    }
    static void Tap(runtime::Vec2 position = {}) {
        Touch(Phase::Began, position);
        Touch(Phase::Ended, position);
    }
    static void MoveMouse(runtime::Vec2 position) {
        runtime::Input::ReportMouse(OnScreen(position));
        Frames();
    }
    static void SetKey(int32_t key, bool down) {
        runtime::Input::ReportKey(key, down);
        Frames();
    }
    static void TypeKey(int32_t key) {
        SetKey(key, true);
        SetKey(key, false);
    }
    /// Lets enough time pass that the next tap is not a double click.
    static void Pause() { Frames(2, 0.3); }

    /// Makes the widget's rectangle hittable.
    static LightQz::BoxCollider2DQuick* AddCollider(runtime::Node& node) {
        auto* collider = node.Add<LightQz::BoxCollider2DQuick>();
        LightQz::WgtTools::UpdateWidgetCollider(&node);
        return collider;
    }
    /// Adds a hittable quad of 100 by 100 pixels and runs a frame, so that it is visible.
    runtime::Node* AddTarget(runtime::Vec3 position = {}, int depth = 0, runtime::Node* parent = nullptr) {
        runtime::Node& node = AddQuad(parent, position, depth)->GetNode();
        AddCollider(node);
        Frames();
        return &node;
    }

    LightQz::UICamera* eventCamera = root->GetBelow<LightQz::UICamera>();
};
