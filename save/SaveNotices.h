#pragma once

namespace Code {

class IPopupBuilderService;
class Interruptions;

// Tells the player what becomes of saves that can't be kept as usual: once in a run, as it may happen again and again.
class SaveNotices
{
public:
    void Construct(IPopupBuilderService* popups, Interruptions* interruptions)
    {
        _popups = popups;
        _interruptions = interruptions;
    }
    // The server won't have them.
    void TellRefused() { Tell(_isRefusalTold, "SaveRefused"); }
    // The device has no room for them.
    void TellFull() { Tell(_isFullTold, "DeviceFull"); }

private:
    void Tell(bool& isTold, const char* what);

    IPopupBuilderService* _popups = nullptr;
    Interruptions* _interruptions = nullptr;
    bool _isRefusalTold = false, _isFullTold = false;
};

} // namespace Code
