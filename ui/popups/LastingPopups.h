#pragma once

namespace Code {

class IPopupBuilderService;

// For a scene that has something to say when it is over: the application's popups, which don't close with it.
struct LastingPopups
{
    IPopupBuilderService* Builder = nullptr;
};

} // namespace Code
