#pragma once
#include "app/player/player_data.h"
#include "core/engine.h"

class AnimalIconCamera;
struct AnimalData;
namespace engine {
class RawImage;
class RenderTexture;
class Texture;
}

// A portrait of an animal in its present outfit, for lists and menus.
//     icon->Init("Zebra", false, false);
// The animal is photographed off the screen, which takes some frames. Icons of one look share the picture
// (AnimalIconManager).
class AnimalIcon : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;

    // The animal of some player, or of the one who plays here.
    void Init(PlayerData data, bool isSilhouette, bool isGreyedOut);
    void Init(std::string animal, bool isSilhouette, bool isGreyedOut);

    // How much colour is left is a setting of the animal.
    void TurnGrey(const AnimalData& animal) { TurnGrey(AnimalImage, animal); }
    static void TurnGrey(const Ref<engine::RawImage>& picture, const AnimalData& animal);
    void TurnOffGrey();

    // Its foot stays where it is.
    void SetScale(float scale);

    // Gives everything back, and shows what was there at first.
    void Unload();

    Ref<engine::RawImage> AnimalImage;

    // How far a solid figure is turned away from the camera, in degrees. Drawn ones face it anyway.
    int AnimalRotation = 160;

    // Takes a new portrait each time.
    bool IncludeOutfits = false;

    // Poses, instead of standing at rest.
    bool IncludeStatus = false;

    bool UseDialogLayer = false;

    // What all icons of one look have in common.
    const std::string& DisplayCode() const { return _displayCode; }
    static std::string CodeOf(const std::string& animal, bool isSilhouette);

    bool IsAnimalLoading() const { return _state == State::Loading; }
    bool IsAnimalLoaded() const { return _state == State::Loaded; }

    // For the manager: take the portrait, and show this one.
    void TriggerLoad();
    void ApplyAnimalRenderTexture(std::shared_ptr<engine::RenderTexture> portrait);

private:
    enum class State { Idle, Loading, Loaded };
    const AnimalData* Data() const;
    void HandleOutfitChange(int animal, int);
    void Show(std::shared_ptr<engine::Texture> texture);
    bool BorrowCamera();
    void ReturnCamera();
    void Photograph(Ref<SceneObject> animal);
    void Capture(Ref<SceneObject> animal);
    void OnAnimalCapture();

    PlayerData _data;
    std::string _displayCode;
    bool _isSilhouette = false;
    State _state = State::Idle;

    // What it shows without a portrait.
    std::shared_ptr<engine::Texture> _preLoadImage;

    // While it takes the portrait.
    std::shared_ptr<engine::RenderTexture> _renderAnimalTexture;
    Ref<AnimalIconCamera> _animalIconCamera;
    std::uint32_t _loadingUID = 0;
};
