/*
 * Shows a run on the endless path as a strip that slides under the player's token, and plays a
 * scene when somebody's score is passed. TurtleTracksUI copies the own token for each distinct
 * score, places the copies by ShiftAmount, and marks the same distances on the board. Both the
 * strip and the tokens listen to StepTakenEvent. A token that is beaten stops listening, removes
 * its marker and moves over to the menu's canvas, where it flies, lands and is destroyed. The two
 * pieces of ground take turns, so the strip has no end.
 */
#include "events/endless/race_track.h"
#include "app/player/player_names.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/constants/resource_names.h"
#include "core/constants/sfx_names.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "engine/ui/tweens.h"
#include "events/end_of_content_event.h"
#include "events/race_group.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "social/friends/name_field_detection.h"
#include <numbers>

static const Register<PlayerOnTrack> player("PlayerOnTrack");
static const Register<RepeatedTrack> repeatedTrack("RepeatedTrack");
static const Register<TurtleTracksUI> track("TurtleTracksUI");

// ---------------------------------------------------------------------- Who is on the track

void PlayerOnTrack::Describe(Fields& fields) { ENGINE_FIELDS(Picture, PointerArrow, OwnRing); }

void PlayerOnTrack::Init(const BasicLeaderboardModel& runner, int score) {
    _runner = runner;
    _score = score;
    if (auto icon = Picture ? runner.Icon() : nullptr) Picture->SetPicture(icon);
    CGUtil::SetActive(OwnRing, runner.IsLocal());
    // The player's own token gets a score of 0 and so doesn't listen. A null _level means that
    // there is nothing to unregister.
    _level = score > 0 ? BoardUtil::InGameModel() : nullptr;
    if (_level && _level->MyInfinitePathTracker)
        _level->MyInfinitePathTracker->StepTakenEvent.Register(this, &PlayerOnTrack::beatFriend);
}
void PlayerOnTrack::OnDestroyed() {
    StopListening();
    // The marker hangs on a tile of the board, not below this token, so it wouldn't go along with
    // it.
    if (FriendIconBoard) engine::Destroy(FriendIconBoard);
}
void PlayerOnTrack::StopListening() {
    if (_level && _level->MyInfinitePathTracker)
        _level->MyInfinitePathTracker->StepTakenEvent.UnRegister(this, &PlayerOnTrack::beatFriend);
    // Makes a second call harmless: beatFriend stops listening long before OnDestroyed does it
    // again.
    _level = nullptr;
}

void PlayerOnTrack::animateFollowThrough() {
    constexpr float up = 0.2f, down = 0.1f, rest = -90, ahead = -97, leaning = 7;
    Ref<SceneObject> token = Object();
    // A quick next step cuts off the nod that is still running. As the targets are fixed values
    // and not offsets, the token still comes to rest at -90 and upright.
    engine::CancelTweens(token);
    engine::MoveLocalX(token, ahead, up).Then(token, [=] { engine::MoveLocalX(token, rest, down); });
    engine::TurnLocalZ(token, leaning, up).Then(token, [=] { engine::TurnLocalZ(token, 0, down); });
}

// ---------------------------------------------------------------------- The player passes it

static constexpr float INITIAL_DELAY = 0.25f, ICON_FLY_TIME = 0.75f, TEXT_APPEAR_DELAY = 0.25f,
                       TEXT_TRANSFORM_DURATION = 0.4f, NAME_APPEAR_DELAY = 0.1f, TEXT_DURATION = 1;

// Beside the menu's canvas an effect has the size that it has on the board.
static Ref<EffectController> ShowEffect(EffectId effect, const Ref<SceneObject>& place) {
    auto* menu = InGameMenuController::instance();
    return menu ? ParticleManager::Play(effect, place->Position(), {}, -1, &menu->Object()) : nullptr;
}

static void HideWhenEmpty(const Ref<SceneObject>& canvas) {
    // Several tokens can be on the canvas at once, so the last one to leave hides it.
    if (canvas && canvas->FindAllBelow<PlayerOnTrack>().empty()) canvas->SetActive(false);
}

