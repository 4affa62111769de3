#include "fuzz/players/Player.h"

namespace {

class MenusPlayer : public Player {
protected:
    void Begin() override {
        Bake();
        PlayToTheWorld();
    }
    void Act() override { Step("wait"); }
    void Compare() override { EXPECT_TRUE(Eval<bool>("World.hero")); }
};

TEST_F(MenusPlayer, SeesWhatTheModelSays) {
    Play();
}

}  // namespace
