/*
 * Turns a spawner into rows and text fields, and these back into a Form that goes out through
 * SpawnerSaved. InitWithSpawner gathers a Form for InitWithData, which fills the rows and then
 * keeps in _filled the text of what Read makes of them. SaveChanges compares a new reading with
 * that text, while OnSave hands over without comparing. Read gives nothing if one part fails, but
 * goes through the others first. A ColorRatioSet is one row of colours and looks for the form
 * above it to copy or paste.
 */
#include "tools/editors/panels/spawner_maker.h"
#include "board/level/files/level_json.h"
#include "board/level/level_definition.h"
#include "board/level/spawner_model.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/board_model.h"
#include "engine/base/text.h"
#include "engine/ui/controls.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/panels/block_selector.h"
#include <cmath>

static const Register<ColorRatioSet> ratioSet("ColorRatioSet");
static const Register<SpawnerMaker> maker("SpawnerMaker");

// ---------------------------------------------------------------------- A row of weights

void ColorRatioSet::Describe(Fields& fields) {
    ENGINE_FIELDS(MoveInput, ColorInputs);
    fields("RevertToDefault", &ColorRatioSet::RevertToDefault);
    fields("Copy", &ColorRatioSet::Copy);
    fields("Paste", &ColorRatioSet::Paste);
}

static std::optional<BlockColors> ColorOf(const Ref<engine::TextField>& field) {
    return field ? engine::EnumOf<BlockColors>(field->Object().Name()) : std::nullopt;
}

std::optional<ColorRatio> ColorRatioSet::RatioData() const {
    ColorRatio weights;
    bool isRead = true;
    // Of two fields with the same colour the first counts. An unreadable one is entered as 0 and
    // the loop goes on, so that the remaining fields are read too.
    for (auto& field : ColorInputs) {
        auto color = ColorOf(field);
        if (!color || weights.Find(*color)) continue;
        auto weight = EditorFields::Decimal(field);
        isRead &= weight.has_value();
        weights[*color] = weight.value_or(0);
    }
    return isRead ? std::optional(weights) : std::nullopt;
}

std::optional<ColorRatio> ColorRatioSet::RatioForLevel() const {
    auto read = RatioData();
    if (!read || !_ofLevel) return read;
    // With A 2 and B 1 in the level and A 3, B 0, C 0 in the fields, the result is A 3, B 0. B
    // stays because the level names it, C is left out.
    auto weights = *_ofLevel;
    for (auto& [color, weight] : *read)
        if (weight != 0 || weights.Find(color)) weights[color] = weight;
    return weights;
}
void ColorRatioSet::ShowFromLevel(const ColorRatio& weights) {
    _ofLevel = weights;
    // PopulateColorValues touches only the colours it is given, so the numbers shown before must
    // go first.
    for (auto& field : ColorInputs) EditorFields::Show(field, "0");
    PopulateColorValues(weights);
}
void ColorRatioSet::BeginLike(const ColorRatioSet& above) {
    // The new row also takes over which colours the level names, so RatioForLevel leaves out the
    // same zeros in both. Fields are matched by position: the two rows need the same ones in the
    // same order.
    _ofLevel = above._ofLevel;
    for (std::size_t i = 0; i < ColorInputs.size(); i++) {
        auto text = above.ColorInputs[i]->Text();
        EditorFields::Show(ColorInputs[i], engine::ToNumber(text) ? text : "0");
    }
}

std::optional<std::string> ColorRatioSet::SwitchIn(const Ref<engine::TextField>& field) {
    // Going through a number gives equal values equal text. Raw text would let "5" and "5.0" pass
    // as two different keys.
    auto number = EditorFields::Decimal(field);
    return number ? std::optional(engine::ToText(*number)) : std::nullopt;
}
std::optional<std::string> ColorRatioSet::MoveCountTarget() const {
    auto from = MoveInput ? SwitchIn(MoveInput) : "0";
    if (from) EditorFields::Show(MoveInput, *from);
    return from;
}

void ColorRatioSet::PopulateColorValues(const ColorRatio& weights) {
    for (auto& [color, weight] : weights)
        for (auto& field : ColorInputs)
            if (ColorOf(field) == color) EditorFields::Show(field, engine::ToText(weight));
}

