#include "core/util/components/markers.h"

static const engine::Register<DoNotDestroyThisOnLoad> keeps("DoNotDestroyThisOnLoad");
static const engine::Register<UIDontBlock> letsThrough("UIDontBlock");

LevelEditorVisible::LevelEditorVisible(const std::type_info& owner, const char* property, const char* hudDisplayName)
    : _owner(owner), _property(property), _hudDisplayName(hudDisplayName), _next(_first) {
    _first = this;
}

std::vector<LevelEditorVisible::Line> LevelEditorVisible::Of(const engine::Type& type) {
    std::vector<Line> lines;
    for (auto& field : type.AllFields())
        for (auto* mark = _first; mark; mark = mark->_next)
            if (mark->_property == field.name && type.Is(mark->_owner)) lines.push_back({field, mark->_hudDisplayName});
    return lines;
}
