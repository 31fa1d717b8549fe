/*
 * Checks the small animated boards that explain a game element, first alone and then in the game.
 * The first tests build boards from clips in code and compare the moments at which they end. The
 * next load a finished panel over the title and watch its pieces, starting with a fresh round each
 * time, as the boards repeat without end. Others start a level and follow when a lesson opens,
 * what holds it back and how it lets the level go on. The last runs once for each demonstration
 * panel found in the content folder.
 */
#include "app/config/local_config.h"
#include "app/game/current_level.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/powers/boosters/powerup_menu_object.h"
#include "board/screens/board_steps.h"
#include "board/view/board_startup_manager.h"
#include "board/view/creatures/river_animals.h"
#include "engine/animation/animator.h"
#include "engine/render/renderer.h"
#include "services/social/chat_service.h"
#include "story/tutorials/demonstration/ftue_animation.h"
#include "story/tutorials/demonstration/ftue_creatures.h"
#include "story/tutorials/demonstration/ftue_hippo.h"
#include "story/tutorials/ftue_anim_board.h"
#include "story/tutorials/ftue_animation_controller.h"
#include "tests/support/mouse_test.h"
#include "tests/support/screens_test.h"
#include <filesystem>

namespace {

// Boards that are made of code, on a clock that the test moves.
class DemonstrationBoardTest : public testing::Test {
protected:
    DemonstrationBoardTest() {
        engine::ResetEngine();
        engine::Time->SetStepped(true);
        area = SceneObject::Make("Area");
    }
    ~DemonstrationBoardTest() override { engine::ResetEngine(); }

    // Each board is a child of the same area, where the controller that plays them in turn is
    // added later.
    Ref<FTUEAnimBoard> AddBoard() { return area->AddChild("Board")->Add<FTUEAnimBoard>(); }
    static Ref<FTUEAnimation> AddPiece(const Ref<FTUEAnimBoard>& board, std::vector<FTUEAnimClip> clips) {
        auto piece = board->Object().AddChild("Piece")->Add<FTUEAnimation>();
        piece->AnimCollection = std::move(clips);
        return piece;
    }
    // The shifts aren't lengths: 2 and 1 bring a piece to the place 70, 0 in the first test below.
    static FTUEAnimClip Clip(AnimationType type, float seconds, int x = 0, int y = 0) {
        FTUEAnimClip clip;
        clip.Type = type;
        clip.Duration = seconds;
        clip.ShiftX = x;
        clip.ShiftY = y;
        return clip;
    }
    float Now() const { return float(engine::Time->GameTime() - _begin); }

