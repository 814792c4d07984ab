#pragma once

#include "story/screen/IStoryMenuBar.h"

namespace Code {

class ChoicesHintsService;
class ISubscriptionsService;

// The menu bar's button for the hints on choices: lit while they are shown.
class ChoicesHintsController : public IStoryMenuBarUser
{
public:
    void Construct(ChoicesHintsService& choicesHintsService, ISubscriptionsService* subscriptionsService);
    void Begin(IStoryMenuBar& bar) override;

private:
    void OnClick();

    ChoicesHintsService* _choicesHintsService = nullptr;
    ISubscriptionsService* _subscriptionsService = nullptr;
    Subscriptions _subscriptions;
};

} // namespace Code
