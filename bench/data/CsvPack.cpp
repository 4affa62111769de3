// Loads a table of 50,000 rows into typed records. A csv pack must load at least 10 times as fast as the text form.

#include <array>
#include <memory>
#include <string>
#include <thread>
#include <unordered_map>
#include <vector>

#include "bench/Ratio.h"
#include "data/csv/CsvTable.h"
#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/GlobalConfig.h"

namespace {

using namespace LightQz;

constexpr int kRows = 50000;

/// A character's display settings. Most columns are numbers, or strings that many rows have in common.
struct Display {
    int32_t id = 0, model = 0;
    CsvText remark;
    float size = 1, radius = 1, height = 0, nameHeight = 2;
    bool shadow = false;
    int32_t animations = 0, light = 0;
    std::array<CsvText, 6> slots;
    CsvText box;
    int32_t material = 0;
    float shadowSize = 1;
};

class Displays : public CsvTable<&Display::id> {
protected:
    void Columns(CsvCells& cell, Display& display) override {
        cell(display.id);
        cell(display.model);
        cell(display.remark);
        cell(display.size);
        cell(display.radius);
        cell(display.height);
        cell(display.nameHeight);
        cell(display.shadow);
        cell(display.animations);
        cell(display.light);
        for (CsvText& slot : display.slots) {
            cell(slot);
        }
        cell(display.box);
        cell(display.material);
        cell(display.shadowSize);
    }
};

const std::string& Text() {
    static const std::string text = [] {
        std::string all =
            "Displays,,,,,,,,,,,,,,,,,,,\n"
            "控制列,编号,模型,备注,大小,半径,高度,名字高度,影子,动作,灯光,a,b,c,d,e,f,包围盒,材质,影子大小\n"
            ",id,model,remark,size,radius,height,nameheight,shadow,tree,light,a,b,c,d,e,f,box,material,shadowsize\n"
            ",int,int,string,float,float,float,float,bool,int,int,string,string,string,string,string,string,string,int,"
            "float\n,,,,,,,,,,,,,,,,,,,\n";
        for (int i = 0; i < kRows; ++i) {
            const std::string id = std::to_string(i + 1), kind = std::to_string(i % 300);
            all += "," + id + ",2000" + kind + ",monster" + kind + ",1.25,0." + kind + ",0,2.4,1," + kind +
                   ",0,0,AID3000" + kind + ",0,0,0,0,-1_0_-1_1_2_1,0,1.5\n";
        }
        return all;
    }();
    return text;
}

const std::vector<uint8_t>& Pack() {
    static const std::vector<uint8_t> pack = [] {
        CsvWrapper table;
        table.LoadByString(Text());
        std::unordered_map<std::string, int32_t> indexes;
        std::vector<std::string> texts;
        table.CollectStrPool(indexes, texts, 0);
        RuvoStream stream(MemoryBuffer(), false);
        stream.WriteInt(static_cast<int32_t>(texts.size()));
        for (const std::string& text : texts) {
            stream.WriteString(text);
        }
        stream.WriteInt(1);
        stream.WriteString("displayconfig");
        RuvoStream body(MemoryBuffer(), false);
        CsvEx::SetStringDic(std::move(indexes));
        table.SetIsCombinStr(true);
        table.Csv()->SaveStreamBytes(body, nullptr);
        CsvEx::ClearStringPool();
        stream.WriteInt(static_cast<int32_t>(body.Length()));
        stream.Write(body.GetByteBuffer());
        return stream.PopBuffer().Take();
    }();
    return pack;
}

std::shared_ptr<Displays> LoadText() {
    auto table = std::make_shared<Displays>();
    table->LoadByString(Text());
    table->Destroy();
    return table;
}

}  // namespace

int main() {
    std::thread([] {}).join();                // makes the counters of shared strings atomic
    GlobalConfig::s_bOpenFastCsvRead = true;  // as in the client
    GlobalConfig::SetUseDevelop(false);
    CsvWrapperManager tables;
    tables.AddCSVCreate<Displays>(eAllCSV::eDisplay);
    RuvoStream stream(MemoryBuffer(Pack()), true);
    const auto loadPack = [&] {
        stream.Seek(0);
        tables.LoadStream(stream, true);
        const auto table = tables.GetCsv<Displays>(eAllCSV::eDisplay);
        tables.RemoveCSV(eAllCSV::eDisplay);
        return table;
    };
    if (LoadText()->Rows().size() != kRows || loadPack()->Rows().size() != kRows) {
        return 1;
    }
    return WithinRatio("A table from its pack, against its text", 0.1, loadPack, &LoadText) ? 0 : 1;
}