    Ref<SceneObject> area;

private:
    double _begin = engine::Time->GameTime();
};

TEST_F(DemonstrationBoardTest, ABoardEndsHalfASecondAfterItsLastPiece) {
    using enum AnimationType;
    auto board = AddBoard();
    // Shorter than any of the pieces, to show that the pieces decide. They take 1.5, 2 and 2.5
    // seconds, and half a second after the longest makes the 3 that is expected.
    board->Duration = 0.1f;
    auto moving = AddPiece(board, {Clip(IDLE, 0.5f), Clip(MOVE, 1, 2, 1)});
    AddPiece(board, {Clip(IDLE, 2)});
    AddPiece(board, {Clip(IDLE, 1), Clip(ROTATE, 1), Clip(SCALE, 0.5f)});
    std::vector<float> ends;
    board->BoardAnimationFinishedEvent.Register(engine::Nobody, [&] { ends.push_back(Now()); });
    board->Init({});
    engine::RunFrames(1);
    // Both times are fixed before the loop starts. A round takes about 4 seconds, so the second
    // begins after a pause and shows that a board can be played again.
    for (float begin : {Now(), Now() + 5}) {
        engine::RunUntil([&] { return Now() >= begin; });
        board->MakeBoardVisible(true);
        board->AnimateBoard();
        // Also true in the second round, after the piece had moved in the first.
        EXPECT_EQ(moving->Object().LocalPosition(), Vector3());
        engine::RunSeconds(4);
        EXPECT_EQ(moving->Object().LocalPosition(), Vector3(70, 0, 0));
        // An ASSERT, because back must not be called on an empty vector.
        ASSERT_FALSE(ends.empty());
        EXPECT_NEAR(ends.back() - begin, 3, 0.04f);
        board->MakeBoardVisible(false);
        board->ResetBoard();
        EXPECT_EQ(moving->Object().LocalPosition(), Vector3());
    }
    EXPECT_EQ(ends.size(), 2u);
}

TEST_F(DemonstrationBoardTest, BoardsFollowEachOtherInACircle) {
    std::string told;
    for (const char* name : {"a", "b"}) {
        auto board = AddBoard();
        AddPiece(board, {Clip(AnimationType::IDLE, 0.5f)});
        // Writes the board's name and the time in half seconds, so "a3" is board a ending at 1.5
        // seconds.
        board->BoardAnimationFinishedEvent.Register(
            engine::Nobody, [&, name] { told += name + std::to_string(std::lround(Now() * 2)); });
    }
    auto controller = area->Add<FTUEAnimationController>();
    // Less than the shortest pause, so it has no effect on the times below. Each board takes 1
    // second with its closing half second: a ends at 0.5 + 1 = 1.5, b at 1.5 + 0.5 + 0.5 + 1 =
    // 3.5, and a again at 5.5.
    controller->ResetTime = 0.2f;
    controller->AnimationComplete.Register(engine::Nobody, [&] { told += "!"; });
    // Stops before b would end for the second time, at 7.5 seconds.
    engine::RunSeconds(7);
    // A pause of half a second at least before and after each.
    EXPECT_EQ(told, "a3b7!a11");
    engine::Destroy(area);
    // Long enough for that second end of b, which must not come once the area is destroyed.
    engine::RunSeconds(4);
    EXPECT_EQ(told, "a3b7!a11");
}

TEST_F(DemonstrationBoardTest, APieceKnowsItsColorByTheNameOfItsPicture) {
    // Capitals don't matter, and the colour may stand anywhere in the name. With two of them red
    // wins over green, although green comes first. A name without a known colour gives NONE, as
    // does a missing picture.
    struct {
        const char* name;
        BlockColors color;
    } pictures[] = {{"piece_blue", BlockColors::BLUE},
                    {"GreenAndRed", BlockColors::RED},
                    {"PurpleRow", BlockColors::PURPLE},
                    {"Rainbow", BlockColors::NONE}};
    // A single pixel will do, since only the name is looked at.
    auto texture = engine::Texture::FromPixels(1, 1, std::vector<std::uint8_t>(4));
    for (auto& [name, color] : pictures)
        EXPECT_EQ(FTUEAnimation::GetColor(engine::Picture::From(texture, {0, 0, 1, 1}, {}, name)), color) << name;
    EXPECT_EQ(FTUEAnimation::GetColor(nullptr), BlockColors::NONE);
}

// ---------------------------------------------------------------------- With everybody who can stand on them

template <class Base> class DemonstrationTestOn : public Base {
protected:
    // Over the title, since that is there soon.
    void Play(const std::string& panel) {
        // Only one panel is there at a time. The game is launched by the first call and used again
        // by later ones.
        engine::Destroy(_panel);
        if (!Base::IsOpen(GameConst::Menu_MainMenu)) this->Launch();
        ASSERT_TRUE(engine::RunUntil([] { return Base::IsOpen(GameConst::Menu_MainMenu); }));
        _panel = engine::Instantiate("Menus/FTUE_Menu/" + panel);
        ASSERT_TRUE(_panel);
    }
    Ref<SceneObject> Piece(std::string_view name) { return _panel->Child("Boards/Board")->Child(name); }
    // Waits until the board has gone and come back, so that the caller starts at the beginning of
    // a round and not somewhere in the middle. The helpers that watch a piece rely on this.
    void WaitForRound() {
        auto board = _panel->Child("Boards/Board");
        ASSERT_TRUE(engine::RunUntil([&] { return !board->Active(); }, 20));
        ASSERT_TRUE(engine::RunUntil([&] { return board->Active(); }, 20));
    }

private:
    Ref<SceneObject> _panel;
};
using DemonstrationTest = DemonstrationTestOn<GameTest>;
using DemonstrationPicturesTest = DemonstrationTestOn<ScreensTest>;

TEST_F(DemonstrationTest, EveryRoundShowsTheSame) {
    Play("Demonstration/EveryAnimation");
    std::string complaints;
    // Collects each warning and error that the panel causes while it plays. The handler writes to
    // a local variable, so the listeners are cleared at the end of the test.
    engine::Log->Listeners.Register(engine::Nobody, [&](const engine::LogLine& line) {
        if (line.kind != engine::LogKind::Info) complaints += std::string(line.text) + "\n";
    });
    std::vector<std::string> rounds;
    for (int round = 0; round < 2; round++) {
        WaitForRound();
        std::string told;
        auto tortoise = Piece("Tortoise")->FindBelow<engine::Animator>();
        // 45 samples, 6 frames apart, cover 270 frames of each round.
        for (int i = 0; i < 45; i++) {
            engine::RunFrames(6);
            told += tortoise->State() + " ";
            for (auto name : {"Tortoise", "Red", "Green", "Nest", "Hippo", "Bird", "Meter", "Pedestal/Winner"}) {
                auto piece = Piece(name);
                Vector3 place = piece->LocalPosition(), scale = piece->LocalScale();
                int shown = 0;
                // Counts the parts that are more than half visible, so a fading piece changes the
                // number once and not with every frame.
                for (auto& part : piece->FindAllBelow<engine::Renderer>()) shown += part->Alpha() > 0.5f;
                // Rounded to whole numbers, so that tiny differences in time between the rounds
                // don't matter. A bigger shift, turn or change of size still does.
                for (float value : {place.x, place.y, scale.x, scale.y, piece->LocalAngles().z, float(shown)})
                    told += std::to_string(std::lround(value)) + " ";
            }
            told += "\n";
        }
        rounds.push_back(told);
    }
    EXPECT_EQ(rounds[0], rounds[1]);
    EXPECT_EQ(complaints, "");
    engine::Log->Listeners.Clear();
}

TEST_F(DemonstrationTest, TheTortoiseStepsAsItGoes) {
    Play("Demonstration/EveryAnimation");
    WaitForRound();
    auto tortoise = Piece("Tortoise")->FindBelow<engine::Animator>();
    std::string states, last;
    for (int i = 0; i < 300; i++) {
        engine::RunFrames(1);
        // Adds a state only when it differs from the one before. As last is empty at first, the
        // state at the beginning is always written down.
        if (std::exchange(last, tortoise->State()) != tortoise->State()) states += last + " ";
    }
    EXPECT_EQ(states, "Idle WalkUp WalkDown WalkRight Sleep Ready Celebrate Defeat Idle ");
}

TEST_F(DemonstrationTest, FrogsLeaveTheHippoOneByOne) {
    Play("_UsedTutorials/hippo_demonstration");
    WaitForRound();
    auto hippo = Piece("Hippo")->Find<FTUEHippo>();
    // The frogs are hidden when the round begins, so a search for visible ones would find none.
    auto frogs = Piece("Hippo")->FindAllBelow<HippoFrogCreature>(Self::Skip, Hidden::Include);
    ASSERT_EQ(frogs.size(), 2u);
    EXPECT_TRUE(hippo->AreAssetsLoaded());
    auto shown = [&] { return int(frogs[0]->Object().Active()) + int(frogs[1]->Object().Active()); };
    std::string counts;
    for (int i = 0; i < 100; i++) {
        engine::RunFrames(6);
        // Writes the number only when it changes. "0210" reads: no frog, both at once, one left,
        // none.
        if (char count = char('0' + shown()); counts.empty() || counts.back() != count) counts += count;
    }
    EXPECT_EQ(counts, "0210");
    EXPECT_EQ(hippo->NumShooedFrogs(), 2);
}

// A level begins once the player has seen enough.
TEST_F(DemonstrationTest, StrangeObstaclesExplainThemselves) {
    ReachWorld();
    // With tutorials skipped the panel wouldn't open, so this comes before the board is started.
    LocalConfig::instance()->SkipFTUE = false;
    GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_19", 19, LevelLocation::MAIN);
    GameManager->WorldFSM->PushState(std::make_shared<StateBoard>());
    constexpr auto panel = "hippo_demonstration";
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(panel); }, 20));
    engine::RunSeconds(2);
    // The level is held back as long as the panel is open; time alone doesn't start it.
    EXPECT_NE(BoardStartupManager::GetState(), BoardStartupState::PLAY_BOARD);
    Press(panel, "ContinueButton");
    EXPECT_TRUE(engine::RunUntil([] { return BoardStartupManager::GetState() == BoardStartupState::PLAY_BOARD; }, 5));
    EXPECT_FALSE(IsOpen(panel));
}

