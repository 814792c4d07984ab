#pragma once

#include "platform/Task.h"

#include <QString>

namespace Code {

class IPopupBuilderService;

// What the wheel has to say for itself. Each ends when the player has closed it.
class FortuneWheelNotices
{
public:
    void Construct(IPopupBuilderService& popups) { _popups = &popups; }

    // The server didn't answer,
    Task<> TellOfFailure() const;
    // or doesn't give now what was asked for.
    Task<> TellOfRefusal() const;
    // It doesn't give the outfit that was chosen: the choice may have been made on another device.
    Task<> TellOfRefusedChoice() const;
    // The server can't be reached, so the spin wasn't sent.
    Task<> TellOfNoConnection() const;
    // The server has counted a spin whose prizes weren't shown.
    Task<> TellOfUnshownPrizes() const;
    Task<> TellOfTooFewDonuts() const;
    // It costs more than the button has said.
    Task<> TellOfNewPrice() const;

private:
    Task<> Tell(const char* title, const char* content, bool isError) const;

    IPopupBuilderService* _popups = nullptr;
};

} // namespace Code
