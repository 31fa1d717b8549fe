#pragma once
#include <memory>
#include <string>
#include <vector>

class SpawnerModel;

// What the level editor offers by name: pieces to place, to spawn and to ask for, colours and spawners. Each inner list
// is a column of the block selector.
class EditorTemplateModel {
public:
    using Names = std::vector<std::string>;
    using Groups = std::vector<Names>;

    EditorTemplateModel();
    Groups BasicBlockTypes, GoalTypes, SpawnableTypes;

    // All else that can be placed. The first list has no room for it.
    Groups OtherBlockTypes;
    Names BlockColorGoals, BlockTypeGoals, ColorVarianceTypes, DefaultSpawners;
    std::vector<std::pair<std::string, std::shared_ptr<SpawnerModel>>> SpawnerDict;

private:
    void DefineBasicBlockTypes();
    void DefineBlockColorGoals();
    void DefineBlockTypeGoals();
    void DefineColorVarianceTypes();
    void DefineDefaultSpawners();
};
