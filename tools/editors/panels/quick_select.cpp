/*
 * Keeps a few pieces at hand, each chosen through the block selector and taken up again by a click
 * or a key. A choice is stored in its entry and also in QSBlocks, from which OnCreated fills the
 * entries of a new palette. SelectMyBlock then makes the stored piece the one that Editing places.
 */
#include "tools/editors/panels/quick_select.h"
#include "core/log/assert.h"
#include "tools/editors/level/editor_util.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/level/user_input.h"
#include "tools/editors/panels/block_selector.h"

static const Register<QuickSelectEntry> entry("QuickSelectEntry");
static const Register<QuickSelectPalette> palette("QuickSelectPalette");

// They are still there when the editor is opened again.
static constinit Global<std::array<BlockPtr, QuickSelectPalette::QUICK_SELECT_COUNT>> QSBlocks;

void QuickSelectEntry::Describe(Fields& fields) {
    ENGINE_FIELDS(BlockSelectBtn);
    fields("OnSelectingBlock", &QuickSelectEntry::OnSelectingBlock);
    fields("SelectMyBlock", &QuickSelectEntry::SelectMyBlock);
}

// The selector answers later through BlockSelected. The question counts from 1, so the entry with
// MyId 0 asks for "key 1".
void QuickSelectEntry::OnSelectingBlock() {
    if (!BlockMenu) return;
    BlockMenu->Ask("key " + std::to_string(MyId + 1), Editing->EditorTemplate.BasicBlockTypes, BlockSelectType::BASIC,
                   this, [this](auto& block, auto& name) { BlockSelected(block, name); });
}

// An answer without a piece keeps the old one. MyId must already be set and lie within QSBlocks,
// as it is used as the index there.
void QuickSelectEntry::BlockSelected(const BlockPtr& block, const std::string& name) {
    if (!block) return;
    MyBlock = block;
    // One that carries a number comes without a name.
    MyBlockName = name.empty() ? block->ToString() : name;
    (*QSBlocks)[std::size_t(MyId)] = block;
    // Without a picture the button stays as it was, but the piece is already stored and can be
    // placed.
    if (!BlockSelectBtn || !LevelEditorUtil::GetSpriteForBlockType(block->ToString())) return;
    BlockSelectBtn->SetActive(true);
    LevelEditorUtil::ShowPiece(BlockSelectBtn, block->ToString());
}

void QuickSelectEntry::SelectMyBlock() {
    if (!MyBlock) return;
    Editing->MyState = LevelEditing::State::PLACING;
    Editing->SetTypePlacing(MyBlockName);
    Editing->SetBlockPlacing(MyBlock);
}

void QuickSelectPalette::Describe(Fields& fields) { ENGINE_FIELDS(Entries, Selector); }

void QuickSelectPalette::OnCreated() {
    Assert::That(bool(Selector), "Selector is not set correctly! Please fix!");
    for (std::size_t i = 0; i < Entries.size(); i++) {
        auto& entry = Entries[i];
        if (!entry) continue;
        // The number and the selector come first, because BlockSelected writes back to the place
        // that MyId names.
        entry->MyId = int(i);
        entry->BlockMenu = Selector;
        if (auto block = i < QSBlocks->size() ? (*QSBlocks)[i] : nullptr)
            entry->BlockSelected(block, block->ToString());
    }
}

void QuickSelectPalette::OnStart() {
    auto keys = UserInputManager::instance();
    if (!keys) return;
    // Relies on the palette commands following each other in CmdTypes: slot 0 is QS_PALETTE_1 and
    // slot 5 is five above it. The shortcut holds a Ref and tests it, since it may outlast the
    // palette.
    for (int i = 0; i < QUICK_SELECT_COUNT; i++)
        keys->RegisterShortcut(CmdTypes(int(CmdTypes::QS_PALETTE_1) + i), [self = Ref<QuickSelectPalette>(this), i] {
            if (self) self->SelectEntry(i);
        });
}

void QuickSelectPalette::SelectEntry(int slot) {
    // Somebody types a number.
    if (engine::FindObject("NumInputPopup")) return;
    // There may be fewer entries than keys, or gaps among them. Such a key does nothing.
    if (slot >= 0 && slot < int(Entries.size()) && Entries[std::size_t(slot)])
        Entries[std::size_t(slot)]->SelectMyBlock();
}
