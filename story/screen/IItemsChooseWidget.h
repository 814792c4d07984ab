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

    // A thing was taken: it is paid for, applied, saved and in the log. Tells which slide follows.
    Event<int> OnChooseEvent;

    // How far down the phrase reaches from the top of the screen: notices come below it.
    Observable<double> PhraseEnd;

    // Ends when its pictures are there. False when it has nothing to offer: then the slide shows only its phrase, and a
    // tap leads on.
    virtual Task<bool> Prepare() = 0;
    virtual void Show() = 0;
    // One is being paid for, or is taken: only the widget leads on from there.
    virtual bool IsChoosing() const = 0;
};

} // namespace Code
