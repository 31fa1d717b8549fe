#pragma once
#include "core/engine.h"
#include "core/util/vector2_int.h"

class BoardModel;
namespace engine {
class Camera;
class UIRect;
}

// The eye of the level editor: the wheel brings the board nearer, and the middle button of the mouse moves it.
class LevelEditorCamera : public Component {
public:
    static constexpr float MIN_ZOOM_VALUE = 0.5f, MAX_ZOOM_VALUE = 100;

    // The editor's interface is laid out for a screen of that size. A narrower one is higher in its units.
    static constexpr float UsualWidth = 1280, UsualHeight = 720;
    static float HeightOfScreen();

    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDisabled() override;

    // So near that a board of that size fills the free part of the screen.
    void Fit(int width, int height);

    // Of the screen, in its units: the bars and columns around the board.
    float Left = 0, Right = 0, Top = 0, Bottom = 0;

    float MouseScrollSensitivity = 0, MousePanSensitivity = 0;
    Ref<engine::Camera> MyCamera;

private:
    bool IsOverBoard() const;
    bool _cameraPan = false;

    // Of the screen that Size was chosen for.
    float _height = UsualHeight;
};

// The plus and minus signs that make the board larger and smaller. They stand among the numbers of its rows and columns.
class ResizeSigns : public Component {
public:
    void Describe(Fields& fields) override;
    void OnLateUpdate() override;

    // Each side has a pair, in the order top, right, bottom, left: the plus, then the minus.
    std::vector<Ref<engine::UIRect>> Signs;

private:
    Vector3 _seenFrom;
    Vector2Int _size;
    int _screenWidth = 0;
};

// The cells behind the board, and the numbers of its rows and columns around it.
class QvGrid : public Component {
public:
    void Describe(Fields& fields) override;
    void InitFromHeightWidth(int height, int width);

    // Only these are seen. What lies behind a cell of the board would be drawn for nothing.
    void ShowHolesOf(const BoardModel& board);

    // Where a board of that size stands, with its first cell: its middle lies two units above the origin.
    static Vector3 PlaceFor(int width, int height);

    std::shared_ptr<Template> CellTemplate, LabelTemplate;

    // How many there are.
    std::size_t Pieces() const { return _gridPieces.size(); }

private:
    void AddLabel(int number, Vector3 place);
    std::vector<Ref<SceneObject>> _gridPieces;
    int _width = 0, _height = 0;

    // They come first among the pieces, row by row.
    std::size_t _cells = 0;
};