void ColorRatioSet::RevertToDefault() {
    auto& spawners = Editing->Board().Spawners;
    // InitialColorRatio goes before the map's row for SWITCH 0. With neither, the fields stay as
    // they are.
    auto* start = spawners.ColorRatioMap ? spawners.ColorRatioMap->Find("0") : nullptr;
    if (spawners.InitialColorRatio)
        PopulateColorValues(*spawners.InitialColorRatio);
    else if (start)
        PopulateColorValues(**start);
}
// Places are 1 and 2; at() throws for others. A row that can't be read leaves the earlier copy in
// place.
void ColorRatioSet::Copy(int place) {
    auto form = Object().FindAbove<SpawnerMaker>();
    auto weights = form ? RatioData() : std::nullopt;
    if (weights) form->Copies.at(std::size_t(place - 1)) = *weights;
}
void ColorRatioSet::Paste(int place) {
    if (auto form = Object().FindAbove<SpawnerMaker>()) PopulateColorValues(form->Copies.at(std::size_t(place - 1)));
}

// ---------------------------------------------------------------------- The form

void SpawnerMaker::Describe(Fields& fields) {
    ENGINE_FIELDS(RatioTemplate, ColorBalancePanel, SpawnTablePanels, ForcedQueuePanel, RestrictedPanel,
                  DropBlocksColumnLimit, DropBlocksBoardLimit, DynamicSpawnTableKeys, DynamicSpawnTableBtns,
                  NotForBoard);
    fields("OnSave", &SpawnerMaker::OnSave);
    fields("Close", &SpawnerMaker::Close);
    fields("OnAddRatio", &SpawnerMaker::OnAddRatio);
    fields("OnSubtractRatio", &SpawnerMaker::OnSubtractRatio);
    fields("OnSelectDynamicSpawnTable", &SpawnerMaker::OnSelectDynamicSpawnTable);
}

// Clicks on the board place nothing meanwhile.
void SpawnerMaker::OnEnabled() { Editing->MyState = LevelEditing::State::EDITING; }

void SpawnerMaker::InitWithSpawner(const SpawnerModel& spawner) {
    Form form;
    if (spawner.DColorRatioMap) form.Colors = *spawner.DColorRatioMap;
    if (spawner.SpawnTable) form.SpawnTable = *spawner.SpawnTable;
    if (spawner.ForcedQueue) form.ForcedQueue = *spawner.ForcedQueue;
    // The file can name them in two ways. Then each is there twice.
    for (auto& entry : spawner.RestrictedEntries) {
        auto isSame = [&](auto& known) { return known->ToString() == entry->ToString(); };
        if (std::ranges::none_of(form.RestrictedList, isSame)) form.RestrictedList.push_back(entry);
    }
    form.DynamicSpawnTable = spawner.DynamicSpawnTable;
    form.MaxDropsPerColumn = spawner.DropBlocksColumnLimit;
    form.MaxDropsPerBoard = spawner.DropBlocksBoardLimit;
    InitWithData(form);
}

// As a level keeps it. Empty when the form can't be read.
static std::string Written(const std::optional<SpawnerMaker::Form>& form) {
    if (!form) return "";
    JsonWriter writer;
    form->Spawner("")->ToJson(writer);
    return writer.Text();
}

// A colourless MATCH piece without modifiers. The loop tries the numbers from 0 to BAHBAH, so a
// modifier numbered above that would go unnoticed.
static bool IsPlain(const BlockPtr& block) {
    if (!block || block->Type() != BlockTypes::MATCH || block->Color != BlockColors::NONE) return false;
    for (int i = 0; i <= int(BlockModel::BlockModifier::BAHBAH); i++)
        if (block->Has(BlockModel::BlockModifier(i))) return false;
    return true;
}

// The last entry has no row where it only fills the chances up to 1. Saving adds it.
static BlockTable WithoutRest(BlockTable table) {
    std::erase_if(table, [](auto& pair) { return !pair.Block; });
    float sum = 0;
    for (auto& pair : table) sum += pair.Value;
    // For a piece with 0.6 and a plain one with 0.4 the sum is 1, so the plain row goes and
    // ReadTable later adds 1 - 0.6 = 0.4 again. A lone plain entry keeps its row, because
    // ReadTable adds nothing to an empty table.
    bool isFilledUp = table.size() > 1 && IsPlain(table.back().Block) && std::abs(sum - 1) < WeightRest;
    if (isFilledUp) table.pop_back();
    return table;
}
static BlockTable RowsOf(const BlockQueue& blocks) {
    BlockTable rows;
    for (auto& block : blocks)
        if (block) rows.push_back({block, 0});
    return rows;
}

