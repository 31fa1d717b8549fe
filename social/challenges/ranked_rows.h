#pragma once
#include "core/engine.h"
#include <functional>

class ClanLeaderboardElement;
struct ClanPlayerModel;
namespace engine {
class UIRect;
}

// The rows of a list that ranks clans or members. It is part of a screen's component, which describes it.
struct RankedRows {
    void Describe(Fields& fields);

    // Ends the rows of before.
    void Begin();

    // A new row at the end, which is filled whenever it comes into sight.
    void Add(std::function<void(ClanLeaderboardElement& row)> fill);

    // Makes the list as long as its rows, and shows them.
    void End() const;

    // What a row is made of, and where they stand.
    std::shared_ptr<Template> EntryPrefab;
    Ref<engine::UIRect> LBScrollView;

private:
    // The height of a row. Between two there are 2.
    float _lbEntrySize = 50;

    int _count = 0;
};
