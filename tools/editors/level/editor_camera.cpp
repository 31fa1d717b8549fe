/*
 * Holds what surrounds the board in the level editor: the camera that zooms, pans and fits it, the
 * signs for resizing, and the grid with its numbers. All three take the board's place from
 * QvGrid::PlaceFor, so a change there moves them together. The camera's Size is half the height of
 * the view in world units and belongs to the screen height kept in _height; whoever sets one has
 * to set the other. The signs compare the camera with what they last saw and move only when
 * something changed.
 */
#include "tools/editors/level/editor_camera.h"
#include "board/rules/board_model.h"
#include "engine/input/input.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/pointer.h"
#include "tools/editors/level/level_editing.h"

static const Register<LevelEditorCamera> editorCamera("LevelEditorCamera");
static const Register<QvGrid> grid("QvGrid");
static const Register<ResizeSigns> signs("ResizeSigns");

// ---------------------------------------------------------------------- The eye

void LevelEditorCamera::Describe(Fields& fields) {
    ENGINE_FIELDS(Left, Right, Top, Bottom, MouseScrollSensitivity, MousePanSensitivity);
}

void LevelEditorCamera::OnStart() {
    MyCamera = Object().Find<engine::Camera>();
    if (!MyCamera)
        Log::Error(this,
                   "LevelEditorCamera is not attached to an object with a Camera component! Please fix by adding a "
                   "Camera component or move this script to an object with Camera component!");
    // Values of zero or less would stop or reverse the controls, so they give way to these.
    if (MouseScrollSensitivity <= 0) MouseScrollSensitivity = 1;
    if (MousePanSensitivity <= 0) MousePanSensitivity = 0.5f;
    // Taken out of Editing, so a remembered view is used once.
    auto last = std::exchange(Editing->LastEye, std::nullopt);
    if (!last || !MyCamera) return;
    Object().SetPosition(last->Place);
    MyCamera->Size = last->Size;
    // The remembered Size was stored for the usual height. The next OnUpdate scales it to the real
    // one.
    _height = UsualHeight;
}

// Whoever comes back, from a test play or from pictures of all levels, looks at the same place.
void LevelEditorCamera::OnDisabled() {
    // Size is stored as if for the usual height, since the window may have another shape later. A
    // Size of 6 at height 960 is stored as 4.5, and becomes 6 again at 960.
    if (MyCamera) Editing->LastEye = LevelEditing::Eye{Object().Position(), MyCamera->Size * (UsualHeight / _height)};
}

float LevelEditorCamera::HeightOfScreen() {
    // A screen of 1920 by 1080 gives 720 units. One of 1024 by 768 gives 1280 * 0.75 = 960, so
    // that the full width still fits.
    float shape = float(engine::Screen->Height()) / float(engine::Screen->Width());
    return std::max(UsualHeight, UsualWidth * shape);
}

bool LevelEditorCamera::IsOverBoard() const {
    auto mouse = engine::Input->MousePosition();
    bool isOnScreen = mouse.x > 0 && mouse.y > 0 && mouse.x < float(engine::Screen->Width()) &&
                      mouse.y < float(engine::Screen->Height());
    return isOnScreen && !engine::Pointer->IsOverInterface();
}

void LevelEditorCamera::OnUpdate() {
    auto& input = *engine::Input;
    if (!MyCamera) return;
    // The board keeps its size beside the columns when the window changes its shape.
    float height = HeightOfScreen();
    // From height 720 to 960 Size grows by a third, so a cell keeps its size in interface units.
    // This comes before the test of the pointer, as the window can change while the mouse is
    // elsewhere.
    MyCamera->Size *= height / std::exchange(_height, height);
    if (!IsOverBoard()) return;
    // A positive wheel value makes Size smaller, which brings the board nearer.
    if (float wheel = input.MouseWheel() * MouseScrollSensitivity; wheel != 0)
        MyCamera->Size = std::clamp(MyCamera->Size - wheel, MIN_ZOOM_VALUE, MAX_ZOOM_VALUE);
    if (input.WasPressed(engine::Key::Mouse2)) _cameraPan = true;
    if (input.WasReleased(engine::Key::Mouse2)) _cameraPan = false;
    if (!_cameraPan) return;
    // At the usual sensitivity the board stays under the pointer.
    float unitsForAPixel = 2 * MyCamera->Size / float(engine::Screen->Height());
    auto way = input.MouseDelta() * (unitsForAPixel * MousePanSensitivity / 0.5f);
    // The camera goes against the mouse, so the board goes with it.
    Object().SetPosition(Object().Position() - Vector3(way.x, way.y, 0));
}

