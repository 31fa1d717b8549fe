/*
 * Checks which animator states an animal beside the board takes up when board events, a poke or
 * the roarburst meter reach it. The fixture shows a fixed board, and Bring puts a figure under the
 * same root and adds the reactions to it. Answers then fires one event from the same idle state as
 * often as asked and collects the states that follow, so that a table can compare whole sets. The
 * zebra's test does without the table and follows her position over game time.
 */
#include "app/config/animals/animal_config.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/rules/hints/hint.h"
#include "core/events/global_event.h"
#include "tests/board/view/board_scene.h"
#include <set>

namespace {

// The player's animal beside a board.
class AnimalReactionsTest : public BoardSceneTest {
protected:
    AnimalReactionsTest() { Show(DrawnBoard("rgrbo grbog bogrb obrgo grobr grrbo rgbog")); }
    void Bring(const char* figure, const char* name) {
        // Sets both references that the tests use, so it has to run before Answers.
        animal = engine::Instantiate(Load(figure), root)->Find<AnimalHiRes>();
        animal->Init(AnimalConfig::Find(name));
        moves = animal->Root()->Add<BoardAnimalAnimations>();
        engine::RunFrames(2);
    }
    // What the animal can do when it hears of something. Some of it is left to chance.
    std::set<std::string> Answers(const std::function<void()>& happen, int times = 1) {
        std::set<std::string> states;
        for (; times > 0; times--) {
            // Each round starts from the idle state again, or the answer of the last round would
            // pass for one of this round.
            animal->Anim()->Play("GB_Excited_Idle_Left_01", 0, 0);
            happen();
            // No frame runs in between, so a state counts just when the animator reports it as
            // soon as the event returns.
            states.insert(animal->Anim()->State());
        }
        // Still idling means no answer. Without this line an event that is ignored would give a
        // set of one instead of an empty one.
        states.erase("GB_Excited_Idle_Left_01");
        return states;
    }
    Ref<AnimalHiRes> animal;
    Ref<BoardAnimalAnimations> moves;
};

TEST_F(AnimalReactionsTest, ItCheersAndPointsUnlessItIsBusy) {
    Bring("Figures/Lion/pfLion", "Lion");
    auto match = [this](MatchCombo::MatchTypes type) {
        return [this, type] {
            MatchCombo combo;
            combo.type = type;
            board->MatchComboEvent.Invoke(&combo);
        };
    };
    auto cascade = [this](int count) { return [this, count] { board->CascadeFinishedEvent.Invoke(count); }; };
    auto hint = [this](int rowsUp) {
        return [this, rowsUp] {
            Hint shown;
            shown.SourceY = board->ActiveMinY + rowsUp;
            board->HintSwapEvent.Invoke(&shown);
        };
    };
    using enum MatchCombo::MatchTypes;
    // The rows sit on both sides of a limit: 5 cascades leave the animal cold, 6 are great and 8
    // amazing; a hint 4 rows up is pointed at in the middle, one 5 rows up high.
    struct {
        const char* what;
        std::function<void()> happen;
        std::set<std::string> answers;
    } cases[] = {
        {"match of 3", match(MATCH_3), {}},
        {"match of 4", match(MATCH_4_SQUARE), {"GB_Good_React_Left_01"}},
        {"match of 5", match(MATCH_5), {"GB_Great_React_Left_01"}},
        {"match like an L", match(MATCH_L), {"GB_Great_React_Left_01"}},
        {"5 cascades", cascade(5), {}},
        {"6 cascades", cascade(6), {"GB_Great_React_Left_01"}},
        {"8 cascades", cascade(8), {"GB_React_Amazing_Left_01"}},
        {"hint 4 rows up", hint(4), {"GB_Impatient_Idle_Left_01", "GB_Point_Mid_Left_01"}},
        {"hint 5 rows up", hint(5), {"GB_Impatient_Idle_Left_01", "GB_Point_High_Left_01"}},
        {"poke", [this] { moves->Poke(); }, {"GB_Poke_Left_01"}},
    };
    for (auto& [what, happen, answers] : cases) {
        moves->SetBool("Worried", false);
        // Sets are compared, so a rare answer must turn up as well. If two answers were equally
        // likely, 40 rounds would miss one of them about once in 2^39 runs.
        EXPECT_EQ(Answers(happen, 40), answers) << what;
        moves->SetBool("Worried", true);
        EXPECT_EQ(Answers(happen, 40), std::set<std::string>()) << what << ", with few moves left";
    }
}

TEST_F(AnimalReactionsTest, AZebraCrossesTheBoardAndIsBackAtHerPlace) {
    Bring("Figures/Zebra/pfZebra", "Zebra");
    auto& zebra = moves->Object();
    Vector3 home = zebra.Position();
    // Without a place to run to she fires on the spot.
    GlobalEvent->RoarburstMeterTriggered.Invoke();
    EXPECT_EQ(animal->Anim()->State(), "GB_Roarburst_Left_L2R_01");
    engine::RunSeconds(4);
    EXPECT_EQ(zebra.Position(), home);

    // An object of this name gives her a place to run to. The same event that left her at home
    // above now sends her off.
    SceneObject::Make("CrocLocBite");
    GlobalEvent->RoarburstMeterTriggered.Invoke();
    engine::RunSeconds(3.1f);
    auto last = view->GetBottomRightTile()->Object().Position();
    EXPECT_NEAR(zebra.Position().x, last.x + 0.5f, 0.001f);
    // 3.1 + 5.9 = 9.0 seconds after the start she is still away, and at 9.2 she is home, so her
    // return falls between the two.
    engine::RunSeconds(5.9f);
    EXPECT_NE(zebra.Position(), home);
    engine::RunSeconds(0.2f);
    EXPECT_EQ(zebra.Position(), home);
}
}
