#pragma once
#include "engine/base/json.h"
#include <functional>
#include <optional>

// Brings the text of a JSON file up to date and touches only what was changed. Comments, order, line breaks and values
// that were left out stay as they are.
//     auto text = JsonEdit().Apply(file, before, after);
// `before` and `after` are the same document as the program writes it, without and with the changes. The file itself may
// spell its values in other ways.
struct JsonEdit {
    // How a value that is new in the file is spelled. None: as it is, in one line.
    std::function<std::optional<std::string>(const engine::Json& value)> Spell;

    // A list that fills the rows of a grid. The text has a line for each row.
    struct Grid {
        std::string_view key;
        int columnsBefore = 0, columnsAfter = 0;
    };
    std::optional<Grid> Rows;

    // What a file leaves out has its usual value, and stays out. But that may follow from another member, which an edit
    // removes. With this, an object that loses a member gets all that it has left out.
    bool FillsGaps = false;

    std::string Apply(std::string_view text, const engine::Json& before, const engine::Json& after) const;

    // In one line.
    std::string Text(const engine::Json& value) const;
};

// Whether both hold the same, in the same order.
bool SameJson(const engine::Json& a, const engine::Json& b);
