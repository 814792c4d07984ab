#pragma once

#include "platform/Event.h"
#include "platform/Task.h"

#include <QString>

namespace Code {

// Whether a story's paid choices and things cost this player nothing just now.
enum class GoldRush
{
    Off,
    On,
    Unknown // no clear answer: then nothing is bought, and the player is told
};

class IGoldRushService
{
public:
    virtual ~IGoldRushService() = default;

    Event<> OnStatusChanged;
    // A short notice for whoever is reading.
    Event<const QString&> CreateMessagePopupEvent;

    // Whether gift codes may be used in a build that isn't out yet; false until the server has said so.
    virtual bool IsPromoCodesEnabled() const { return false; }
    // Whether there is a gold rush, as last heard, even if it is for subscribers only.
    virtual bool IsGoldRushCanBeOpened() const = 0;
    // Asks the server again, without a word to the player.
    virtual Task<> CheckGoldenRushStatus(std::stop_token) { return Finished(); }
    // Asks the server, before something marked as free is taken. Off has been explained to the player.
    virtual Task<GoldRush> CheckGoldenRushStatusFromStory(std::stop_token stop) = 0;
    // Asks the server, without a word to the player. True: none is about to end, so what is free stays so for a moment.
    virtual Task<bool> IsNoneEnding(std::stop_token) { return Finished(false); }
    // Ends when the player has read that explanation.
    virtual Task<> WaitForExplanation() { return Finished(); }
    // Beside a slide that asks for donuts: tells those who would have it free with a subscription.
    virtual Task<> CheckGoldenRushStatusAndCreateMessagePopup() = 0;
};

} // namespace Code
