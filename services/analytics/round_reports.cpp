/*
 * Turns the events of a level into analytics reports. RoundStart puts a fresh RoundInfo into
 * _round, the small methods at the end add to it while the level is played, and RoundEnd takes it
 * out and sends the totals as one ROUND_END. While _round is null, nothing is counted, so game
 * code may call the counting methods outside a round. The MatchMarathon pair sends its events
 * straight away and leaves _round alone.
 */
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/player_levels.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "app/store/inventory_boosters.h"
#include "app/store/player_currency.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/level/moves_model.h"
#include "board/model/match_combo.h"
#include "board/rules/areas/goals.h"
#include "board/rules/board_model.h"
#include "core/constants/state_keys.h"
#include "core/log/log.h"
#include "engine/base/clock.h"
#include "engine/base/text.h"
#include "services/analytics/gs_analytics.h"
#include "services/analytics/round_info.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"

// What analytics hears of a level: a start, an end, and between them mostly things to count.

using gs::data::Data;
using gs::data::Dictionary;

// Gives 0 when there is no in-game model or it has no moves model, so callers need no check of
// their own.
static int MovesMade() {
    auto* level = BoardUtil::InGameModel();
    return level && level->MyMovesModel ? level->MyMovesModel->MovesMade() : 0;
}

// ---------------------------------------------------------------------- Boosters

template <class E> static void AddBalances(const Dictionary& balances, E none) {
    // Goes through the names of the enum, so a value added to it is reported without a change
    // here. One named ROCKET is looked up as "rocket" in the player's inventory and reported as
    // "rocket_balance".
    for (int i = 0; i < engine::EnumCount(NamesOf(E())); i++) {
        auto type = E(engine::EnumAt(NamesOf(E()), i));
        auto name = engine::ToLower(engine::NameOf(type));
        auto key = StateKey(GameConst::PLAYER_INVENTORY, name);
        // A booster without a stored value is left out rather than reported as 0, so a missing
        // entry and a balance of 0 mean different things.
        if (type != none && PlayerState::HasValue(key)) balances.Set(name + "_balance", PlayerState::GetInt(key));
    }
}
// Both enums write into one dictionary. Two values whose lower-case names are equal would read the
// same key and share one entry.
Dictionary GSAnalytics::getBoosterBalance() {
    auto balances = Dictionary::New();
    AddBalances(balances, BoosterType::NONE);
    AddBalances(balances, PregameItemType::None);
    return balances;
}

// The pregame flags are asked of InventoryManager at the time of the call, while the ingame ones
// were gathered in the round by SetInGameBoosterReminder. The round is a parameter because
// RoundEnd has already emptied _round when it calls this.
Dictionary GSAnalytics::GetBoosterReminders(const RoundInfo& round) {
    bool rainbow = InventoryManager::GetPregameBoosterReminder(PregameItemType::RainbowSpawnBooster);
    bool bomb = InventoryManager::GetPregameBoosterReminder(PregameItemType::BombSpawnBooster);
    bool butterfly = InventoryManager::GetPregameBoosterReminder(PregameItemType::ButterflyMultiplierBooster);
    bool inGame = round.ReminderCross || round.ReminderRocket || round.ReminderSwap;
    return Data::Obj("pregame_reminder", rainbow || bomb || butterfly, "pregame_rainbow_reminder", rainbow,
                     "pregame_bomb_reminder", bomb, "pregame_butterfly_reminder", butterfly, "ingame_reminder", inGame,
                     "ingame_rocket", round.ReminderRocket, "ingame_cross_reminder", round.ReminderCross,
                     "ingame_swap_reminder", round.ReminderSwap);
}

// ---------------------------------------------------------------------- Start and end

