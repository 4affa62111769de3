/*
 * Ties the life of the dropped items to their model. `Initialization` requests it, and the
 * callback builds the background once it has loaded. Until then `background` returns null and
 * `Update` does nothing.
 */
#include "objects/overlays/drops/DropItemHandler.h"

#include <memory>
#include <utility>

#include "objects/overlays/drops/DPBackground.h"
#include "resources/core/ResourceUse.h"
#include "runtime/core/Required.h"
#include "runtime/scene/Node.h"

namespace LightQz {
namespace {

// `background` is declared last so that it is destroyed before the model from which it was made.
struct DropState {
    ResourceUse model;
    std::unique_ptr<DPBackground> background;
};

DropState& Drops() {
    static DropState& state = *new DropState;  // It must not touch nodes when the process exits.
    return state;
}

void OnDropModelEnded(bool loaded) {
    if (loaded) {
        DropState& drops = Drops();
        drops.background = std::make_unique<DPBackground>(runtime::Required(drops.model.Content<runtime::Node>()));
    }
}

}  // namespace

void DropItemHandler::Initialization() {
    if (ResourceUse& model = Drops().model; !model) {
        model.Request(s_resID, &OnDropModelEnded);
    }
}

DPBackground* DropItemHandler::background() {
    return Drops().background.get();
}

void DropItemHandler::Update() {
    if (DPBackground* items = background()) {
        items->Update();
    }
}

void DropItemHandler::Reset() {
    // An empty state takes the place of the old one first, and the old one is destroyed on return,
    // so `background()` is already null by then.
    const DropState ended = std::exchange(Drops(), {});
}

}  // namespace LightQz
