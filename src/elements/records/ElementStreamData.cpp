/*
 * Runs a record's one field list in either direction, over the binary stream or the text, by
 * wrapping it in an archive. Reads take their layout from the shared data version, which must
 * therefore be set before they are called.
 */
#include "elements/records/ElementStreamData.h"

#include "data/stream/RecordArchive.h"
#include "elements/records/ElementGlobalData.h"

namespace LightQz {

void ELEMENTSTREAMDATA::Load(RuvoStream& stream) {
    RecordArchive archive(stream, RecordArchive::Read, ELEMENT_GLOBAL_DATA::s_dataVersion);
    Fields(archive);
}

void ELEMENTSTREAMDATA::Save(RuvoStream& stream) {
    RecordArchive archive(stream, RecordArchive::Write);
    Fields(archive);
}

void ELEMENTSTREAMDATA::LoadFromTxt(ElementRuvoText& text) {
    RecordArchive archive(text, RecordArchive::Read, ELEMENT_GLOBAL_DATA::s_dataVersion);
    Fields(archive);
}

void ELEMENTSTREAMDATA::SaveToTxt(ElementRuvoText& text) {
    RecordArchive archive(text, RecordArchive::Write);
    Fields(archive);
}

}  // namespace LightQz
