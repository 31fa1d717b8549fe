#include "board/view/block_view.h"
#include "board/model/game_resource_manager.h"
#include "engine/render/picture.h"

static const Register<BlockView> registered("BlockView");

void BlockView::Describe(Fields& fields) { fields("SpritesFromAtlas", SpritesFromAtlas); }

const BlockPtr& BlockView::Model() {
    auto& name = Object().Name();
    if (!_model) _model = NewBlock(std::string_view(name).substr(0, name.find("(Clone)")));
    return _model;
}
