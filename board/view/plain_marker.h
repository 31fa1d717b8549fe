#pragma once
#include "board/view/sprite_object.h"
#include <functional>

class BlanketModel;
class GoldModel;
class PitfallModel;

// One flat picture for what lies on the ground or over pieces and is no block: eggs, flowers, pits, blankets, paths, and
// the signs of the level editor. It goes when its model is taken away.
class PlainMarker : public SpriteObject {
public:
    // By the name of its template; none for an unknown one.
    static Ref<PlainMarker> Spawn(std::string_view name, const Ref<SceneObject>& parent);

    void Describe(Fields& fields) override;
    void OnDespawned() override;

    // An egg or a flower.
    void ShowGold(std::shared_ptr<GoldModel> gold);
    void ShowPitfall(std::shared_ptr<PitfallModel> pitfall);

    // As large as its cells.
    void ShowBlanket(std::shared_ptr<BlanketModel> blanket);

    // One of its pictures, turned by so many degrees.
    void Show(std::size_t picture, float angle = 0);

    std::vector<std::shared_ptr<engine::Picture>> Pictures;

private:
    void GoAfter(float delay);
    template <class Model, class Event, class Answer>
    void Follow(std::shared_ptr<Model> model, Event Model::*event, Answer answer);

    // Takes its handler off the model.
    std::function<void()> _leaveModel;
};

// How far a picture of a bend is turned that joins its right side and its lower one, so that it joins two others. Sides
// are counted from the right against the clock.
float BendAngle(int side, int otherSide);