// Claims that the chat always covers the board. Everything else is as in the plain service, which
// takes its place again later.
struct OpenChat : IChatService {
    bool IsOverBoard() const override { return true; }
};
struct LessonOfTwoTest : MouseTest {};
TEST_F(LessonOfTwoTest, TheFirstBirdhousesLeadToTheFirstBoosterAfterAMove) {
    ReachWorld();
    LocalConfig::instance()->SkipFTUE = false;
    // Makes level 6 the next one for this player.
    PlayerState::SetMaxLevelCompleted(5);
    GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_6", 6, LevelLocation::MAIN);
    GameManager->WorldFSM->PushState(std::make_shared<StateBoard>());
    constexpr auto panel = "birdhouse_demonstration";
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(panel); }, 20));
    engine::RunSeconds(2);
    Press(panel, "ContinueButton");
    auto isNext = [] { return IsOpen(GameConst::TUTORIAL_SingleBreaker_1); };
    EXPECT_FALSE(engine::RunUntil(isNext, 3)) << "one lesson before the first move is enough";
    ASSERT_TRUE(engine::RunUntil([] { return IsAwaitingMove(); }, 10));
    // A real drag with the mouse, since it is the player's first move that allows the second
    // lesson.
    engine::Input->Play(DragOf(BestSwap()));
    engine::RunSeconds(0.3f);
    // Opened while the move is still running, before the lesson can come. From here on it is due
    // but has to wait.
    MenuManager->PushMenu(GameConst::Menu_SettingsInGameMenu, true);
    EXPECT_FALSE(engine::RunUntil(isNext, 10)) << "it would lie beneath the pause";
    // The chat takes over before the pause closes. The other way round there would be a gap in
    // which the lesson could open.
    ServiceManager::SetChatService(std::make_shared<OpenChat>());
    MenuManager->PopNow(GameConst::Menu_SettingsInGameMenu);
    EXPECT_FALSE(engine::RunUntil(isNext, 2)) << "or beneath the clan's chat";
    // Now nothing covers the board, and the lesson that was put off must still come without
    // another move.
    ServiceManager::SetChatService(std::make_shared<IChatService>());
    ASSERT_TRUE(engine::RunUntil(isNext, 20));
    engine::RunSeconds(2);
    // Pressing the booster that the lesson points at leads to its second part.
    BoosterController::instance()->GetView(BoosterType::ROCKET)->OnPressed();
    EXPECT_TRUE(engine::RunUntil([] { return IsOpen("SingleBreaker-2"); }, 5));
}

