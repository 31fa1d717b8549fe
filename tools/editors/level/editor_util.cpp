/*
 * Gives the level editor its common helpers: pictures, colours and blocks for piece names, the
 * title of the working level, emptying folders, and two popups. A name is the key to nearly all of
 * it. ShowPiece splits it into piece, sign and number, finds pictures in the game's own templates,
 * and puts them on the children "Icon", "Over", "Sign" and "Number" of an interface object.
 * PieceCalled takes the same kind of name and makes the block itself. Lookups that find nothing
 * mostly give an empty result, so callers have to test it.
 */
#include "tools/editors/level/editor_util.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/layered_blocks.h"
#include "board/view/block_view.h"
#include "core/log/assert.h"
#include "engine/platform/files.h"
#include "engine/render/renderer.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "tools/editors/level/level_editing.h"

static const Register<ErrorPopup> errorPopup("ErrorPopup");
static const Register<QuestionPopup> questionPopup("QuestionPopup");
static const Register<ShownPiece> shownPiece("ShownPiece");

// ---------------------------------------------------------------------- How things look

Ref<engine::Label> LevelEditorUtil::GetTextInObject(const Ref<SceneObject>& object, std::string_view childName) {
    // The named child is tried first, then any label below the object, even a hidden one. An empty
    // object gives an empty result without a complaint.
    if (!object) return {};
    auto child = object->Child(childName);
    auto text = child ? child->Find<engine::Label>() : nullptr;
    if (!text) text = object->FindBelow<engine::Label>(Self::Skip, Hidden::Include);
    Assert::That(bool(text), object->Name() + " has no text component among its children");
    return text;
}

Ref<engine::Sprite> LevelEditorUtil::GetSpriteRendererForBlockType(std::string_view name) {
    auto* manager = GameResourceManager::instance();
    Assert::That(manager, "GameResource manager is null");
    if (!manager) return {};
    // A layered name carries its state, while the templates of blocks go by the short name. What
    // isn't a block is looked up among the other templates by its full name.
    auto layered = LayeredBlockModel::FromStringName(name);
    auto from = manager->BlockTemplate(layered ? layered->ShortName() : name);
    if (!from) from = manager->GameObjectTemplate(name);
    auto sprite = from ? from->Root().FindBelow<engine::Sprite>(Self::Include, Hidden::Include) : nullptr;
    Assert::That(bool(sprite), "Could not get sprite renderer for block named: " + std::string(name));
    return sprite;
}

Color LevelEditorUtil::GetColorForBlockType(std::string_view name) {
    auto sprite = GetSpriteRendererForBlockType(name);
    // Transparent black stands for "not found", so a sprite that really has this tint is reported,
    // too.
    Color color = sprite ? sprite->Tint() : Color(0, 0, 0, 0);
    Assert::That(color != Color(0, 0, 0, 0), "Could not get color for block named: " + std::string(name));
    return color;
}

