#pragma once

namespace Code {

class UIWidget;

class IFortuneService
{
public:
    virtual ~IFortuneService() = default;
    // Asks the server for the wheel first, and tells the player when it can't be had.
    virtual void ShowFortuneWidget() = 0;
    // The open wheel, or none.
    virtual UIWidget* FortuneWheelWidget() const = 0;
};

} // namespace Code
