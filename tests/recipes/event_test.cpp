/*
 * A component counts a global event and writes the sum into the label of its own object. The test
 * lets the event happen twice, then destroys the object and expects no listener to be left.
 */
#include "core/engine.h"
#include "core/events/global_event.h"
#include "engine/render/text/label.h"
#include "tests/engine/scene/probe.h"

namespace {

// Writes how many levels the player has won since the start.
class WinCounter : public Component {
public:
    // The event is global and outlasts the object, so OnDestroyed has to take back exactly what is
    // registered here.
    void OnCreated() override { GlobalEvent->LevelComplete.Register(this, &WinCounter::CountWin); }
    void OnDestroyed() override { GlobalEvent->LevelComplete.UnRegister(this, &WinCounter::CountWin); }
    void CountWin() { Object().Find<engine::Label>()->SetText(std::to_string(++_wins)); }

private:
    int _wins = 0;
};
const Register<WinCounter> winCounter("WinCounter");

class EventRecipe : public SceneTest {};

TEST_F(EventRecipe, CountsEachWonLevel) {
    auto counter = engine::Instantiate(Template::Read(R"({"Label": {}, "WinCounter": {}})", "Wins.template"));
    GlobalEvent->LevelComplete.Invoke();
    GlobalEvent->LevelComplete.Invoke();
    EXPECT_EQ(counter->Find<engine::Label>()->Text(), "2");
    engine::DestroyNow(counter);
    EXPECT_EQ(GlobalEvent->LevelComplete.Count(), 0);
}
}
