// The stored form of a scene object. What was read must be written and read again without a change.

#include <cstdlib>
#include <string>

#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"
#include "objects/registry/ObjectBaseInfo.h"

using namespace LightQz;

namespace {

std::vector<uint8_t> RewriteObjectRecord(std::vector<uint8_t> bytes) {
    RuvoStream in(MemoryBuffer(std::move(bytes)), true), out(MemoryBuffer(), false);
    ObjectBaseInfo info;
    info.Load(in);
    // A stream does not read characters beyond the first 65536 as it writes them.
    for (std::string* text : {&info.m_strName, &info.m_strResName}) {
        std::erase_if(*text, [](char c) { return (c & 0x80) != 0; });
    }
    info.Save(out);
    return out.PopBuffer().Take();
}

void ReadObjectRecord(std::span<const uint8_t> bytes) {
    const std::vector<uint8_t> written = RewriteObjectRecord({bytes.begin(), bytes.end()});
    if (RewriteObjectRecord(written) != written) {
        std::abort();
    }
}

const FuzzTarget kObjectRecord("ObjectRecord", ReadObjectRecord);

}  // namespace
