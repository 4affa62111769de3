#include "fuzz/players/Player.h"

namespace {

class FiguresPlayer : public Player {
protected:
    void Begin() override {
        Bake();
        PlayToTheWorld();
    }
    void Act() override { Step("wait"); }
    void Compare() override { EXPECT_TRUE(Eval<bool>("World.hero")); }
};

TEST_F(FiguresPlayer, SeesWhatTheModelSays) {
    Play();
}

}  // namespace
