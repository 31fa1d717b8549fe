#pragma once
#include "app/config/animals/generic_animal_data_object.h"
#include "core/records/config.h"
#include <vector>

struct PlayerIconData : GenericAnimalDataObject {
    bool IsHidden = false;
    void Describe(engine::Fields& fields);
};

// The pictures of which players choose one for themselves. New players have the one of id 0.
class PlayerIconConfig : public CorvaneConfig {
public:
    // None without content/PlayerIconConfig.record.
    static engine::Ref<PlayerIconConfig> instance();

    void Describe(engine::Fields& fields) override;

    std::vector<PlayerIconData> IconList;

    const PlayerIconData* GetIcon(int iconID) const;
    std::shared_ptr<engine::Picture> GetIconSprite(int iconID) const;
};
