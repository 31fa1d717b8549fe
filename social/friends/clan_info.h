#pragma once
#include "core/engine.h"

struct ClanModel;
struct ClanPlayerModel;

// The popup that tells of a clan or of one of its members. Rows of any list lead to it; the clans' screens have it.
class ClanInfo : public Component {
public:
    // None while the player is where there are no clans.
    static Ref<ClanInfo> instance();
    void OnCreated() override;
    void OnDestroyed() override;

    virtual void ShowPlayerInfo(const std::string& playerId) = 0;
    virtual void ShowPlayerInfo(std::shared_ptr<ClanPlayerModel> player) = 0;
    virtual void ShowClanInfo(std::shared_ptr<ClanModel> clan) = 0;

    // The same once the names of its members are there. Until then the row that was pressed is off.
    static void Open(const std::shared_ptr<ClanModel>& clan, SceneObject& row);

    // The list of clans comes back, unless it was about a player.
    virtual void CloseInfo(bool playerPanel) = 0;

    // Says that something didn't work.
    static void ShowError();
};