void GSAnalytics::RoundStart(Text levelName, Text signature, int, const std::vector<Vector2Int>& objectivePositions,
                             Text animal) {
    // A start while another round is open replaces it, and the counts of the old one are dropped
    // without a ROUND_END.
    _round = std::make_unique<RoundInfo>(objectivePositions, animal);
    // These two are kept from the start: ROUND_END reports the same level_cd as ROUND_START, and
    // the leaves as they were before play, even if the balance has changed since.
    _round->LevelCd = LevelCd();
    _round->Leaves = PlayerState::GetLeavesBalance();
    auto record = PlayerState::GetLevelRecord(levelName);
    // The round_id is the number of attempts in the player's record of the level, so 3 attempts
    // give "3". Without a record, or with 0 attempts, it is empty.
    Track("ROUND_START", "room_id", levelName, "room_ver", signature, "round_id",
          record && record->Attempts > 0 ? std::to_string(record->Attempts) : "", "level_cd", _round->LevelCd, "hc_bal",
          Coins(), "rb_animal", animal, "boosters", getBoosterBalance());
    TutorialStep("roundstart_" + std::string(levelName), "level");
}

// Builds the report from four sources: the counts in the round, the caller's report, the board as
// it stands now, and the player's state. It has to run while the board model still exists if the
// goals are to be in it.
void GSAnalytics::RoundEnd(const RoundReport& report) {
    // Taking the round out first means that one start gives at most one ROUND_END: a second call
    // finds null and returns. It also means that anything counted from here on is ignored.
    auto ended = std::exchange(_round, nullptr);
    if (!ended) return;
    auto& round = *ended;
    // Pregame boosters can be used from the inventory or while they are unlimited; either one
    // counts as taken.
    auto taken = [](PregameItemType type) {
        return InventoryManager::GetPregameUsage(type) || InventoryManager::GetUnlimitedPregameUsage(type);
    };
    // Without a board model both stay as constructed. With one, remaining gets a list of cells for
    // each kind in the heat map of the goals.
    Dictionary remaining, goals;
    if (auto* board = BoardUtil::BoardModel()) {
        remaining = Dictionary::New();
        for (auto& [kind, cells] : board->Goals.CreateHeatMap()) {
            auto list = gs::data::List::New(cells.size());
            for (auto& cell : cells) list.Add(cell);
            remaining.Set(kind, list);
        }
        goals = board->Goals.GetRoundEndGoalData();
    }
    // May be null, which is why the fields read from it below have a fallback: false for the two
    // churn flags, MAIN for the location.
    auto level = GameManager->CurrentLevel;
    bool won = report.result == RoundResultType::win;
    // Read once, so that both averages below are worked out from the same number of moves.
    int moves = MovesMade();
    // A win has brought its coins before the round is reported.
    int coins = Coins() - (won ? GameManager->PostGameInfo.CoinsWon : 0);
    // Some values depend on the result. With a balance of 1200 after a win that brought 50, hc_bal
    // is 1150; after a loss it would be 1200. For a win moves_left is what BonusTime stored,
    // otherwise it comes from the report. The duration is divided as a double to keep the
    // fraction: a difference of 90500 is sent as 90.5.
    Track("ROUND_END", "room_id", report.levelName, "round_id", report.attempts, "room_ver", report.version, "hc_bal",
          coins, "level_cd", round.LevelCd, "score", report.score,
          // What the board has seen.
          "create_row", round.RowBreakersCreated, "create_col", round.ColumnBreakersCreated, "create_butterfly",
          round.ButterfliesCreated, "create_bomb", round.BombsCreated, "create_rainbow", round.RainbowsCreated,
          "breakers_swiped", round.BreakersSwiped, "breakers_tapped", round.BreakersDoubleTapped,
          "breakers_created_by_animal", round.BreakersCreatedByAnimal,
          // What has helped.
          "pregame_rainbow", taken(PregameItemType::RainbowSpawnBooster), "pregame_bomb",
          taken(PregameItemType::BombSpawnBooster), "pregame_butterfly",
          taken(PregameItemType::ButterflyMultiplierBooster), "booster_reminders", GetBoosterReminders(round),
          "no_matches", round.ShuffleCount, "num_booster_rocket", round.RocketUseCount, "num_booster_cross",
          round.CrossUseCount, "num_booster_wild", round.NumRoarburstMeterUses, "num_booster_bomb", round.BombUseCount,
          "round_duration", double(engine::Time->WallTime() - round.StartTime) / 1000, "num_extra_moves_used",
          round.ExtraMovesPurchasedCount, "num_boosters_purchased", round.NumBoostersPurchased,
          // How it ended.
          "moves_left", won ? round.BonusTimeMovesLeft : report.movesLeft, "result_type", engine::NameOf(report.result),
          "combinations", round.CombinationCount, "avg_cascades", round.GetAverageCascades(moves), "total_cascades",
          round.TotalCascades, "cascade_types", round.CascadeTypes, "avg_cascade_breaks",
          round.GetCascadeBreaksPerMove(moves), "path_steps_remaining", report.pathStepsRemaining, "ri", remaining,
          "goals", goals, "assisted", round.GetAssisted(),
          // The animal's power.
          "rb_animal", round.SelectedAnimal, "rb_fills", round.NumRoarburstMeterFills, "rb_fill",
          round.PercentRoarburstMeter, "rb_mpf", round.MovesPerFill,
          // The player.
          "first_win", report.firstTime, "leaves", round.Leaves, "leaves_used", PlayerState::LifetimeUsedLeaves(),
          "churnTarget", level && level->ChurnTarget, "churnHelp", level && level->ChurnHelp, "level_location",
          engine::NameOf(level ? level->LevelLocation : LevelLocation::MAIN), "boosters", getBoosterBalance());
    TutorialStep("roundend_" + report.levelName, "level");
    // Comes last, when both the ROUND_END and the tutorial step have been handed in.
    ServiceManager::QuboClient().FlushAnalytics();
}