namespace {
using PicturePtr = std::shared_ptr<engine::Picture>;

// As it stands on the board with so many hits left. Moss has heaps on it.
struct Layers {
    // What lies below, what lies on it if anything, and the hits as text when the pictures don't
    // suffice to tell them.
    PicturePtr ground, top;
    std::string number;
};
Layers LayersOf(const std::string& name) {
    auto* manager = GameResourceManager::instance();
    auto layered = manager ? LayeredBlockModel::FromStringName(name) : nullptr;
    auto from = layered ? manager->BlockTemplate(layered->ShortName()) : nullptr;
    auto view = from ? from->Root().Find<BlockView>() : nullptr;
    auto pictures = view ? view->SpritesFromAtlas : std::vector<PicturePtr>();
    // Some look the same until the last hit, and are more than this picture of them.
    bool isOnlyPart = pictures.size() > 1 && pictures.front() == pictures.back();
    if (pictures.empty() || isOnlyPart) return {LevelEditorUtil::GetSpriteForBlockType(name), nullptr, ""};
    // Pictures are in order of hits, the first for the last hit. With 3 pictures, a block of 5
    // breaks has hits = 4 and last = 2: it gets the third picture and the number 5. With 3 breaks
    // the third picture is exact, and there is no number.
    auto last = pictures.size() - 1, hits = std::size_t(std::max(layered->Breaks - 1, 0));
    auto picture = pictures[std::min(hits, last)];
    std::string number = hits > last ? std::to_string(layered->Breaks) : "";
    // With more than one hit left, the first picture stays as the ground and the current one lies
    // over it.
    if (layered->Type() == BlockTypes::ROCK && hits > 0) return {pictures[0], picture, number};
    return {picture, nullptr, number};
}

// Arrows point where they lead. Signs that stand in the corner of a cell are brought into the middle, and larger.
void Center(const Ref<engine::Image>& image, std::string_view name) {
    constexpr std::pair<std::string_view, float> ways[] = {
        {"waypoint_up", 90.f}, {"waypoint_left", 180.f}, {"waypoint_down", 270.f}};
    auto way = std::ranges::find_if(ways, [&](auto& each) { return name.starts_with(each.first); });
    // Angle, scale and position are set for other names as well, because the same image is used
    // again for one piece after another.
    image->Object().SetLocalAngles({0, 0, way == std::end(ways) ? 0 : way->second});
    constexpr float larger = 2.1f, aside = 0.28f;
    Vector2 corner;
    if (name == "no_shuffle") corner = {aside, aside};
    if (name == "no_replace") corner = {aside, -aside};
    float scale = corner == Vector2() ? 1 : larger;
    auto rect = image->Object().Find<engine::UIRect>();
    image->Object().SetLocalScale(scale);
    // Shifts the image against its corner. For "no_shuffle" at a width of 50, that is -50 * 2.1 *
    // 0.28 = -29.4 in both directions.
    if (rect) rect->SetPosition(corner * (-rect->Size().x * scale));
}

constexpr std::string_view belt = "conveyor_belt_";

PicturePtr PictureOfAnimal(std::string_view spawner) {
    // Places that are taken in turn look like the others.
    if (spawner.ends_with("_num")) spawner.remove_suffix(4);
    auto* manager = GameResourceManager::instance();
    auto marker = manager ? manager->GameObjectTemplate(spawner) : nullptr;
    auto animal = marker ? marker->Root().Child("Animal") : nullptr;
    auto sprite = animal ? animal->Find<engine::Sprite>() : nullptr;
    return sprite ? sprite->Image() : nullptr;
}

// "conveyor_belt_LEFT_UP" stands on the board like that.
PicturePtr PictureOfBelt(std::string_view name) {
    auto shape = engine::EnumOf<ConveyorModel::ConveyorType>(name.substr(belt.size()));
    auto* manager = GameResourceManager::instance();
    auto from = manager ? manager->BlockTemplate("conveyor_belt") : nullptr;
    auto view = from ? from->Root().Find<BlockView>() : nullptr;
    // The value of the shape is its index in the atlas, so the two orders have to agree. An
    // unknown shape is shown as UP.
    auto place = std::size_t(shape.value_or(ConveyorModel::ConveyorType::UP));
    return view && place < view->SpritesFromAtlas.size() ? view->SpritesFromAtlas[place] : nullptr;
}

// A piece, and what it is shown with.
struct Look {
    std::string piece, sign, number;
};
Look LookOf(std::string_view name) {
    // "random_12" is the piece "any" with the number 12.
    if (name.starts_with("random_")) return {"any", "", std::string(name.substr(7))};
    for (auto& [modifier, sign] : LevelEditorUtil::Carried)
        if (name.ends_with(sign))
            return {std::string(name.substr(0, name.size() - sign.size())), std::string(sign.substr(1)), ""};
    return {std::string(name), "", ""};
}
}

void LevelEditorUtil::ShowPiece(const Ref<SceneObject>& on, std::string_view name) {
    // Remembered on the object, so that it can be asked later which piece it shows.
    if (auto shown = on ? on->Find<ShownPiece>() : nullptr) shown->Name = name;
    auto look = LookOf(name);
    // Without a picture the child is hidden, which also clears what an earlier piece left there.
    // Children that the object doesn't have are passed over.
    auto show = [&](const char* part, const PicturePtr& picture) {
        auto child = on ? on->Child(part) : nullptr;
        auto image = child ? child->Find<engine::Image>() : nullptr;
        if (!image) return;
        child->SetActive(picture != nullptr);
        image->SetPicture(picture);
        if (child->Name() == "Icon") Center(image, name);
    };
    Layers layers;
    // These kinds have pictures of their own and are found by the full name. The rest goes by the
    // piece without its sign.
    if (name == "invisible_brick")
        layers.ground = engine::Resources->Load<engine::Picture>("Pictures/Editor/Brick");
    else if (name.find("hippospawner") != name.npos)
        layers.ground = PictureOfAnimal(name);
    else if (name.starts_with(belt))
        layers.ground = PictureOfBelt(name);
    else
        layers = LayersOf(look.piece);
    // The number of a group comes before that of the hits.
    if (look.number.empty()) look.number = layers.number;
    show("Icon", layers.ground);
    show("Over", layers.top);
    show("Sign", look.sign.empty() ? nullptr : GetSpriteForBlockType(look.sign));
    auto number = on ? on->Child("Number") : nullptr;
    if (!number) return;
    number->SetActive(!look.number.empty());
    // The object may just have been hidden or still be so, hence the search among hidden ones.
    if (auto label = number->FindBelow<engine::Label>(Self::Include, Hidden::Include)) label->SetText(look.number);
}

