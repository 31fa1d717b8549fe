#include "engine/navigation/navigation_mesh.h"
#include <array>
#include <limits>
#include <numeric>
#include <span>

namespace engine {

namespace {

constexpr float Unreached = std::numeric_limits<float>::infinity();

// What a search knows about a square.
struct Step {
    // The shortest way to it so far.
    float length = Unreached;

    // The square at which the way had its last corner.
    int corner = -1;

    bool done = false;

    // The search that wrote this. Others see the square as new.
    std::uint32_t search = 0;
};

// Kept, so that a search allocates nothing.
struct SearchRoom {
    std::vector<Step> steps;
    std::uint32_t search = 0;

    // How many squares were done.
    int searched = 0;

    // Squares to go on from, by the least length that a way over them can have. The smallest comes first.
    std::vector<std::pair<float, int>> open;

    // Of each part, the search that may use it, and about how far the target is from there.
    std::vector<std::pair<std::uint32_t, float>> parts;

    void Begin(std::size_t squares) {
        if (steps.size() < squares) steps.resize(squares);
        open.clear();
        open.reserve(squares);
        search++;
    }
    Step& At(int square) {
        Step& step = steps[std::size_t(square)];
        if (step.search != search) step = {Unreached, -1, false, search};
        return step;
    }
    void Push(float length, int square) {
        open.emplace_back(length, square);
        std::ranges::push_heap(open, std::greater());
    }
    int Pop() {
        std::ranges::pop_heap(open, std::greater());
        int square = open.back().second;
        open.pop_back();
        return square;
    }
};
constinit Global<SearchRoom> Room;

// How many squares a block is wide, and from how many squares on a search goes from part to part first.
constexpr int Block = 8;
constexpr std::size_t Many = 5000;

constexpr std::pair<int, int> aside[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {1, 1}, {1, -1}, {-1, 1}, {-1, -1}};

}

NavigationMesh::NavigationMesh(Rect area, float squareSize, const Survey& survey)
    : _corner{area.x, area.y}, _size(squareSize), _columns(std::max(1, RoundToEven(area.width / squareSize))),
      _rows(std::max(1, RoundToEven(area.height / squareSize))) {
    _heights.reserve(std::size_t(_columns) * std::size_t(_rows));
    _islands.reserve(_heights.capacity());
    for (int row = 0; row < _rows; row++)
        for (int column = 0; column < _columns; column++) {
            Spot spot = survey(InWorld({float(column) + 0.5f, float(row) + 0.5f}));
            _heights.push_back(spot.height);
            // Free squares that are on no island yet.
            _islands.push_back(spot.isFree ? -1 : 0);
        }
    _parts.resize(_islands.size());
    for (int low = 0; low < _rows; low += Block)
        for (int left = 0; left < _columns; left += Block) FindParts(left, low);
    FindIslands();
}

NavigationMesh NavigationMesh::With(const std::vector<Rect>& places, const Change& change) const {
    NavigationMesh changed = *this;
    auto changeBlock = [&](int left, int low) {
        for (int row = low; row < std::min(low + Block, _rows); row++)
            for (int column = left; column < std::min(left + Block, _columns); column++) {
                auto square = std::size_t(row * _columns + column);
                auto spot = change(Middle(square));
                if (spot) changed._heights[square] = spot->height;
                changed._islands[square] = (spot ? spot->isFree : _islands[square] > 0) ? -1 : 0;
            }
        changed.FindParts(left, low);
    };
    auto blockAt = [](float at, int squares) { return std::clamp(RoundDown(at), 0, squares - 1) / Block * Block; };
    for (auto& place : places) {
        Vector2 from = InSquares({place.x, place.y}), to = InSquares({place.x + place.width, place.y + place.height});
        for (int low = blockAt(from.y, _rows); low <= blockAt(to.y, _rows); low += Block)
            for (int left = blockAt(from.x, _columns); left <= blockAt(to.x, _columns); left += Block)
                changeBlock(left, low);
    }
    changed.FindIslands();
    return changed;
}

// Parts that were there before are left without squares and links.
void NavigationMesh::FindParts(int left, int low) {
    int right = std::min(left + Block, _columns), high = std::min(low + Block, _rows);
    for (int row = low; row < high; row++)
        for (int column = left; column < right; column++) _parts[std::size_t(row * _columns + column)] = -1;
    std::array<int, Block * Block> shore;
    // Goes through the squares that can be reached from one of them.
    auto fill = [&](int first) {
        std::size_t count = 0, waiting = 0;
        Vector2 sum;
        auto add = [&](int square) {
            _parts[std::size_t(square)] = int(_middles.size());
            shore[waiting++] = square;
        };
        add(first);
        while (waiting) {
            int square = shore[--waiting];
            sum += Middle(std::size_t(square));
            count++;
            for (auto [x, y] : std::span(aside).first(4)) {
                int column = square % _columns + x, row = square / _columns + y;
                bool isInside = column >= left && row >= low && column < right && row < high;
                if (isInside && IsNew(row * _columns + column)) add(row * _columns + column);
            }
        }
        _middles.push_back(sum / float(count));
    };
    for (int row = low; row < high; row++)
        for (int column = left; column < right; column++)
            if (IsNew(row * _columns + column)) fill(row * _columns + column);
}

void NavigationMesh::FindIslands() {
    // Along each border, so that pairs of neighbours come several times in a row.
    std::vector<std::pair<int, int>> pairs;
    auto link = [&](int part, int other) {
        if (part < 0 || other < 0 || (!pairs.empty() && pairs.back() == std::pair(part, other))) return;
        pairs.emplace_back(part, other);
    };
    for (int column = Block; column < _columns; column += Block)
        for (int row = 0; row < _rows; row++) link(PartAt(column - 1, row), PartAt(column, row));
    for (int row = Block; row < _rows; row += Block)
        for (int column = 0; column < _columns; column++) link(PartAt(column, row - 1), PartAt(column, row));
    // Each part's links lie before the place that is counted up to here, and are filled in from the last one on.
    _firstLinks.assign(_middles.size() + 1, 0);
    for (auto [part, other] : pairs) {
        _firstLinks[std::size_t(part)]++;
        _firstLinks[std::size_t(other)]++;
    }
    std::partial_sum(_firstLinks.begin(), _firstLinks.end(), _firstLinks.begin());
    _links.resize(pairs.size() * 2);
    for (auto [part, other] : pairs) {
        _links[--_firstLinks[std::size_t(part)]] = other;
        _links[--_firstLinks[std::size_t(other)]] = part;
    }

    std::vector<int> islands(_middles.size()), shore;
    int island = 0;
    for (std::size_t first = 0; first < islands.size(); first++) {
        if (islands[first]) continue;
        islands[first] = ++island;
        shore.push_back(int(first));
        while (!shore.empty()) {
            auto part = std::size_t(shore.back());
            shore.pop_back();
            for (std::size_t i = _firstLinks[part]; i < _firstLinks[part + 1]; i++) {
                auto next = std::size_t(_links[i]);
                if (islands[next]) continue;
                islands[next] = island;
                shore.push_back(int(next));
            }
        }
    }
    for (std::size_t square = 0; square < _islands.size(); square++)
        _islands[square] = _parts[square] < 0 ? 0 : islands[std::size_t(_parts[square])];
}

int NavigationMesh::IslandAt(int column, int row) const {
    if (column < 0 || row < 0 || column >= _columns || row >= _rows) return 0;
    return _islands[std::size_t(row * _columns + column)];
}

int NavigationMesh::SquareAt(Vector2 place) const {
    Vector2 at = InSquares(place);
    int column = RoundDown(at.x), row = RoundDown(at.y);
    return IslandAt(column, row) ? row * _columns + column : -1;
}

std::optional<Vector3> NavigationMesh::Nearest(Vector3 place, float radius) const {
    auto nearest = Nearest({place.x, place.z}, radius, 0);
    if (!nearest) return {};
    return Vector3(nearest->x, HeightAt({nearest->x, 0, nearest->y}), nearest->y);
}

std::optional<Vector2> NavigationMesh::Nearest(Vector2 place, float radius, int island) const {
    Vector2 at = InSquares(place);
    float least = radius / _size;
    auto first = [&](float middle, int count) { return std::clamp(RoundDown(middle - least), 0, count); };
    auto last = [&](float middle, int count) { return std::clamp(RoundDown(middle + least), -1, count - 1); };
    // Where a square comes nearest. That is a little inside of it, or rounding could put it into the next square.
    auto into = [](float middle, int square) {
        if (middle < float(square)) return float(square) + 1e-3f;
        return middle < float(square + 1) ? middle : float(square + 1) - 1e-3f;
    };
    int left = first(at.x, _columns), right = last(at.x, _columns), top = last(at.y, _rows);
    std::optional<Vector2> nearest;
    for (int row = first(at.y, _rows); row <= top; row++)
        for (int column = left; column <= right; column++) {
            int found = IslandAt(column, row);
            if (!found || (island && found != island)) continue;
            Vector2 point(into(at.x, column), into(at.y, row));
            float away = Distance(at, point);
            if (away > least || (nearest && away == least)) continue;
            least = away;
            nearest = point;
        }
    if (!nearest) return {};
    return InWorld(*nearest);
}

float NavigationMesh::HeightAt(Vector3 place) const {
    Vector2 at = InSquares({place.x, place.z}) - Vector2(0.5f, 0.5f);
    int column = RoundDown(at.x), row = RoundDown(at.y);
    auto height = [&](int x, int y) {
        return _heights[std::size_t(std::clamp(y, 0, _rows - 1) * _columns + std::clamp(x, 0, _columns - 1))];
    };
    float right = at.x - float(column), up = at.y - float(row);
    return Lerp(Lerp(height(column, row), height(column + 1, row), right),
                Lerp(height(column, row + 1), height(column + 1, row + 1), right), up);
}

// Goes through all squares that the line touches.
bool NavigationMesh::IsStraight(Vector2 from, Vector2 to) const {
    Vector2 start = InSquares(from), end = InSquares(to);
    int column = RoundDown(start.x), row = RoundDown(start.y);
    int lastColumn = RoundDown(end.x), lastRow = RoundDown(end.y);
    int right = end.x > start.x ? 1 : -1, up = end.y > start.y ? 1 : -1;
    // Shares of the line: from one column or row to the next, and where the next one begins.
    auto across = [](float length) { return 1 / std::max(std::abs(length), 1e-6f); };
    auto toEdge = [](float at, int square, int way) { return way > 0 ? float(square + 1) - at : at - float(square); };
    float perColumn = across(end.x - start.x), perRow = across(end.y - start.y);
    float nextColumn = toEdge(start.x, column, right) * perColumn, nextRow = toEdge(start.y, row, up) * perRow;
    while (IslandAt(column, row)) {
        if (column == lastColumn && row == lastRow) return true;
        if (row == lastRow || (column != lastColumn && nextColumn < nextRow)) {
            column += right;
            nextColumn += perColumn;
        } else {
            row += up;
            nextRow += perRow;
        }
    }
    return false;
}

void NavigationMesh::MakeReady() const { Room->Begin(_islands.size()); }
int NavigationMesh::Searched() { return Room->searched; }

// Goes from part to part, beginning at the target, and opens those on the way with all around them.
void NavigationMesh::OpenParts(int first, int last) const {
    SearchRoom& room = *Room;
    room.Begin(_islands.size());
    if (room.parts.size() < _middles.size()) room.parts.resize(_middles.size());
    room.At(last).length = 0;
    room.Push(0, last);
    auto apart = [this](int part, int other) {
        return Distance(_middles[std::size_t(part)], _middles[std::size_t(other)]);
    };
    auto forLinks = [this](int part, auto call) {
        for (std::size_t i = _firstLinks[std::size_t(part)]; i < _firstLinks[std::size_t(part) + 1]; i++)
            call(_links[i]);
    };
    while (!room.At(first).done) {
        int part = room.Pop();
        Step& step = room.At(part);
        if (std::exchange(step.done, true)) continue;
        forLinks(part, [&](int next) {
            Step& other = room.At(next);
            float length = step.length + apart(part, next);
            if (other.done || length >= other.length) return;
            other.length = length;
            other.corner = part;
            room.Push(length + apart(next, first), next);
        });
    }
    // The search for squares is the next one.
    std::uint32_t next = room.search + 1;
    auto open = [&](int part, int from) {
        Step& step = room.At(part);
        if (step.length == Unreached) step.length = room.At(from).length + apart(part, from);
        room.parts[std::size_t(part)] = {next, step.length};
    };
    for (int part = first; part >= 0; part = room.At(part).corner) {
        open(part, part);
        forLinks(part, [&](int beside) { open(beside, part); });
    }
}

// The search goes from square to square, but a way has corners only where it must: each square is first taken to be in
// sight of the last corner, and only those that the search goes on from are looked at.
bool NavigationMesh::FindWay(Vector2 from, Vector2 to, std::vector<Vector2>& corners) const {
    corners.clear();
    int first = SquareAt(from), last = SquareAt(to);
    if (first < 0 || last < 0) return false;
    int island = _islands[std::size_t(first)];
    bool isComplete = _islands[std::size_t(last)] == island;
    if (!isComplete) {
        to = *Nearest(to, Unreached, island);
        last = SquareAt(to);
    }
    if (IsStraight(from, to)) {
        corners.push_back(to);
        return isComplete;
    }
    auto placeOf = [&](int square) {
        if (square == first) return from;
        if (square == last) return to;
        return InWorld({float(square % _columns) + 0.5f, float(square / _columns) + 0.5f});
    };
    SearchRoom& room = *Room;
    bool isLarge = _islands.size() > Many;
    if (isLarge) OpenParts(_parts[std::size_t(first)], _parts[std::size_t(last)]);
    room.Begin(_islands.size());
    room.searched = 0;
    auto isOpen = [&](int square) {
        return !isLarge || room.parts[std::size_t(_parts[std::size_t(square)])].first == room.search;
    };
    // The least length that is left from a square, or a little more where the way from part to part tells of a detour.
    auto left = [&](int square, Vector2 place) {
        float straight = Distance(place, to);
        if (!isLarge) return straight;
        float detour = room.parts[std::size_t(_parts[std::size_t(square)])].second - Block * _size;
        return std::max(straight, detour);
    };
    // Calls for each square that one can step to. Nobody squeezes between two blocked corners.
    auto forNeighbours = [&](int square, auto call) {
        int column = square % _columns, row = square / _columns;
        for (auto [x, y] : aside)
            if (IslandAt(column + x, row + y) && IslandAt(column + x, row) && IslandAt(column, row + y) &&
                isOpen(square + y * _columns + x))
                call(square + y * _columns + x);
    };
    room.At(first).length = 0;
    room.At(first).corner = first;
    room.Push(0, first);
    while (!room.At(last).done) {
        int square = room.Pop();
        Step& step = room.At(square);
        if (step.done) continue;
        Vector2 place = placeOf(square);
        if (!IsStraight(placeOf(step.corner), place)) {
            step.length = Unreached;
            forNeighbours(square, [&](int next) {
                Step& other = room.At(next);
                float length = other.length + Distance(placeOf(next), place);
                if (!other.done || length >= step.length) return;
                step.length = length;
                step.corner = next;
            });
        }
        step.done = true;
        room.searched++;
        Vector2 corner = placeOf(step.corner);
        float toCorner = room.At(step.corner).length;
        forNeighbours(square, [&](int next) {
            Step& other = room.At(next);
            Vector2 nextPlace = placeOf(next);
            float length = toCorner + Distance(corner, nextPlace);
            if (other.done || length >= other.length) return;
            other.length = length;
            other.corner = step.corner;
            room.Push(length + left(next, nextPlace), next);
        });
    }
    for (int square = last; square != first; square = room.At(square).corner) corners.push_back(placeOf(square));
    std::ranges::reverse(corners);
    return isComplete;
}
}
