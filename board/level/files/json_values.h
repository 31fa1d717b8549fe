#pragma once
#include "board/level/files/level_json.h"
#include "board/level/files/weights.h"

// Lists, tables of blocks and weights of colours in level files. What is of another kind throws a JsonError.
namespace level {

const std::vector<engine::Json>& List(const engine::Json& json);

// Answers the value itself, when it is an object.
const engine::Json& Object(const engine::Json& json);

// Reads a place or a size in cells. What is far off stays far, but can be added up.
bool ReadCoordinate(const engine::Json& object, std::string_view key, int& into);

void Append(const engine::Json& json, BlockTable& table);
void Append(const engine::Json& json, BlockQueue& queue);

// For what comes out of a spawner: other blocks are left out, with a warning.
void AppendPieces(const engine::Json& json, BlockTable& table);
void AppendPieces(const engine::Json& json, BlockQueue& queue);

// Unknown colours are left out, with a warning.
std::shared_ptr<ColorRatio> ReadColorRatio(const engine::Json& json);

// Those of a start: none when no colour has a weight.
std::shared_ptr<ColorRatio> ReadStartingColors(const engine::Json& json);
void Write(JsonWriter& writer, const ColorRatio& ratio);
}
