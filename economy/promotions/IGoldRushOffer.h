#pragma once

namespace Code {

class UIWidget;

// What the menu says of a gold rush while it lasts.
class IGoldRushOffer
{
public:
    virtual ~IGoldRushOffer() = default;
    virtual UIWidget& Create() = 0;
};

} // namespace Code
