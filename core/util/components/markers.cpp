/*
 * Links marks into one list as they are constructed, and picks from it those that apply to a type.
 * Of pairs a mark with a described field or with its reader, and the resulting Line turns a given
 * object into text later.
 */
#include "core/util/components/markers.h"
#include "engine/base/record.h"

static const engine::Register<DoNotDestroyThisOnLoad> keeps("DoNotDestroyThisOnLoad");
static const engine::Register<UIDontBlock> letsThrough("UIDontBlock");

LevelEditorVisible::LevelEditorVisible(const std::type_info& owner, const char* property, const char* hudDisplayName)
    : _owner(owner), _property(property), _hudDisplayName(hudDisplayName), _next(_first) {
    // The newest mark becomes the head of the list. Nothing takes a mark out again, so each must
    // live as long as the list is read.
    _first = this;
}

LevelEditorVisible::LevelEditorVisible(const std::type_info& owner, const char* hudDisplayName, Reader read)
    : LevelEditorVisible(owner, "", hudDisplayName) {
    _read = read;
}

std::optional<std::string> LevelEditorVisible::Line::Text(const void* object) const {
    // Has to come first, because a line with a reader has no Property.
    if (Read) return Read(object);
    std::string value;
    engine::WriteValue(value, Property->In(object), *Property->kind);
    bool isNumber = Property->kind->group == engine::Kind::Int || Property->kind->group == engine::Kind::Float;
    return isNumber ? std::string(HudDisplayName) + ": " + value : value;
}

std::vector<LevelEditorVisible::Line> LevelEditorVisible::Of(const engine::Type& type) {
    std::vector<Line> lines;
    // The fields lead, so lines come in their order and not in that of the marks. The check of the
    // owner keeps a property of the same name in an unrelated class out.
    for (auto& field : type.AllFields())
        for (auto* mark = _first; mark; mark = mark->_next)
            if (mark->_property == field.name && type.Is(mark->_owner))
                lines.push_back({&field, mark->_hudDisplayName, nullptr});
    for (auto* mark = _first; mark; mark = mark->_next)
        if (mark->_read && type.Is(mark->_owner)) lines.push_back({nullptr, mark->_hudDisplayName, mark->_read});
    return lines;
}
