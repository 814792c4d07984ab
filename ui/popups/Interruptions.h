#pragma once

#include "ui/popups/IPopupBuilderService.h"

namespace Code {

// Popups for which nobody has asked: a word about the network, a congratulation. They wait until it is over where they
// would disturb: a scene without words plays on beneath them, a question that stands there already is covered.
class Interruptions
{
public:
    // Until the hold goes.
    std::shared_ptr<const void> KeepAway();
    // As the builder's own.
    Task<PopupBuilder::Popup> Create(PopupBuilder popup, std::stop_token stop, bool once) const;
    Task<> CreateAndShow(PopupBuilder popup) const;

private:
    std::weak_ptr<const void> _hold;
    Task<> _isOver = Finished();
};

} // namespace Code
