#include "elements/records/ElementStreamData.h"

#include "elements/records/ElementArchive.h"

namespace LightQz {

void ELEMENTSTREAMDATA::Load(RuvoStream& stream) {
    ElementArchive archive(stream, ElementArchive::Read);
    Fields(archive);
}

void ELEMENTSTREAMDATA::Save(RuvoStream& stream) {
    ElementArchive archive(stream, ElementArchive::Write);
    Fields(archive);
}

void ELEMENTSTREAMDATA::LoadFromTxt(ElementRuvoText& text) {
    ElementArchive archive(text, ElementArchive::Read);
    Fields(archive);
}

void ELEMENTSTREAMDATA::SaveToTxt(ElementRuvoText& text) {
    ElementArchive archive(text, ElementArchive::Write);
    Fields(archive);
}

}  // namespace LightQz
