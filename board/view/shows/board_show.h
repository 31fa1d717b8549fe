#pragma once
#include "board/rules/board_model.h"
#include "core/engine.h"
#include "core/events/subscriptions.h"

class BlockView;
class BoardView;
class TileView;

// One kind of what is seen on a board: belts that move, rainbows that go off. It hears the board and moves its views. The
// view of the board owns one of each and knows nothing further. To add one, write a class like BeltMoves (belt_moves.h)
// and name it in board_view.cpp; what others begin is a member of BoardView. Those that need boosters or the animal's
// power stand higher, and join by themselves: see BoardShowFrom.
class BoardShow : public engine::Owner {
public:
    explicit BoardShow(BoardView& view) : View(view) {}
    BoardShow(const BoardShow&) = delete;
    virtual ~BoardShow() = default;

    // The view stays with this board from now on.
    void Begin(BoardModel& board);

    // The view goes.
    virtual void End();

protected:
    // Names the events that are shown here.
    virtual void Listen() {}
    template <class Event, class Show, class... Args> void Hear(Event& event, void (Show::*answer)(Args...)) {
        _heard.Add(event, static_cast<Show*>(this), answer);
    }

    // What waits belongs to the view.
    Tween After(float seconds, engine::Callback<void()> call) const;

    // The view's object and cells.
    SceneObject& Object() const;
    Ref<TileView> GetTile(int x, int y, bool isValid) const;
    Ref<TileView> TileOf(const TileModel* cell) const;

    BoardView& View;

    // None once the level has ended.
    Ref<BoardModel> _board;

private:
    Subscriptions _heard;
};

// All shows that the view doesn't know by name.
struct ShowMaker {
    using Maker = std::unique_ptr<BoardShow> (*)(BoardView& view);
    explicit ShowMaker(Maker make) : Make(make), Next(First) { First = this; }
    const Maker Make;
    const ShowMaker* const Next;
    inline static constinit const ShowMaker* First = nullptr;
};

// Each board shows T, too. It stands once beside the class:
//     static const BoardShowFrom<GiftScenes> joins;
template <class T> struct BoardShowFrom : ShowMaker {
    BoardShowFrom()
        : ShowMaker([](BoardView& view) -> std::unique_ptr<BoardShow> { return std::make_unique<T>(view); }) {}
};
