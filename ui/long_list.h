#pragma once
#include "core/engine.h"
#include <vector>

namespace engine {
class UIRect;
}

// A list of which only the rows in sight are alive, however many there are. It stands on the content of a scroll view,
// whose layout places the rows:
//     auto list = LongList::On(Content);
//     for (auto& clan : clans)
//         list->Add(RowTemplate, [clan](SceneObject& row, int) { row.Find<ClanRow>()->Init(clan); });
//     Content->SetSize({Content->Size().x, list->Length()});
//     list->ShowRows();
// Without the last call the rows come before the next picture. Where no layout is at work, the list places them itself.
// Rows fade into a list that was seen without any, as when the server has answered.
class LongList : public Component {
public:
    // Fills a new row, whose number it gets. That happens each time the row comes into sight, so all that a row shows
    // must follow from what the function holds.
    using Fill = std::function<void(SceneObject& row, int number)>;

    // The list of that content, made on first use.
    static Ref<LongList> On(const Ref<engine::UIRect>& content);

    // Adds a row at the end, and answers a number that no other one gets. 0 without a template.
    int Add(std::shared_ptr<Template> kind, Fill fill);

    void Remove(int number);

    // Ends all rows, and whatever else the content holds.
    void Clear();

    // Up to the next row. It begins as that of the template; 0 when there is no such row.
    float HeightOf(int number) const;

    // Rows in sight move at once.
    void SetHeight(int number, float height);

    // The heights of all rows, and of those that come after one.
    float Length() const { return LengthAfter(0); }
    float LengthAfter(int number) const;
    int Count() const { return int(_rows.size()); }

    // None while it is out of sight.
    Ref<SceneObject> RowOf(int number) const;

    // A row calls this when somebody has pressed something in it, or when it waits for an answer. From now on it is only
    // hidden while it is out of sight, since it holds more than its function knows.
    static void Hold(const SceneObject& row);

    // Makes what is in sight by now, and ends the rest.
    void ShowRows();
    void OnLateUpdate() override { ShowRows(); }
    void OnEnabled() override { _wasEmpty = false; }

private:
    struct Row {
        int number;
        float height;
        std::shared_ptr<Template> kind;
        Fill fill;
        Ref<SceneObject> object;
        bool isShown = false, isHeld = false;
    };
    struct Range {
        std::size_t begin, end;
    };
    const Row* Find(int number) const;
    Row* Find(int number) { return const_cast<Row*>(std::as_const(*this).Find(number)); }

    float HeightOf(const Template& kind) const;

    // How many rows stand side by side.
    std::size_t Columns() const;

    Range InSight() const;
    void Make(std::size_t index);
    void Place(Range shown);

    // By number.
    std::vector<Row> _rows;
    int _lastNumber = 0;

    // The layout's own margins.
    float _top = 0, _bottom = 0;

    bool _hasMargins = false, _isShowing = false;

    // There was no row in the last picture.
    bool _wasEmpty = false;
};
