/*
 * Writes the text of a term onto the label, and again whenever the language changes while the
 * component is enabled.
 */
#include "core/text/localize.h"
#include "core/text/localizer.h"
#include "core/text/script_localization.h"
#include "engine/render/text/label.h"

static const Register<Localize> localize("Localize");

void Localize::Describe(Fields& fields) {
    ENGINE_FIELDS(Term);
    fields("SetTerm", &Localize::SetTerm);
}

void Localize::SetTerm(std::string term) {
    Term = std::move(term);
    // While this is switched off only the term is kept; OnEnabled writes it later.
    if (ActiveAndEnabled()) Write();
}

void Localize::OnEnabled() {
    ScriptLocalization::LanguageChanged().Register(this, &Localize::Write);
    Write();
}
void Localize::OnDisabled() { ScriptLocalization::LanguageChanged().UnRegister(this, &Localize::Write); }

void Localize::Write() {
    auto label = Object().Find<engine::Label>();
    if (!label || Term == "-") return;
    label->SetText(Localizer::Key(Term));
    // Comes after the new text is set, so listeners find it on the label.
    Localized.Invoke();
}
