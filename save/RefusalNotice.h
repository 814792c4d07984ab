#pragma once

namespace Code {

class IPopupBuilderService;

// Tells the player that the server refuses their saves and what becomes of them: once in a run, as it may do so again
// and again.
class RefusalNotice
{
public:
    void Construct(IPopupBuilderService* popups) { _popups = popups; }
    void Tell();

private:
    IPopupBuilderService* _popups = nullptr;
    bool _isTold = false;
};

} // namespace Code