// What each panel of a level looks like, from beginning to end.
class EachDemonstrationTest : public DemonstrationPicturesTest, public testing::WithParamInterface<std::string> {
public:
    static std::vector<std::string> Names() {
        std::vector<std::string> names;
        // Takes the names from the files, so a new panel is tested without a change here. The
        // ending is cut off: only a stem that ends in "_demonstration" counts. The order of a
        // directory isn't fixed, hence the sorting.
        for (auto& file : std::filesystem::directory_iterator(SourceDir("/content/Menus/FTUE_Menu/_UsedTutorials")))
            if (auto name = file.path().stem().string(); name.ends_with("_demonstration")) names.push_back(name);
        std::ranges::sort(names);
        return names;
    }
};
TEST_P(EachDemonstrationTest, CanBeGraspedWithoutTheWords) {
    Play("_UsedTutorials/" + GetParam());
    WaitForRound();
    // The part of the screen that is cut out below is given in pixels, so the size has to be set
    // before.
    engine::Screen->SetSize(640, 360);
    EXPECT_TRUE(WriteFilmStrip(testing::TempDir() + GetParam() + ".png", {245, 20, 186, 186}, 35, 0.2f, 7));
    Take("panel_" + GetParam());

    // Somebody makes a move.
    WaitForRound();
    auto pieces = engine::FindComponents<FTUEAnimation>();
    auto placeOf = [](auto& piece) { return piece->Object().LocalPosition(); };
    std::vector<Vector3> places;
    // Copies the places. The condition below compares them with where the pieces are at that
    // moment, and is met as soon as one piece has moved.
    std::ranges::transform(pieces, std::back_inserter(places), placeOf);
    EXPECT_TRUE(engine::RunUntil([&] { return !std::ranges::equal(pieces, places, {}, placeOf); }, 5));
}
// Names each test after its panel. The test library allows only letters, digits and underscores
// there, so the files must be named that way.
INSTANTIATE_TEST_SUITE_P(, EachDemonstrationTest, testing::ValuesIn(EachDemonstrationTest::Names()),
                         [](auto& each) { return each.param; });
}
