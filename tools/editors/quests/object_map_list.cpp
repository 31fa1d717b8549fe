/*
 * Keeps a list of elements made from a template, each with an id and a record, and keeps their
 * scene objects in step with it. Add wires an element's DeletedEvent to Remove, so an element can
 * ask for its own removal. Changes to the list's content end in UpdatedEvent, which comes after
 * any sorting.
 */
#include "tools/editors/quests/object_map_list.h"
#include "engine/base/text.h"
#include "gs/data/text.h"

static const Register<ObjectMapList> registered("ObjectMapList");

void ObjectMapElementBase::Describe(Fields& fields) { fields("OnDeleted", &ObjectMapElementBase::RaiseDeleted); }

// An element sorts after a missing one.
int ObjectMapElementBase::CompareTo(const Ref<ObjectMapElementBase>& other) const {
    return other ? gs::data::CompareKeys(Id, other->Id) : 1;
}

void ObjectMapElementBase::Init(const std::string& id, const gs::data::Dictionary& context) {
    Id = id;
    Context = context;
    // Runs last, so that derived classes find the id and record already set.
    initInternal();
}

void ObjectMapList::Describe(Fields& fields) {
    ENGINE_FIELDS(ElementTemplate, IsSorted);
    fields("FilterBy", &ObjectMapList::FilterBy);
}

ObjectMapList::Element ObjectMapList::Add(const std::string& id, const gs::data::Dictionary& context) {
    auto object = engine::Instantiate(ElementTemplate, &Object());
    auto element = object ? object->Find<ObjectMapElementBase>() : nullptr;
    if (!element) return {};
    element->Init(id, context);
    element->DeletedEvent.Register(this, [this](const Element& deleted) { Remove(deleted); });
    _elements.push_back(element);
    if (IsSorted) Sort();
    UpdatedEvent.Invoke();
    return element;
}

void ObjectMapList::Sort() {
    // Elements that are gone sort to the front, and equal ids keep their order. Only living ones
    // get a place, so sibling indexes run from 0 without gaps.
    std::ranges::stable_sort(_elements, [](auto& a, auto& b) { return a ? a->CompareTo(b) < 0 : bool(b); });
    int place = 0;
    for (auto& element : _elements)
        if (element) element->Object().SetSiblingIndex(place++);
}

// An element that isn't in the list is destroyed too, but then the result is false and no update
// is told.
bool ObjectMapList::Remove(const Element& element) {
    if (!element) return false;
    bool wasIn = std::erase(_elements, element);
    engine::Destroy(&element->Object());
    if (wasIn) UpdatedEvent.Invoke();
    return wasIn;
}

void ObjectMapList::Clear() {
    if (_elements.empty()) return;
    // The list is emptied before anything is destroyed, and listeners are told once for all.
    for (auto& element : std::exchange(_elements, {}))
        if (element) engine::Destroy(&element->Object());
    UpdatedEvent.Invoke();
}

// Only hides objects; the elements stay in the list. An empty keyword shows them all.
void ObjectMapList::FilterBy(std::string_view keyword) {
    auto word = engine::ToLower(keyword);
    for (auto& element : _elements)
        if (element) element->Object().SetActive(engine::ToLower(element->Id).find(word) != std::string::npos);
}

std::string ObjectMapList::CreateUniqueId(std::string_view base) const {
    // If Count() is 2 and the ids are "item1" and "item3", the search starts at 3, finds it taken
    // and returns "item4".
    for (int number = Count() + 1;; number++) {
        auto id = std::string(base) + std::to_string(number);
        auto isTaken = [&](auto& element) { return element && element->Id == id; };
        if (std::ranges::none_of(_elements, isTaken)) return id;
    }
}
