// Whether memory grows while the sample is played at random. NIGHT_FRAMES and NIGHT_SEED choose the run.

#include <malloc.h>
#include <unistd.h>

#include <cstdio>
#include <fstream>

#include "bench/TemporaryFolder.h"
#include "tests/client/night/RandomPlayer.h"

namespace {

class LongNight : public RandomPlayer {
public:
    bool KeepsItsMemory() {
        constexpr double kAllowedGrowth = 1.05;
        const int length = Setting("NIGHT_FRAMES", 100000);
        StartPlaying();
        std::vector<double> resident;
        for (int tenth = 1; tenth <= 10; ++tenth) {
            while (frames < length / 10 * tenth) {
                Act();
            }
            resident.push_back(ResidentMegabytes());
            const struct mallinfo2 heap = mallinfo2();
            std::printf("Frame %6d: %.1f MB resident, %.2f MB of heap in use, %.2f MB in Lua\n", frames,
                        resident.back(), static_cast<double>(heap.uordblks + heap.hblkhd) / 1e6,
                        Eval<double>("collectgarbage('count')") / 1e3);
        }
        const double growth = resident.back() / resident[1];
        std::printf("Memory after the last tenth: %.3f times that after the second (limit %.2f)\n", growth,
                    kAllowedGrowth);
        return problems.empty() && growth <= kAllowedGrowth;
    }

private:
    static double ResidentMegabytes() {
        double pages = 0, residentPages = 0;
        std::ifstream("/proc/self/statm") >> pages >> residentPages;
        return residentPages * static_cast<double>(sysconf(_SC_PAGESIZE)) / 1e6;
    }

    void TestBody() override {}
};

}  // namespace

int main() {
    const TemporaryFolder folder;
    return LongNight().KeepsItsMemory() ? 0 : 1;
}
