#pragma once
#include "gs/crm/v3/customer_relationship_action.h"
#include "gs/crm/v3/customer_relationship_canvas.h"
#include "gs/crm/v3/displayable_action_helper.h"

namespace gs::crm::v3::actions::displayables {

// Shows a popup. It starts when the popup has arrived, and is finished when it leaves.
class DisplayableAction : public CustomerRelationshipAction {
public:
    static constexpr const char* TYPE = "displayable";

    // An action that can't be executed is an APIError.
    void Execute() override;
    bool CanExecute() const override;

    engine::Handlers<> OnIntroAnimStarted, OnIntroAnimFinished, OnOutroAnimStarted, OnOutroAnimFinished;
    engine::Handlers<const std::string&, const std::vector<ui::RelatedAction>&> OnButtonPressed;

protected:
    void InnerInit(const ActionParams& params) override;
    virtual std::unique_ptr<helpers::DisplayableActionHelper> MakeHelper(const ActionParams& params) const;

    // Does one of the things that belong to a button. One that nobody knows is an APIError.
    virtual void HandleAction(const std::string& action, const std::string& target);

private:
    void OnAnimationStarted(bool isIntro);
    void OnAnimationFinished(bool isIntro);
    void OnButtonPressedHandler(const std::string& id, const std::vector<ui::RelatedAction>& actions);

    engine::Ref<ui::CustomerRelationshipCanvas> _popup;
    std::unique_ptr<helpers::DisplayableActionHelper> _helper;

    // Its document on the canvas, which another action may replace.
    int _document = 0;
};

// Its popup can also sell something.
class SaleAction : public DisplayableAction {
public:
    static constexpr const char* TYPE = "sale";
    bool CanExecute() const override;

private:
    void InnerInit(const ActionParams& params) override;
    std::unique_ptr<helpers::DisplayableActionHelper> MakeHelper(const ActionParams& params) const override;
    void HandleAction(const std::string& action, const std::string& target) override;
    void OnStorekitResponse();
    mtx::StorekitHandler* _storekit = nullptr;

    // The store hasn't answered yet.
    bool _isBuying = false;
};
}