void PlayerOnTrack::beatFriend(int steps) {
    auto* menu = InGameMenuController::instance();
    // The score has to be exceeded, not just reached: a token with 12 reacts to step 13. If the
    // menu or its canvas is missing it goes on listening, and a later step can still set it off.
    if (_score >= steps || !menu || !menu->YouPassedCanvas) return;
    // Comes first, so that further steps during the scene don't start it again.
    StopListening();
    RemoveMarker();
    SoundManager::PlaySFX(SFXNames::PARK_NOTIFICATION);
    // The token takes off after 0.25 seconds and lands at 1.0, and the text starts at 1.25.
    After(INITIAL_DELAY, [this] { Fly(); });
    After(INITIAL_DELAY + ICON_FLY_TIME + TEXT_APPEAR_DELAY, [this] { ShowText(); });
}

void PlayerOnTrack::RemoveMarker() {
    constexpr float shrinking = 0.25f;
    // The field is emptied before the animation, which from here on is what destroys the marker.
    auto marker = std::exchange(FriendIconBoard, nullptr);
    if (!marker || marker->ChildCount() == 0) return;
    engine::Scale(marker->Child(0), 0, shrinking).Then(marker, [marker] { engine::Destroy(marker); });
}

void PlayerOnTrack::Fly() {
    constexpr float degrees = 1800;
    auto* menu = InGameMenuController::instance();
    // Asked again, since the menu may have gone during the initial delay.
    if (!menu || !menu->YouPassedCanvas) return;
    Ref<SceneObject> token = Object(), canvas = menu->YouPassedCanvas;
    ShowEffect(EffectId::MatchMarathonFriendBumpEffect, token);
    auto trail = ShowEffect(EffectId::MatchMarathonFriendTrailEffect, token);
    SoundManager::PlaySFX("comp_text_fly");
    menu->ShowPowerupBacker(true, false);
    canvas->SetActive(true);
    // Before the start of the arc is read, because the local position is relative to the new
    // parent.
    token->SetParent(canvas);
    CGUtil::SetActive(PointerArrow, false);
    // In an arc to the middle, and larger on the way.
    Vector3 from = token->LocalPosition();
    float size = token->LocalScale().x;
    constexpr float aside = 144, grown = 0.5f, pi = std::numbers::pi_v<float>;
    engine::Schedule
        ->Value(token, 0.f, 1.f, ICON_FLY_TIME,
                [=](float t) {
                    // Zero at both ends and 1 in the middle, so the bend and the extra size vanish
                    // on arrival. Halfway the token is 144 to the side of the straight line; with
                    // a size of 0.6 its scale there is 0.6 + 0.2 + 0.5 = 1.3. At the end it stands
                    // at 0, 0 with a scale of 1.
                    float arc = std::sin(pi * t);
                    token->SetLocalPosition({from.x * (1 - t) + aside * arc, from.y * (1 - t), from.z});
                    token->SetLocalScale(size + (1 - size) * t + grown * arc);
                    // The trail isn't a child of the token, so it is moved along by hand.
                    if (trail) trail->Object().SetPosition(token->Position());
                })
        .Then(this, [=, this] {
            if (trail) trail->StopEffect();
            Land();
        });
    // 1800 degrees are five full turns, so the token lands upright.
    engine::TurnAroundLocal(token, {0, 0, 1}, degrees, ICON_FLY_TIME);
}

void PlayerOnTrack::Land() {
    constexpr float squash = 0.075f, seen = 1.5f, leaving = 0.4f;
    Ref<SceneObject> token = Object();
    ShowEffect(EffectId::MatchMarathonFriendLandEffect, token);
    engine::Scale(token, {1.1f, 0.9f, 1}, squash).PingPong(2);
    // The callbacks hold the token itself and need nothing of this component.
    After(seen, [token] {
        engine::Scale(token, 0, leaving).With(Ease::InBack).Then(token, [token] {
            // Fetched before the token is detached, as it has no parent after that. Detaching in
            // turn has to come before HideWhenEmpty, which would otherwise count this token.
            auto canvas = token->Parent();
            token->SetParent({});
            engine::Destroy(token);
            HideWhenEmpty(canvas);
        });
    });
}

// Grows, is read, and goes again.
static void Show(const Ref<SceneObject>& text, float delay, float seen, std::function<void()> gone) {
    text->SetActive(true);
    // The texts belong to the menu and are shared by all tokens. Passing two people in quick
    // succession starts the text afresh.
    engine::CancelTweens(text);
    text->SetLocalScale(0);
    engine::Scale(text, 1, TEXT_TRANSFORM_DURATION).Delay(delay).With(Ease::OutBack).Then(text, [=] {
        engine::Scale(text, 0, TEXT_TRANSFORM_DURATION).Delay(seen).With(Ease::InBack).Then(text, [=] {
            text->SetActive(false);
            if (gone) gone();
        });
    });
}

