/*
 * Checks that each request for a popup factory makes its own engine object, which goes once the
 * game object factory is disposed of, and that rating votes yield exact JSON or refuse bad input.
 */
#include "gs/core/rating_vote.h"
#include "gs/core/util/game_object_factory.h"
#include "gs/crm/popup/kivo_dlc_popup_factory.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "tests/engine/scene/probe.h"

using namespace gs;

namespace {

class Popups : public popup::KivoDLCPopupFactory {};
// This name must equal the one passed to Get and to the object searches below.
const engine::Register<Popups> popups("test.Popups");

class Factory : public util::KivoGameObjectFactory {
public:
    engine::Ref<popup::PopupFactory> GetPopupFactory() override { return Get<popup::PopupFactory>("test.Popups"); }
};

class GameObjectFactory : public SceneTest {};

TEST_F(GameObjectFactory, MakesAnObjectForEachComponentAndTakesItAlongInTheEnd) {
    Factory factory;
    auto first = factory.GetPopupFactory();
    auto second = factory.GetPopupFactory();
    EXPECT_TRUE(first);
    EXPECT_FALSE(first == second);
    ASSERT_EQ(engine::FindObjects("test.Popups").size(), 2u);
    EXPECT_TRUE(engine::FindObject("test.Popups")->Persistent());
    factory.Dispose();
    // The reference is tested only after a frame has run, not straight after Dispose.
    engine::RunFrame(0);
    EXPECT_FALSE(first);
}

TEST(RatingVote, TellsTheServerWhatItTakes) {
    using data::JSON;
    EXPECT_EQ(JSON::Stringify(LikeRatingVote("s1").GetParams()), R"({"sid":"s1","type":"LIKE"})");
    // A score of zero passes and is written as 0.0, while -0.5 already throws in the constructor.
    EXPECT_EQ(JSON::Stringify(RangeRatingVote("s1", 0).GetParams()), R"({"sid":"s1","type":"RANGE","score":0.0})");
    EXPECT_THROW(LikeRatingVote(""), APIError);
    EXPECT_THROW(RangeRatingVote("s1", -0.5), APIError);
}
}
