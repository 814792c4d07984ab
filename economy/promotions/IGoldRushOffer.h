#pragma once

#include "platform/Observable.h"

namespace Code {

class UIWidget;

// What the menu says of a gold rush while it lasts.
class IGoldRushOffer
{
public:
    virtual ~IGoldRushOffer() = default;
    // How long it still lasts for this player, in seconds.
    virtual const Observable<double>& RemainSeconds() const = 0;
    virtual UIWidget& Create() = 0;
};

} // namespace Code
