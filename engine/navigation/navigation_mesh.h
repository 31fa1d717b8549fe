#pragma once
#include "engine/base/global.h"
#include "engine/base/math.h"
#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace engine {

// The ground that walkers can use: a mesh of equal squares, each free or blocked. The land has one level, so distances
// are measured on the map, by x and z, and the height only follows from the place.
class NavigationMesh {
public:
    // What the land is like at a place, given as x and z. It is asked once for the middle of each square.
    struct Spot {
        float height = 0;
        bool isFree = true;
    };
    using Survey = std::function<Spot(Vector2 place)>;

    // The area is x and z of its lower corner, width and depth.
    NavigationMesh(Rect area, float squareSize, const Survey& survey);

    // The same land with changes in some places, each given like the area. It is asked there like a survey, also a little
    // around them, and answers none where all stays as it is.
    using Change = std::function<std::optional<Spot>(Vector2 place)>;
    NavigationMesh With(const std::vector<Rect>& places, const Change& change) const;

    // The point of the mesh that is nearest to a place. None when it is further away than the radius.
    std::optional<Vector3> Nearest(Vector3 place, float radius) const;

    float HeightAt(Vector3 place) const;

    // Whether the straight line between two places lies on the mesh.
    bool IsStraight(Vector2 from, Vector2 to) const;

    // The corners of the shortest way between two points of the mesh, without its start. When nothing leads there, it
    // ends at the nearest point that can be reached, and the answer is false.
    bool FindWay(Vector2 from, Vector2 to, std::vector<Vector2>& corners) const;

    // Takes the memory that searches need. Otherwise the first walker's frame does.
    void MakeReady() const;

    // How many squares the last search has gone on from: what it has cost.
    static int Searched();

private:
    // Places counted in squares, from the corner of the area.
    Vector2 InSquares(Vector2 place) const { return (place - _corner) / _size; }
    Vector2 InWorld(Vector2 squares) const { return _corner + squares * _size; }
    Vector2 Middle(std::size_t square) const {
        return InWorld({float(int(square) % _columns) + 0.5f, float(int(square) / _columns) + 0.5f});
    }

    int IslandAt(int column, int row) const;

    // The square at a place, or -1 where there is none that is free.
    int SquareAt(Vector2 place) const;

    // The nearest point on an island, or on any when that is 0.
    std::optional<Vector2> Nearest(Vector2 place, float radius, int island) const;

    // Groups the squares of a block anew, given by its corner, after they have become free or blocked.
    void FindParts(int left, int low);
    void FindIslands();
    bool IsNew(int square) const { return _islands[std::size_t(square)] && _parts[std::size_t(square)] < 0; }
    int PartAt(int column, int row) const { return _parts[std::size_t(row * _columns + column)]; }

    // The parts that a way may lead through, for a search among many squares.
    void OpenParts(int first, int last) const;

    Vector2 _corner;
    float _size;
    int _columns, _rows;
    std::vector<float> _heights;

    // Squares that can reach each other have the same number; 0 is blocked.
    std::vector<int> _islands;

    // The same land in larger pieces: free squares of a block that can reach each other inside of it are a part. A search
    // first finds its way from part to part, however narrow the passages are, and only then looks at squares.
    std::vector<int> _parts;
    std::vector<Vector2> _middles;

    // The parts that touch each part, one part after the other, and where those of each begin.
    std::vector<int> _links;
    std::vector<std::size_t> _firstLinks;
};

// What walkers know of the world.
struct NavigationState {
    // None until the world has made one. Who is on his way when it is exchanged finds a new way.
    std::shared_ptr<const NavigationMesh> Mesh;

    // The nearest point of the mesh. None when there is none within the radius.
    std::optional<Vector3> Nearest(Vector3 place, float radius) const {
        return Mesh ? Mesh->Nearest(place, radius) : std::nullopt;
    }
};
inline constinit Global<NavigationState> Navigation;
}
