#pragma once
#include "board/model/block_model.h"
#include "board/view/block_pictures.h"
#include "core/engine.h"
#include <functional>

namespace engine {
class Image;
class Label;
class Sprite;
}

// Stands on a picture of a piece, and knows which one it is: "flan_2".
class ShownPiece : public Component {
public:
    std::string Name;
};

// Small services of the level editor. How a piece looks stands in board/view/block_pictures.h.
namespace LevelEditorUtil {
constexpr auto LEVEL_INFO_HUD = "LevelInfo", LEVEL_NUM_TEXT = "LevelNum";

// The text of a child, or else the first one below the object.
Ref<engine::Label> GetTextInObject(const Ref<SceneObject>& object, std::string_view childName);
Ref<engine::Sprite> GetSpriteRendererForBlockType(std::string_view name);
Color GetColorForBlockType(std::string_view name);

// Shows a piece by its name on an object with an "Icon". What is no piece of its own is shown as one with a sign:
// "red_coin", "random_3".
void ShowPiece(const Ref<SceneObject>& on, std::string_view name);

// What pieces can carry, and how their names tell of it.
constexpr std::pair<BlockModel::BlockModifier, std::string_view> Carried[] = {
    {BlockModel::BlockModifier::PLUS2, "_plus2"},
    {BlockModel::BlockModifier::STUN, "_stun"},
    {BlockModel::BlockModifier::COIN, "_coin"},
    {BlockModel::BlockModifier::METER, "_meter"},
    {BlockModel::BlockModifier::BAHBAH, "_bahbah"}};

// A new piece by its name in the editor's lists: "red_coin" is a red one with a coin. None for marks and other names.
BlockPtr PieceCalled(std::string_view name);

// Shows the name of the working level.
void SetWorkingLevel(const std::string& name);

// Makes the folder new and empty. The path ends in "/".
void RecreateFolder(const std::string& path);
void DeleteDirectory(const std::string& path, bool recurse);
}

// Where the levels lie, in the project's folder.
namespace LevelEditorIOManager {
constexpr auto COMPRESSED_SAVE_FOLDER = "JsonCompressed/", TEMP_LEVEL_NAME = "temp";
}

// A message to the maker, on a popup of the editor's scene.
class ErrorPopup : public Component {
public:
    void Describe(Fields& fields) override;
    void Show(const std::string& text);
    void Close() { Object().SetActive(false); }
    Ref<engine::Label> Text;
};

// A question, with an answer that goes on.
class QuestionPopup : public Component {
public:
    void Describe(Fields& fields) override;
    void Ask(const std::string& question, std::function<void()> yes);
    Ref<engine::Label> Text;

private:
    void Yes();
    void No() { Object().SetActive(false); }
    std::function<void()> _yes;
};