// Makes no RoundInfo, so this start by itself sets no counting going. The event_id tells these
// events from those of RoundStart, which have none.
void GSAnalytics::MatchMarathonRoundStart() {
    Track("ROUND_START", "event_id", "MatchMarathon", "level_cd", LevelCd(), "room_id", RoomId());
}
// Score and boards come from the caller, since nothing is gathered here during play.
void GSAnalytics::MatchMarathonRoundEnd(int score, int boardsCleared) {
    Track("ROUND_END", "event_id", "MatchMarathon", "score", score, "boards", boardsCleared, "level_cd", LevelCd(),
          "room_id", RoomId());
}

// ---------------------------------------------------------------------- In between

void GSAnalytics::GamePowerup(BoosterType type) {
    // Only the counting depends on a round. The GAME_POWERUP event below is sent in any case, also
    // for a type that ends in the warning.
    if (_round) switch (type) {
        case BoosterType::ROCKET: _round->RocketUseCount++; break;
        case BoosterType::CROSS: _round->CrossUseCount++; break;
        case BoosterType::RAINBOW: _round->RainbowUseCount++; break;
        case BoosterType::SWAP_PIECE: _round->SwapUseCount++; break;
        case BoosterType::BOMB: _round->BombUseCount++; break;
        // IncrementRoarburstMeterUsed raises the same counter, so a use told to both methods adds
        // 2 to num_booster_wild.
        case BoosterType::ROARBURST_METER: _round->NumRoarburstMeterUses++; break;
        default: Log::Warning(this, "Unknown game powerup: " + std::string(engine::NameOf(type)));
        }
    Track("GAME_POWERUP", "item_id", engine::NameOf(type), "level_cd", LevelCd(), "room_id", RoomId(), "round_id",
          RoundId(), "item_bal", InventoryManager::GetPowerups(type), "item_qty", 1, "hc_bal", Coins());
}

// Sets flags, not counts: a second reminder of the same type changes nothing. Types other than
// these three are logged and leave no trace in the round.
void GSAnalytics::SetInGameBoosterReminder(BoosterType type) {
    if (!_round) return;
    switch (type) {
    case BoosterType::SWAP_PIECE: _round->ReminderSwap = true; break;
    case BoosterType::CROSS: _round->ReminderCross = true; break;
    case BoosterType::ROCKET: _round->ReminderRocket = true; break;
    default: Log::Warning(this, "Unknown game powerup: " + std::string(engine::NameOf(type)));
    }
}