void PlayerOnTrack::ShowText() {
    auto* menu = InGameMenuController::instance();
    if (!menu || !menu->FriendOnPathText || !menu->FriendOnPathName) return;
    auto& contact = _runner.Player.MySocialFriend;
    bool isOwn = _runner.IsLocal();
    // Someone who isn't among the player's contacts gets the flight but no text, so the backer
    // that Fly has shown must go here.
    if (!isOwn && !contact) return menu->ShowPowerupBacker(false, false);
    CGUtil::SetText(menu->FriendOnPathText, Localizer::Key(isOwn ? "beat_yourself_path" : "beat_friend_path_pass"));
    // The sentence stays 0.1 seconds longer because the name starts 0.1 later: 0.4 + 1.1 and 0.1 +
    // 0.4 + 1 both make 1.5, so they begin to go together.
    Show(&menu->FriendOnPathText->Object(), 0, TEXT_DURATION + NAME_APPEAR_DELAY, [] {
        // Looked up again, because this runs when the text has gone and the menu may have been
        // closed by then.
        auto* menu = InGameMenuController::instance();
        if (!menu) return;
        menu->ShowPowerupBacker(false, false);
        HideWhenEmpty(menu->YouPassedCanvas);
    });
    // The own run may have no contact, which is why isOwn is tested before the name is read.
    CGUtil::SetText(menu->FriendOnPathName, isOwn ? "" : contact->Name);
    if (isOwn) return;
    if (auto font = menu->FriendOnPathName->Object().Find<NameFieldDetection>()) font->TextUpdated();
    Show(&menu->FriendOnPathName->Object(), NAME_APPEAR_DELAY, TEXT_DURATION, nullptr);
}

// ---------------------------------------------------------------------- The ground

void RepeatedTrack::Init(int offset) {
    // The ticks are collected at the first call and kept, since the ground is set up again each
    // time it moves to the front.
    if (auto ticks = _ticks.empty() ? Object().Child("Ticks") : nullptr)
        for (int i = 0; i < ticks->ChildCount(); i++) _ticks.push_back(ticks->Child(i));
    // Hides the first ones: an offset of 2 turns off ticks 0 and 1, and 0 shows them all.
    for (int i = 0; i < int(_ticks.size()); i++) CGUtil::SetActive(_ticks[std::size_t(i)], i >= offset);
}

static void Show(const Ref<engine::UIRect>& ground, int offset) {
    if (auto ticks = ground->Object().Find<RepeatedTrack>()) ticks->Init(offset);
}

// ---------------------------------------------------------------------- The track

void TurtleTracksUI::Describe(Fields& fields) {
    ENGINE_FIELDS(LocalPlayer, Way, OppenentsT, BG1, BG2, ShiftAmount, ShiftDuration);
    fields("AddRivalFriendsMarkersOnBoard", &TurtleTracksUI::AddRivalFriendsMarkersOnBoard);
}

void TurtleTracksUI::OnStart() {
    constexpr int belowTheStart = 2;
    // If a part is missing the strip stays still: nothing is registered and no tokens are made.
    if (!LocalPlayer || !Way || !OppenentsT || !BG1 || !BG2) return;
    BG1->SetPosition({0, BG1->Position().y});
    // One width to the right, so the two pieces join without a gap.
    BG2->SetPosition({BG1->Size().x, BG2->Position().y});
    Show(BG1, belowTheStart);
    Show(BG2, 0);
    _level = BoardUtil::InGameModel();
    if (_level && _level->MyInfinitePathTracker)
        _level->MyInfinitePathTracker->StepTakenEvent.Register(this, &TurtleTracksUI::onStepTaken);
    // Copies of the player's token, which has no face yet: those who hide from others keep it that way.
    loadPlayers();
    BasicLeaderboardModel own;
    own.Player.MySocialFriend = SocialFriend(ServiceManager::QuboClient().ClientId(), PlayerState::GetPlayerName());
    // A score of 0 keeps the own token from listening for its own defeat.
    LocalPlayer->Init(own, 0);
    // Needs the tokens from loadPlayers, whose pictures it puts on the markers.
    AddRivalFriendsMarkersOnBoard();
}
void TurtleTracksUI::OnDestroyed() {
    if (_level && _level->MyInfinitePathTracker)
        _level->MyInfinitePathTracker->StepTakenEvent.UnRegister(this, &TurtleTracksUI::onStepTaken);
    for (auto& opponent : _opponents)
        if (opponent) engine::Destroy(&opponent->Object());
}

