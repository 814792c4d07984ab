#pragma once

namespace Code {

class UIWidget;

// What is shown to whoever has no subscription yet.
class ISubscriptionsOffer
{
public:
    virtual ~ISubscriptionsOffer() = default;
    virtual UIWidget& Create() = 0;
};

} // namespace Code