void GSAnalytics::ComboMatch(const MatchCombo& match) {
    if (!_round) return;
    using enum MatchCombo::MatchTypes;
    switch (match.type) {
    // Pieces in a column make one that breaks a row.
    case MATCH_4_COLUMN: _round->RowBreakersCreated++; break;
    // The other way round here: pieces in a row make one that breaks a column.
    case MATCH_4_ROW: _round->ColumnBreakersCreated++; break;
    case MATCH_4_SQUARE: _round->ButterfliesCreated++; break;
    // Cases without a break share a counter: an L and a T both add a bomb, just as 5 and 6_7 both
    // add a rainbow. A match of 3 makes no special piece and adds nothing.
    case MATCH_L:
    case MATCH_T: _round->BombsCreated++; break;
    case MATCH_5:
    case MATCH_6_7: _round->RainbowsCreated++; break;
    case MATCH_3: break;
    }
}

// Replaces the number, so the last call before the end counts. RoundEnd uses it for a win only.
void GSAnalytics::BonusTime(int movesLeft) {
    if (_round) _round->BonusTimeMovesLeft = movesLeft;
}
// Sums the moves, not the purchases: buying 5 moves twice gives 10.
void GSAnalytics::MovesPurchased(int moves) {
    if (_round) _round->ExtraMovesPurchasedCount += moves;
}
void GSAnalytics::BoosterPurchased(int amount) {
    if (_round) _round->NumBoostersPurchased += amount;
}
void GSAnalytics::IncrementRoarburstMeterFilled(int moves) {
    if (_round) _round->AddMovesForFill(moves);
}
// The popup event goes out even when no round is open.
void GSAnalytics::IncrementRoarburstMeterUsed() {
    if (_round) _round->NumRoarburstMeterUses++;
    AppPopupClicked("ROARBURST_USED", engine::NameOf(ClickType::ok));
}
void GSAnalytics::SetEndingRoarburstMeter(float share) {
    if (_round) _round->PercentRoarburstMeter = share;
}
// Kept as a plain sum, while IncrementTotalCascades hands its number to RoundInfo::AddCascade. The
// two calls can't stand in for each other.
void GSAnalytics::IncrementCascades(int numCascades) {
    if (_round) _round->NumCascades += numCascades;
}
void GSAnalytics::IncrementTotalCascades(int numCascades) {
    if (_round) _round->AddCascade(numCascades);
}
// Breaks that don't come from a cascade are ignored, although they are told here as well.
void GSAnalytics::IncrementBreakCount(bool fromCascade) {
    if (_round && fromCascade) _round->TotalBreaksFromCascade++;
}
// The condition picks the counter itself, not a copy of it, so ++ raises BreakersSwiped for true
// and BreakersDoubleTapped for false.
void GSAnalytics::BreakerActivated(bool swipe) {
    if (_round) (swipe ? _round->BreakersSwiped : _round->BreakersDoubleTapped)++;
}
void GSAnalytics::BreakerCreatedByAnimal() {
    if (_round) _round->BreakersCreatedByAnimal++;
}
void GSAnalytics::PowerupCombine() {
    if (_round) _round->CombinationCount++;
}
void GSAnalytics::Shuffle() {
    if (_round) _round->ShuffleCount++;
}
void GSAnalytics::Collected(Vector2Int cell) {
    if (_round) _round->record(cell);
}
// Stamped with the moves made so far, as the despawn is: a hippo that comes after move 4 and goes
// after move 9 is recorded with 4 and 9.
void GSAnalytics::HippoSpawned(Vector2Int cell) {
    if (_round) _round->AddHippoSpawn(cell, MovesMade());
}
void GSAnalytics::HippoDespawned(Vector2Int cell) {
    if (_round) _round->AddHippoDespawn(cell, MovesMade());
}
