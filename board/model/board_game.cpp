/*
 * Keeps the current object of each port, which Get reads and Set replaces.
 */
#include "board/model/board_game.h"
#include "engine/base/global.h"

namespace {
template <class T> constinit engine::Global<std::shared_ptr<T>> current;
}

template <class T> std::shared_ptr<T>& BoardPort<T>::Current() {
    auto& port = *current<T>;
    // Get dereferences the result unchecked.
    if (!port) port = std::make_shared<T>();
    return port;
}
// A new port needs its own line here to link.
template class BoardPort<IBoardGame>;
template class BoardPort<IBoardReports>;
template class BoardPort<IBoardFeedback>;
