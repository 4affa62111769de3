// The photo-stage table in its binary form, or as the cells of one text row.

#include <string>

#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"
#include "objects/photo/PhotoStageCsv.h"
#include "objects/photo/RenderTargetPhotoStage.h"

using namespace LightQz;

namespace {

// Loads a table from the input, in the form that the first byte's lowest bit selects, and, if it
// finds entry 0, builds a stage from it and updates its direction and background.
void ReadPhotoStageTable(std::span<const uint8_t> bytes) {
    if (bytes.empty()) {
        return;
    }
    PhotoStageCsv table;
    if ((bytes[0] & 1) != 0) {
        // The fixed text ends with a comma, which leaves the first cell empty: input 0,x puts 0
        // under a and x under b.
        table.LoadByString(
            "控制列,a,b,c,d,e,f,g,h,i,j\n,a,b,c,d,e,f,g,h,i,j\n"
            ",int,string,int,int,bool,string,string,string,string,string\n5\n," +
            std::string(bytes.begin() + 1, bytes.end()));
    } else {
        RuvoStream stream(MemoryBuffer({bytes.begin() + 1, bytes.end()}), true);
        table.LoadStream(&stream);
    }
    if (const PhotoStageData* data = table.Find(0)) {
        RenderTargetPhotoStage stage(*data);
        stage.UpdateDirection(0, 1);
        stage.UseBackground(0);
    }
}

const FuzzTarget kPhotoStageTable("PhotoStageTable", ReadPhotoStageTable);

}  // namespace
