#pragma once
#include "gs/data/value.h"
#include <optional>
#include <string>

// The quests of the game, as they stand in content/Configs/QuestConfig.json: a record for each, by its id.
//     QuestIO io;
//     io.LoadQuests();
//     io.Quests.Set("wins_4", record);
//     io.SaveQuests();
class QuestIO {
public:
    static constexpr auto QUESTS_PATH = "Configs/QuestConfig";

    // None before the first load, and for an empty file.
    gs::data::Dictionary Quests;

    // A file that can't be read is a gs::IOError, and one without quests an ArgumentError. Then the old ones stay.
    void LoadQuests() { Quests = loadQuests(QUESTS_PATH); }

    // Changes only what was edited: comments, order and line breaks of the file stay. What can't be written is a
    // gs::IOError.
    void SaveQuests() { saveQuests(QUESTS_PATH, Quests); }

    // Whether a save would change the file.
    bool HasChanges() const { return Quests && Written(Quests) != _text; }

    // Whether somebody has written the file since it was read.
    bool WasChangedByOthers() const;

private:
    gs::data::Dictionary loadQuests(const std::string& path);
    void saveQuests(const std::string& path, const gs::data::Dictionary& quests);
    void Remember(std::string text, const gs::data::Dictionary& quests);
    std::string Written(const gs::data::Dictionary& quests) const;

    // What a quest of the file is called by now. None when it was deleted.
    std::optional<std::string> NameNow(const std::string& id, const gs::data::Dictionary& quests) const;

    // The file, and its quests as they were then.
    std::string _text = "{}", _values = "{}";

    // The living records, by the ids that they have in the file. So a quest with a new name is known again.
    gs::data::Dictionary _known = gs::data::Dictionary::New();
};