BlockPtr LevelEditorUtil::PieceCalled(std::string_view name) {
    // The whole name comes first, so a block whose own name ends like a sign isn't cut short. Only
    // then is an ending taken off and set as a modifier. Null means that neither way gave a block.
    if (auto block = NewBlock(name)) return block;
    for (auto& [modifier, sign] : Carried) {
        auto block = name.ends_with(sign) ? NewBlock(name.substr(0, name.size() - sign.size())) : nullptr;
        if (!block) continue;
        block->Set(modifier);
        return block;
    }
    return nullptr;
}

void LevelEditorUtil::SetWorkingLevel(const std::string& name) {
    auto hud = engine::FindObject(LEVEL_INFO_HUD);
    auto text = hud ? GetTextInObject(hud, LEVEL_NUM_TEXT) : nullptr;
    if (!text) return;
    auto& level = *Editing->LevelDef;
    // The temporary file's name would tell nothing, so level 25 of world 1 reads "1_25(unsaved)".
    bool isTemporary = name == LevelEditorIOManager::TEMP_LEVEL_NAME;
    text->SetText(isTemporary ? std::to_string(level.World) + "_" + std::to_string(level.LevelNumber) + "(unsaved)"
                              : name);
}

// ---------------------------------------------------------------------- Folders

void LevelEditorUtil::DeleteDirectory(const std::string& path, bool recurse) {
    auto& files = *engine::Files;
    for (auto& name : files.List(path)) {
        // The listing marks folders with a slash at the end. Without recurse they stay, so the
        // folder isn't empty below, is kept, and an error is logged.
        bool isFolder = name.ends_with("/");
        if (isFolder && !recurse) continue;
        if (!files.Delete(path + "/" + name)) Log::Error("LevelEditorUtil", "{0} can't be deleted", path + "/" + name);
    }
    if (!files.Exists(path)) return;
    // What is left in it isn't to go along.
    bool isGone = files.List(path).empty() && files.Delete(path);
    if (!isGone) Log::Error("LevelEditorUtil", "{0} can't be deleted", path);
}

void LevelEditorUtil::RecreateFolder(const std::string& path) {
    // Only what stands before the last slash counts: "a/b/c" and "a/b/" both empty and remake
    // "a/b". A path without a slash is taken whole. Everything in that folder is deleted, so
    // callers have to pass the path with care.
    auto folder = path.substr(0, path.rfind('/'));
    if (engine::Files->IsFolder(folder)) DeleteDirectory(folder, true);
    // Writing a file makes its folder.
    auto file = folder + "/.new";
    if (!engine::Files->Write(file, "") || !engine::Files->Delete(file))
        Log::Error("LevelEditorUtil", "{0} can't be made", folder);
}

// ---------------------------------------------------------------------- Popups

void ErrorPopup::Describe(Fields& fields) {
    ENGINE_FIELDS(Text);
    fields("Close", &ErrorPopup::Close);
}
void ErrorPopup::Show(const std::string& text) {
    if (Text) Text->SetText(text);
    Object().SetActive(true);
    // Forms and panels come to the front when they are opened.
    Object().SetSiblingIndex(INT32_MAX);
}

void QuestionPopup::Describe(Fields& fields) {
    ENGINE_FIELDS(Text);
    fields("Yes", &QuestionPopup::Yes);
    fields("No", &QuestionPopup::No);
}
void QuestionPopup::Ask(const std::string& question, std::function<void()> yes) {
    if (Text) Text->SetText(question);
    // There is one answer at a time: a new question replaces what the last one would have done.
    _yes = std::move(yes);
    Object().SetActive(true);
    Object().SetSiblingIndex(INT32_MAX);
}
void QuestionPopup::Yes() {
    Object().SetActive(false);
    // Hidden and emptied before the call, so that the action may ask another question, whose popup
    // and answer then stay in place.
    if (auto yes = std::exchange(_yes, {})) yes();
}
