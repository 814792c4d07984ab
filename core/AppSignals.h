#pragma once

namespace Code {

// The player came to the game's window, or left it.
struct FocusSignal
{
    bool Focus;
};
// The game went to the background, or came back.
struct PauseSignal
{
    bool Pause;
};
struct QuiteSignal
{
};
struct OpenMainMenuSignal
{
};
struct OpenStoreScreenSignal
{
    bool IsInsideStory;
};
struct RedirectToWebStoreSignal
{
};
// The game is older than the least version that may play.
struct NeedUpdateSignal
{
};

} // namespace Code
