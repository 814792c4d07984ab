#pragma once

namespace Code {

// What was bought with currency inside the stories.
class IInGamePurchasesService
{
public:
    virtual ~IInGamePurchasesService() = default;
    virtual bool IsChoicePurchased(int storyId, int choiceId) const = 0;
};

} // namespace Code
