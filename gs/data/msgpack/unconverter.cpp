/*
 * Builds a tree of values from a sequence of write calls. Open containers lie in _levels, each
 * with the map key that waits for its value, while _stack counts what they still expect, so both
 * must open and close together. The outermost value becomes the result.
 */
#include "gs/data/msgpack/unconverter.h"
#include "gs/data/errors.h"
#include "gs/data/text.h"

namespace gs::data::msgpack {

void Unconverter::ResetResult() {
    _result = nullptr;
    _hasResult = false;
}

void Unconverter::WriteByteArray(std::string_view bytes) {
    if (ValidLength(bytes) == bytes.size()) return Put(bytes);
    std::string text;
    AppendValid(text, bytes);
    Put(text);
}

void Unconverter::Put(Value value) {
    if (_levels.empty()) {
        _result = std::move(value);
        _hasResult = true;
        return;
    }
    Place(std::move(value));
    _stack.ReduceCount();
}

void Unconverter::Place(Value value) {
    if (_levels.empty()) return;
    _stack.CheckCount();
    auto& [container, key] = _levels.back();
    if (List list = container.AsList()) return list.Add(std::move(value));
    // Keys and values count separately. With one pair left the count is 2, which is even, so a key
    // comes next; at 1 its value does.
    bool isKey = _stack.TopCount() % 2 == 0;
    if (!isKey) return container.AsDictionary().Add(key.Text(), std::move(value));
    if (value.IsNull()) throw ArgumentNullError("key");
    key = value.As<std::string>();
}

void Unconverter::WriteArrayBegin(std::size_t count) {
    // Room is made as the elements come, because the count may be wrong.
    List list = List::New();
    // This comes before the new level opens, because Place adds to the innermost container, which
    // must still be the parent.
    Place(list);
    _stack.OpenArray(count);
    _levels.push_back({list});
}

void Unconverter::WriteMapBegin(std::size_t pairs) {
    Dictionary dictionary = Dictionary::New();
    Place(dictionary);
    _stack.OpenMap(pairs);
    _levels.push_back({dictionary});
}

void Unconverter::End(ContainerStack::Type type, bool check) {
    // Missing elements are filled in before Pop, while this level is still open: an array opened
    // for 3 that got 1 takes 2 nils.
    _stack.CheckEnd(type, check);
    while (_stack.TopCount() > 0) WriteNil();
    _stack.Pop();
    Value container = std::move(_levels.back().container);
    _levels.pop_back();
    if (!_levels.empty()) return;
    _result = std::move(container);
    _hasResult = true;
}
}
