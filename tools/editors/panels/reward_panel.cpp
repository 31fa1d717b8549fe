/*
 * Edits the scores that earn rewards and the settings of the player's animal. Both panels show the
 * level's values in InitWithData and take them back in Write, working on copies so that input that
 * can't be read leaves the level as it was. RewardPanel also offers an estimate for the first
 * score, worked out from the companion's path or from the goals.
 */
#include "tools/editors/panels/reward_panel.h"
#include "app/config/animals/animal_config.h"
#include "board/level/files/level_json.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "engine/base/text.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "tools/editors/level/level_editing.h"

static const Register<RewardPanel> rewardPanel("RewardPanel");
static const Register<SuggestedAnimalEditorPanel> suggestedPanel("SuggestedAnimalEditorPanel");

// ---------------------------------------------------------------------- Scores

void RewardPanel::Describe(Fields& fields) {
    EditorPanel::Describe(fields);
    ENGINE_FIELDS(ScoresInput1, ScoresInput2, ScoresInput3, Tier1Estimate);
    fields("OnEdit", &RewardPanel::OnEdit);
}

void RewardPanel::InitWithData() {
    auto& scores = Editing->LevelDef->RewardScores;
    Show(ScoresInput1, scores[0]);
    Show(ScoresInput2, scores[1]);
    Show(ScoresInput3, scores[2]);
}
void RewardPanel::OnEdit() { Editing->MyState = LevelEditing::State::EDITING; }

void RewardPanel::Write() {
    // A copy, since Take may have changed some of the scores before another one fails.
    auto scores = Editing->LevelDef->RewardScores;
    bool isRead = Take(ScoresInput1, scores[0]);
    // Unlike &&, this calls Take even after an earlier input has failed.
    isRead &= Take(ScoresInput2, scores[1]);
    isRead &= Take(ScoresInput3, scores[2]);
    if (!isRead) return Log::Warning(this, "Invalid input");
    LetRise(scores);
    Editing->LevelDef->RewardScores = scores;
    // Shows the scores again as they were stored, after LetRise has had its turn with them.
    InitWithData();
}

// Only shows the estimate and doesn't touch the level's scores.
void RewardPanel::SetTierFromEditorGoals(const std::vector<Ref<BlockValueEntry>>& goals,
                                         const BoardModel& board) const {
    constexpr std::pair<std::string_view, int> weights[] = {
        {"waffle", 1000}, {"gold", 4000}, {"hippo", 1000}, {"popsicle", 5000}};
    std::int64_t estimate = 0;
    // A path of 5 cells has 4 steps and gives 10000. An empty path gives -1, which means there is
    // none and the goals decide. The cast comes before the subtraction, because an unsigned 0 - 1
    // would become a huge number.
    auto steps = std::int64_t(board.Walkers.CompanionPath.size()) - 1;
    if (steps >= 0) estimate = 2500 * steps;
    for (auto& goal : goals) {
        // On a board with a path the count stays empty, so no goal can replace the estimate made
        // from the steps.
        auto count = steps < 0 ? engine::ToInteger(goal->InputText()) : std::nullopt;
        auto name = goal->PieceName();
        // Looks for the word anywhere in the name, so variants of a piece share its weight. A goal
        // of 12 waffles gives 12000.
        auto weight = std::ranges::find_if(weights, [&](auto& each) { return name.find(each.first) != name.npos; });
        if (count && weight != std::end(weights)) estimate = *count * weight->second;
    }
    if (Tier1Estimate) Tier1Estimate->SetText(std::to_string(estimate));
}

// ---------------------------------------------------------------------- The player's animal

void SuggestedAnimalEditorPanel::Describe(Fields& fields) {
    EditorPanel::Describe(fields);
    ENGINE_FIELDS(AnimalDropdown1, FillMeterInput, MinTrigger, MaxTrigger, ObjectiveChance, BreakerChance);
}

// Pointers into the level, so one list serves for reading and writing. The order must match that
// of Inputs(), as both are walked with the same index.
static std::array<int*, 5> PowerOf(LevelDefinition& level) {
    return {&level.RoarburstAmount, &level.RoarburstTriggerMin, &level.RoarburstTriggerMax,
            &level.RoarburstSpawnNearObjectiveChance, &level.RoarburstSpawnNearBreakerChance};
}

void SuggestedAnimalEditorPanel::InitWithData() {
    auto& level = *Editing->LevelDef;
    for (std::size_t i = 0; i < Inputs().size(); i++) Show(Inputs()[i], *PowerOf(level)[i]);
    auto config = AnimalConfig::instance();
    auto names = config ? config->GetNames() : std::vector<std::string>();
    auto known = std::ranges::find(names, level.SuggestedAnimals[0]);
    // Worked out before the push below, which may invalidate the iterator. For an unknown name it
    // equals the old size, which is the place the name then gets: with 3 known names it becomes
    // number 3.
    auto place = int(known - names.begin());
    // One that nobody knows stays until another is chosen.
    if (known == names.end()) names.push_back(level.SuggestedAnimals[0]);
    Show(AnimalDropdown1, names, place);
}

void SuggestedAnimalEditorPanel::Write() {
    auto& level = *Editing->LevelDef;
    std::array<int, 5> numbers;
    bool isRead = true;
    for (std::size_t i = 0; i < numbers.size(); i++) {
        // Starts from the level's present value, and the result goes to the level only when all
        // inputs could be read.
        numbers[i] = *PowerOf(level)[i];
        isRead &= Take(Inputs()[i], numbers[i]);
    }
    // Leaves before the animal is stored as well, so numbers and animal change together or not at
    // all.
    if (!isRead) return;
    for (std::size_t i = 0; i < numbers.size(); i++) *PowerOf(level)[i] = numbers[i];
    // A negative index turns into a huge number here and fails the check against the options, so
    // the animal stays as it was.
    auto place = AnimalDropdown1 ? std::size_t(AnimalDropdown1->Index()) : 0;
    if (AnimalDropdown1 && place < AnimalDropdown1->Options.size())
        level.SuggestedAnimals[0] = AnimalDropdown1->Options[place];
}