// Here tables[0] is the table proper, and tables[i] belongs to key field i. That is why key 0
// stays empty.
void SpawnerMaker::InitWithData(const Form& form) {
    for (; !Ratios.empty(); Ratios.pop_back()) engine::Destroy(&Ratios.back()->Object());
    for (auto& [from, weights] : form.Colors) {
        // The new row begins like the one above; ShowFromLevel then replaces its numbers and its
        // level weights. Ratios is still empty if no row could be made.
        OnAddRatio();
        if (Ratios.empty()) break;
        EditorFields::Show(Ratios.back()->MoveInput, from);
        Ratios.back()->ShowFromLevel(*weights);
    }
    for (auto& key : DynamicSpawnTableKeys) EditorFields::Show(key, "");
    std::vector<BlockTable> tables{form.SpawnTable};
    _moreTables.Clear();
    for (auto& [key, table] : form.DynamicSpawnTable) {
        // With three key fields, the first two later tables are shown and a third goes to
        // _moreTables, from where Read hands it back.
        if (tables.size() >= DynamicSpawnTableKeys.size()) {
            _moreTables[key] = table;
            continue;
        }
        EditorFields::Show(DynamicSpawnTableKeys[tables.size()], key);
        tables.push_back(*table);
    }
    tables.resize(std::max(tables.size(), SpawnTablePanels.size()));
    for (std::size_t i = 0; i < SpawnTablePanels.size(); i++) SpawnTablePanels[i]->ShowPairs(WithoutRest(tables[i]));
    OnSelectDynamicSpawnTable(0);
    if (ForcedQueuePanel) ForcedQueuePanel->ShowPairs(RowsOf(form.ForcedQueue));
    if (RestrictedPanel) RestrictedPanel->ShowPairs(RowsOf(form.RestrictedList));
    EditorFields::Show(DropBlocksColumnLimit, form.MaxDropsPerColumn);
    EditorFields::Show(DropBlocksBoardLimit, form.MaxDropsPerBoard);
    // Must come last. Reading the filled form back, instead of writing the given one, takes in
    // what reading itself changes, such as "5.0" turned into "5". Otherwise an untouched form
    // could look changed.
    _filled = Written(Read());
}

void SpawnerMaker::ShowForBoard(bool isBoard) {
    for (auto& part : NotForBoard) part->SetActive(!isBoard);
}

void SpawnerMaker::OnAddRatio() {
    ResizeRows(Ratios, Ratios.size() + 1, RatioTemplate, ColorBalancePanel, [this](auto& row) {
        EditorFields::Show(row->MoveInput, 0);
        for (auto& field : row->ColorInputs) EditorFields::Show(field, 0);
        // Counts on the new row being in Ratios already: with two rows, 2 - 2 = 0 is the one
        // above. SWITCH isn't taken over but stays 0.
        if (Ratios.size() > 1) row->BeginLike(*Ratios[Ratios.size() - 2]);
    });
}
void SpawnerMaker::OnSubtractRatio() {
    if (Ratios.empty()) return;
    engine::Destroy(&Ratios.back()->Object());
    Ratios.pop_back();
}

void SpawnerMaker::OnSelectDynamicSpawnTable(int table) {
    constexpr Color plain{1, 1, 1, 1}, chosen{0.7f, 0.7f, 0.7f, 1};
    for (std::size_t i = 0; i < SpawnTablePanels.size(); i++) SpawnTablePanels[i]->Object().SetActive(int(i) == table);
    for (std::size_t i = 0; i < DynamicSpawnTableBtns.size(); i++)
        if (auto image = DynamicSpawnTableBtns[i]->Object().Find<engine::Image>())
            image->SetTint(int(i) == table ? chosen : plain);
}

// ---------------------------------------------------------------------- What is handed over

std::optional<ColorRatioTable> SpawnerMaker::ReadColors() const {
    ColorRatioTable colors;
    bool isRead = true;
    for (auto& row : Ratios) {
        auto from = row->MoveCountTarget();
        auto weights = row->RatioForLevel();
        isRead &= from && weights;
        if (!from || !weights) continue;
        // Of rows with the same SWITCH the first is kept. The later ones are dropped with a
        // warning, and the form still counts as read.
        if (colors.Has(*from))
            Log::Warning(this, "SAVE SPAWNER: Could not save ratio because it has same SWITCH as another ratio");
        else
            colors[*from] = std::make_shared<ColorRatio>(*weights);
    }
    return isRead ? std::optional(colors) : std::nullopt;
}

