#pragma once

#include <memory>

#include "components/option/SceneNodeOption.h"
#include "objects/display/DisplayAttachInfo.h"
#include "objects/display/attach/AttachFeature.h"
#include "objects/tables/VirtualPointCsv.h"
#include "runtime/graphics/Material.h"
#include "runtime/graphics/Renderer.h"
#include "tests/support/ObjectFixture.h"

namespace LightQz {

/// The started object fixture, with the helpers that the tests of displays and their features share.
class DisplayFixture : public ObjectFixture {
protected:
    DisplayFixture() { Start(); }

    /// Deletes the display and runs frames until it has been destroyed.
    static void Delete(DisplayObjectQz& display) {
        Registry().DeleteDisplayObject(display.GetDisplayHandle());
        FramesUntil([] { return Registry().WaitingDisplayNums() == 0; });
    }
    /// Attaches a resource and runs frames until it has been placed.
    static AttachInfo& Attach(DisplayObjectQz& display, eBoneName bone, int32_t resID, bool flash = false) {
        DisplayAttachInfo* request = DisplayAttachInfo::NewEmpty_Engine(bone, resID, false, 0);
        request->bNeedFlash = flash;
        display.AttachByInfo(request);
        AttachInfo& attachment = *display.GetAttachFeature()->GetBoneAttachInfo(bone)->back();
        FramesUntil([&attachment] { return attachment.IsAttached(); });
        return attachment;
    }
    static void Mount(DisplayObjectQz& rider, DisplayObjectQz& mount) {
        mount.AddRefObject(rider, eBoneName::eRide_link, false);
        FramesUntil([&rider] { return rider.GetNode()->Parent() != nullptr; });
        Frames();
    }
    static void AddVirtualPoint(int32_t displayID, eBoneName slot, std::string_view cell) {
        auto row = std::make_shared<VIRTUALPOINT>();
        row->uID = displayID;
        row->FromString(VIRTUALPOINT::BoneName2Index(slot), cell);
        CsvWrapperManager::Inst->GetCsv<VirtualPointCsv>(eAllCSV::eVirtualPoint)->Add(row);
    }
    /// The material of the body's first renderer.
    static runtime::Material& MaterialOf(const DisplayObjectQz& display) {
        return *display._GetInnerObject()->m_voz->GetRenderer(std::nullopt)->SharedMaterial();
    }
    /// How many users a resource has besides its manager.
    static int32_t UsersOf(int32_t resID) {
        const std::shared_ptr<Resource> resource = Service().GetResource(resID);
        const int32_t users = resource != nullptr ? resource->GetRef() - 2 : 0;
        Service().UnLoadResource(resource);
        return users;
    }
};

}  // namespace LightQz