// One for each score, the lowest first. Of equal ones that nearer to the end of the list.
void TurtleTracksUI::loadPlayers() {
    auto event = EndOfContentEvent::Get();
    if (!event) return;
    // A new best still stands at its old place there.
    auto runs = event->CachedLeaderboard;
    CountOwnScore(runs, event->BestScore());
    // Starting from 0 also leaves out those who have no score yet. Read from the end, 0, 5, 5 and
    // 9 give two tokens, at 5 and at 9.
    std::int64_t last = 0;
    for (auto row = runs.rbegin(); row != runs.rend(); ++row) {
        auto score = row->Score;
        if (std::exchange(last, score) == score) continue;
        auto token = engine::Copy(&LocalPlayer->Object(), OppenentsT);
        token->SetName("Opponent");
        // One step beyond the score: with 12 the token lies 13 shifts ahead, and so is level with
        // the player at step 13, the one on which beatFriend reacts.
        token->Find<engine::UIRect>()->SetPosition(LocalPlayer->Object().Find<engine::UIRect>()->Position() +
                                                   Vector2(ShiftAmount * float(score + 1), 0));
        _opponents.push_back(token->Find<PlayerOnTrack>());
        _opponents.back()->Init(*row, int(score));
    }
}

void TurtleTracksUI::AddRivalFriendsMarkersOnBoard() {
    auto* board = BoardUtil::BoardModel();
    auto* view = BoardScene::BoardView();
    if (!BoardUtil::IsInfinitePath() || !board || !view || !_level || !_level->MyInfinitePathTracker) return;
    auto& path = board->Walkers.CompanionPath;
    int steps = _level->MyInfinitePathTracker->StepsTaken;
    for (auto& opponent : _opponents) {
        // The path is indexed from where the player stands now, so the steps already taken are
        // subtracted. A token that has gone gives 0 and is skipped.
        int ahead = opponent ? opponent->Score() - steps : 0;
        // Leaves out those who are passed or level, those beyond the known path, and its last
        // cell. With 10 cells a marker can stand 1 to 8 ahead.
        if (ahead <= 0 || ahead >= int(path.size()) - 1) continue;
        auto cell = path[std::size_t(ahead)];
        auto tile = view->GetTile(cell.x, cell.y, true);
        auto marker =
            tile ? engine::Instantiate(GameConst::PREFAB_RESOURCE_PATH + std::string(GameConst::FRIEND_ON_PATH_PREFAB),
                                       &tile->Object())
                 : nullptr;
        if (!marker) continue;
        // From here on the token looks after its marker, and removes it when it is beaten or
        // destroyed.
        opponent->FriendIconBoard = marker;
        auto face = marker->Child("Pin/Face") ? marker->Child("Pin/Face")->Find<engine::Sprite>() : nullptr;
        if (face && opponent->Picture) face->SetImage(opponent->Picture->GetPicture());
    }
}

void TurtleTracksUI::onStepTaken(int steps) {
    if (!LocalPlayer || !Way) return;
    LocalPlayer->animateFollowThrough();
    // Where it belongs, also when the last step isn't over yet.
    engine::CancelTweens(&Way->Object());
    // The target is worked out from the whole number of steps, not from the present place, so
    // steps that are cut short add up to no error. The ground is checked once the movement is
    // over.
    engine::MoveAnchored(Way, {-ShiftAmount * float(steps), Way->Position().y}, ShiftDuration)
        .With(Ease::InOutSine)
        .Then(this, [this] { loop(); });
}

void TurtleTracksUI::loop() {
    float width = BG1->Size().x;
    auto follow = [&](const Ref<engine::UIRect>& ground, const Ref<engine::UIRect>& other) {
        // A piece is moved when its right edge has reached the left end. With a width of 100 and
        // Way at -100, a piece at 0 goes to 200, behind the other at 100.
        if (ground->Position().x + Way->Position().x > -width) return;
        ground->SetPosition({other->Position().x + width, ground->Position().y});
        // The gap in the ticks belongs to the start alone, so a piece that is used again shows
        // them all.
        Show(ground, 0);
    };
    follow(BG1, BG2);
    // After BG1, so that it would line up with the place that BG1 has just taken.
    follow(BG2, BG1);
}
