#pragma once
#include "core/engine.h"
#include "core/events/event.h"
#include "gs/data/value.h"

namespace engine {
class DropDown;
class Label;
class TextField;
class Toggle;
}

// Labelled fields that are bound to a value of a record. They show it, and each edit goes straight into the record.
//     field->Init("Target Value", "target", record, BackingDataType::Int);

// How the text of a field is stored.
ENGINE_ENUM(BackingDataType, Int, String, Bool)

namespace ObjectMapElementUtils {
// What stands in the record, or else 0, an empty text or false. Null without a record.
gs::data::Value ReadFromContext(const std::string& key, const gs::data::Dictionary& context, BackingDataType type);

// Stores the text as a value of the type. One that is no such value changes nothing.
void UpdateContext(const std::string& key, const gs::data::Dictionary& context, const std::string& text,
                   BackingDataType type);
}

class ObjectMapRowElementBase : public Component {
public:
    void Describe(Fields& fields) override;

    // The key may lead deeper into the record: "unlock.eval".
    virtual void Init(const std::string& label, const std::string& key, const gs::data::Dictionary& context,
                      BackingDataType type);

    // Told with the text of the field when it shows a value, and after each edit.
    OzmEvent<std::string> ChangedEvent;

protected:
    // The stored value as text. None without a record.
    std::optional<std::string> Stored() const;

    void Store(const std::string& text);
    Ref<engine::Label> _label;

private:
    std::string _key;
    gs::data::Dictionary _context;
    BackingDataType _type = BackingDataType::String;
};

class ObjectMapInputField : public ObjectMapRowElementBase {
public:
    void Describe(Fields& fields) override;
    void Init(const std::string& label, const std::string& key, const gs::data::Dictionary& context,
              BackingDataType type) override;

    // Another field has written the value.
    void ShowStored();

    // Lets the maker choose among the keys of the player's state.
    void OnSmartSelectionPressed();

private:
    Ref<engine::TextField> _input;
};

class ObjectMapDropdown : public ObjectMapRowElementBase {
public:
    void Describe(Fields& fields) override;
    using ObjectMapRowElementBase::Init;
    void Init(const std::string& label, const std::string& key, const gs::data::Dictionary& context,
              BackingDataType type, const std::vector<std::string>& options);

    // Another field has written the value.
    void ShowStored();

private:
    void OnChanged(int index);
    Ref<engine::DropDown> _dropdown;
};

class ObjectMapToggle : public ObjectMapRowElementBase {
public:
    void Describe(Fields& fields) override;
    void Init(const std::string& label, const std::string& key, const gs::data::Dictionary& context,
              BackingDataType type) override;

private:
    void OnChanged(bool on);
    Ref<engine::Toggle> _toggle;
};
