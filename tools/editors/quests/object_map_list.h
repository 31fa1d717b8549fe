#pragma once
#include "core/engine.h"
#include "core/events/event.h"
#include "gs/data/value.h"

// One record of a data tree on the screen: a row of a list, a box of the graph. It works on the record itself, so
// nothing has to be copied back.
class ObjectMapElementBase : public Component {
public:
    void Describe(Fields& fields) override;

    // The key of the record among its siblings.
    std::string Id;
    gs::data::Dictionary Context;

    // Asks its list to remove it.
    OzmEvent<Ref<ObjectMapElementBase>> DeletedEvent;
    void RaiseDeleted() { DeletedEvent.Invoke(this); }

    // Below zero when it comes before the other one. Those that are gone come first.
    virtual int CompareTo(const Ref<ObjectMapElementBase>& other) const;

    void Init(const std::string& id, const gs::data::Dictionary& context);

    // Id and Context are there, to be shown.
    virtual void initInternal() {}
};

// A column of such elements, all made from one template. Each becomes a child of the list's own object.
//     for (auto [id, record] : quests) list->Add(std::string(id), record.AsDictionary());
class ObjectMapList : public Component {
public:
    using Element = Ref<ObjectMapElementBase>;
    void Describe(Fields& fields) override;

    // None when there is no template, or nothing can be made.
    Element Add(const std::string& id, const gs::data::Dictionary& context);

    // Also destroys it. False when it wasn't in the list.
    bool Remove(const Element& element);
    void Clear();

    // Shows those whose ids contain the word, in whatever case. An empty word shows all.
    void FilterBy(std::string_view keyword);

    // An id that no element has: the base, and a number behind it.
    std::string CreateUniqueId(std::string_view base) const;

    int Count() const { return int(_elements.size()); }
    auto begin() const { return _elements.begin(); }
    auto end() const { return _elements.end(); }

    // Elements have come or gone.
    OzmEvent<> UpdatedEvent;

    std::shared_ptr<Template> ElementTemplate;
    bool IsSorted = false;

private:
    void Sort();
    std::vector<Element> _elements;
};