// What its chances miss to 1 comes as any piece, unless there is a row for these.
std::optional<BlockTable> SpawnerMaker::ReadTable(int table) const {
    // Read asks for one table per key field, so there must be at least as many panels as keys, or
    // at() throws.
    auto pairs = SpawnTablePanels.at(std::size_t(table))->GetBlockValueData();
    if (!pairs || pairs->empty()) return pairs;
    float sum = 0;
    for (auto& pair : *pairs) sum += pair.Value;
    bool hasPlain = std::ranges::any_of(*pairs, [](auto& pair) { return IsPlain(pair.Block); });
    // Chances of 0.25 and 0.25 get an "any" with 0.5. A gap of WeightRest or less is left alone,
    // and so is a sum above 1.
    if (!hasPlain && 1 - sum > WeightRest) pairs->push_back({NewBlock("any"), 1 - sum});
    return pairs;
}

std::optional<SpawnerMaker::Form> SpawnerMaker::Read() const {
    Form form;
    auto colors = ReadColors();
    auto table = ReadTable(0);
    auto column = EditorFields::Number(DropBlocksColumnLimit), board = EditorFields::Number(DropBlocksBoardLimit);
    bool isRead = colors && table && column && board;
    for (std::size_t i = 1; i < DynamicSpawnTableKeys.size(); i++) {
        auto& field = DynamicSpawnTableKeys[i];
        auto later = ReadTable(int(i));
        // An empty key with an empty table is an unused place and no mistake. Otherwise the key
        // must be a number that neither an earlier field nor _moreTables has: with 10 taken,
        // "10.0" is marked wrong.
        bool isUnused = field->Text().empty() && later && later->empty();
        auto key = isUnused ? std::nullopt : ColorRatioSet::SwitchIn(field);
        bool isNew = key && !form.DynamicSpawnTable.Has(*key) && !_moreTables.Has(*key);
        EditorFields::SetWrong(field, !isNew && !isUnused);
        if (isUnused) continue;
        isRead &= isNew && later;
        if (isNew && later) form.DynamicSpawnTable[*key] = std::make_shared<BlockTable>(*later);
    }
    if (!isRead) return std::nullopt;
    for (auto& [key, more] : _moreTables) form.DynamicSpawnTable[key] = more;
    form.Colors = *colors;
    form.SpawnTable = *table;
    form.MaxDropsPerColumn = *column;
    form.MaxDropsPerBoard = *board;
    // The pieces are copied, so the form handed over doesn't share them with the rows. Rows
    // without a piece are left out.
    auto copy = [](const Ref<BlockValueListPanel>& from, BlockQueue& into) {
        if (!from) return;
        for (auto& row : from->BlockValueObjects)
            if (row->MyBlock()) into.push_back(row->MyBlock()->Copy());
    };
    copy(ForcedQueuePanel, form.ForcedQueue);
    copy(RestrictedPanel, form.RestrictedList);
    return form;
}

std::shared_ptr<SpawnerModel> SpawnerMaker::Form::Spawner(const std::string& name) const {
    // The outer tables are new, but the tables in DynamicSpawnTable hang on shared pointers and
    // stay common to form and spawner.
    auto spawner = std::make_shared<SpawnerModel>(std::make_shared<ColorRatioTable>(Colors),
                                                  std::make_shared<BlockTable>(SpawnTable),
                                                  std::make_shared<BlockQueue>(ForcedQueue), RestrictedList,
                                                  DynamicSpawnTable, MaxDropsPerColumn, MaxDropsPerBoard);
    spawner->Name = name;
    return spawner;
}

// An unreadable form gives an empty text. If it could be read when it was filled, the mistake
// counts as a change, and SaveChanges gets to show its message.
bool SpawnerMaker::IsChanged() const { return Written(Read()) != _filled; }

bool SpawnerMaker::SaveChanges() {
    EditorFields::Leave();
    if (!IsChanged()) return true;
    auto form = Read();
    if (form)
        SpawnerSaved.Invoke(*form);
    else
        Editing->Message.Invoke("A red field of the spawner's form can't be read. Mend it, or cancel the form.");
    return form.has_value();
}

void SpawnerMaker::Close() {
    if (!Object().Active()) return;
    Object().SetActive(false);
    // A row may still wait for its piece.
    BlockSelector::DropAnyRequest();
}

// Unlike SaveChanges, it hands over an unchanged form too, so a new spawner can be kept with the
// values it began with. Closing is left to the listener.
void SpawnerMaker::OnSave() {
    EditorFields::Leave();
    auto form = Read();
    if (!form) return Log::Error(this, "The spawner isn't saved: a field can't be read");
    SpawnerSaved.Invoke(*form);
}
