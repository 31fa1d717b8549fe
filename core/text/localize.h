#pragma once
#include "core/engine.h"
#include "core/events/event.h"

// Shows a text in the player's language on the label beside it. A template names the term:
//     "Label": {}, "Localize": {"Term": "settings"}
class Localize : public Component {
public:
    // "-" leaves the label to code.
    std::string Term = "-";

    // The label has got its text: when this was switched on, and after each change of the language or the term.
    OzmEvent<> Localized;

    void SetTerm(std::string term);
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Write();
};
