#pragma once

#include "platform/Observable.h"
#include "story/model/SlideModel.h"
#include "story/screen/StoryWidgetFactory.h"

namespace Code {

// A slide's phrase, and things of which the player takes one. It is made behind a blackout.
class IItemsChooseWidget
{
public:
    using Factory = StoryWidgetFactory<IItemsChooseWidget, Shared<SlideModel>>;
    virtual ~IItemsChooseWidget() = default;

    // Paid for, applied, saved and noted in the log; with the slide that follows.
    Event<int> OnChooseEvent;

    // Down to where its phrase covers the top of the screen, where notices come.
    Observable<double> PhraseEnd;

    // Its pictures are there. False: nothing on it can be shown, and the player goes back to the menu.
    virtual Task<bool> Prepare() = 0;
    virtual void Show() = 0;
    // One is being paid for, or is taken: only the widget leads on from there.
    virtual bool IsChoosing() const = 0;
};

} // namespace Code