void LevelEditorCamera::Fit(int width, int height) {
    // Looked up here, so that it works before OnStart has set MyCamera.
    auto camera = Object().Find<engine::Camera>();
    if (!camera) return;
    // The numbers around the board take a cell on each side, of which they fill the nearer part.
    constexpr float numbers = 1.5f;
    float screenHeight = HeightOfScreen();
    float screenWidth = screenHeight * float(engine::Screen->Width()) / float(engine::Screen->Height());
    // The size of a cell in screen units, from whichever direction is tighter. A board of 9 by 9
    // on 1280 by 720 without bars gets 720 / 10.5, about 68.6, which makes Size 5.25.
    float cell = std::min((screenWidth - Left - Right) / (float(width) + numbers),
                          (screenHeight - Top - Bottom) / (float(height) + numbers));
    // The bars leave no room, so the view stays as it is.
    if (cell <= 0) return;
    // A shift may still be under way.
    engine::CancelTweens(&Object());
    camera->Size = std::clamp(screenHeight / 2 / cell, MIN_ZOOM_VALUE, MAX_ZOOM_VALUE);
    // Size already suits this height, and OnUpdate must not scale it again.
    _height = screenHeight;
    auto middle = QvGrid::PlaceFor(1, 1);
    // Puts the board in the middle of the free part. With Left 200, Right 0 and a cell of 50
    // units, the camera goes 2 cells to the left, so the board appears further right.
    Object().SetPosition(
        {middle.x - (Left - Right) / 2 / cell, middle.y - (Bottom - Top) / 2 / cell, Object().Position().z});
}

// ---------------------------------------------------------------------- The signs around the board

void ResizeSigns::Describe(Fields& fields) { ENGINE_FIELDS(Signs); }

void ResizeSigns::OnLateUpdate() {
    auto eye = engine::Camera::Main();
    auto canvas = Object().FindAbove<engine::Canvas>();
    if (!eye || !canvas || !Editing->LevelDef->BoardModel || Signs.size() != 8) return;
    auto& board = Editing->Board();
    Vector2Int size(board.TileWidth, board.TileHeight);
    auto place = eye->Object().Position();
    // Place and zoom are packed into one vector, so that one comparison covers both.
    Vector3 from(place.x, place.y, eye->Size);
    if (from == _seenFrom && size == _size && _screenWidth == engine::Screen->Width()) return;
    _seenFrom = from;
    _size = size;
    _screenWidth = engine::Screen->Width();
    // Between two numbers, beside the middle of the side.
    float x = std::floor(float(size.x - 1) / 2), y = std::floor(float(size.y - 1) / 2), half = 0.5f;
    // For 9 columns x is 4, and the top signs stand at 4.5 and 3.5. Indices -1 and size are the
    // lines where QvGrid puts its numbers. The order has to match that of Signs.
    const Vector2 cells[] = {{x + half, float(size.y)},
                             {x - half, float(size.y)},
                             {float(size.x), y + half},
                             {float(size.x), y - half},
                             {x + half, -1},
                             {x - half, -1},
                             {-1, y + half},
                             {-1, y - half}};
    auto corner = QvGrid::PlaceFor(size.x, size.y);
    for (std::size_t i = 0; i < Signs.size(); i++)
        if (Signs[i]) {
            auto point = eye->WorldToScreen(corner + Vector3(cells[i].x, cells[i].y, 0));
            // Screen pixels become units of the canvas.
            Signs[i]->SetPosition(Vector2(point.x, point.y) / canvas->ScaleFactor());
        }
}

// ---------------------------------------------------------------------- The cells behind the board

void QvGrid::Describe(Fields& fields) { ENGINE_FIELDS(CellTemplate, LabelTemplate); }

// The place of the first cell's centre, hence the -1: 8 columns start at -3.5 and end at 3.5.
Vector3 QvGrid::PlaceFor(int width, int height) { return {float(width - 1) * -0.5f, float(height - 1) * -0.5f + 2, 0}; }

void QvGrid::AddLabel(int number, Vector3 place) {
    auto made = engine::Instantiate(LabelTemplate, &Object());
    if (!made) return;
    made->SetLocalPosition(place);
    if (auto label = made->FindBelow<engine::Label>()) label->SetText(std::to_string(number));
    // Kept with the cells, so that the next change of size destroys it as well.
    _gridPieces.push_back(made);
}

void QvGrid::InitFromHeightWidth(int height, int width) {
    Object().SetLocalPosition(PlaceFor(width, height));
    // The same board with other pieces needs no new ones.
    if (width == _width && height == _height) return;
    _width = width;
    _height = height;
    for (std::size_t i = _gridPieces.size(); i--;)
        if (_gridPieces[i]) engine::Destroy(_gridPieces[i]);
    _gridPieces.clear();
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
            if (auto cell = engine::Instantiate(CellTemplate, &Object())) {
                cell->SetLocalPosition({float(x), float(y), 0});
                _gridPieces.push_back(cell);
            }
    // Counted before the labels are added, because ShowHolesOf finds cells by index at the front
    // of the list.
    _cells = _gridPieces.size();
    for (int x = 0; x < width; x++)
        for (int y : {-1, height}) AddLabel(x, {float(x), float(y), 0});
    for (int y = 0; y < height; y++)
        for (int x : {-1, width}) AddLabel(y, {float(x), float(y), 0});
}

void QvGrid::ShowHolesOf(const BoardModel& board) {
    // If a cell couldn't be made, the indices no longer tell the places, and nothing is changed.
    if (_width != board.TileWidth || _cells != std::size_t(_width * _height)) return;
    // Undoes the row by row order: with 9 columns, piece 29 is the cell (2, 3).
    for (std::size_t i = 0; i < _cells; i++)
        _gridPieces[i]->SetActive(!board.TileAt(int(i) % _width, int(i) / _width).Active);
}
