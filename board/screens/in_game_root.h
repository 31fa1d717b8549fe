#pragma once
#include "core/engine.h"

class ILevelSelection;
class InGameModel;
class InGameView;
class LevelDefinition;

// The root of a level's scene. When BoardStartupManager asks for it, it reads the level, makes the session and hands it
// to what shows it.
class InGameRoot : public Component {
public:
    static Ref<InGameRoot> instance();

    // The level to load next.
    static const std::shared_ptr<ILevelSelection>& CurrentLevelSelection();
    static void SetCurrentLevelSelection(std::shared_ptr<ILevelSelection> level);

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override;

    // None for a level without a board, and for a text that can't be read. Changes of the server that spoil it don't
    // count.
    static std::shared_ptr<LevelDefinition> Read(const ILevelSelection& level);

    void InitFromLevelName(const ILevelSelection& level);
    const std::shared_ptr<InGameModel>& GetInGameModel() const { return _igm; }

    // What shows the level. None before it is loaded.
    Ref<InGameView> GetInGameView() const;

    // The file of a level that a scene shows by itself. In the game it is empty.
    std::string Level;

    // The frame around an area, and what covers the rest of a large board.
    Ref<SceneObject> ExternalBorderT;
    Ref<class BoardMaskView> BoardMask;

    std::shared_ptr<Template> InGameViewRef, GameResourcesRef, ParticleManagerRef;

    // Lights by the type of the level.
    std::shared_ptr<Template> GenericBoardLightRig, PathBoardLightRig, WaffleBoardLightRig, GoldBoardLightRig,
        HippoBoardLightRig, PopBoardLightRig, MonkeyBoardLightRig;

private:
    void LoadAndSetupLevel(const ILevelSelection& level);
    void SetupLightRig();
    std::shared_ptr<InGameModel> _igm;
    Ref<SceneObject> _inGameViewObj;
};
