#pragma once

#include "platform/Task.h"

namespace Code {

// The build's version compared with the least that may play.
enum class VersionRelation
{
    None,
    Equal,
    Lower,
    Higher
};

// Compares this build with the oldest one that may still play.
class IGameUpdateService
{
public:
    virtual ~IGameUpdateService() = default;
    virtual bool IsNeedUpdate() const = 0;
    // As the last check found it; None when it found nothing. A game that is too old stays so until it is updated.
    virtual Code::VersionRelation VersionRelation() const = 0;
    // The first check.
    virtual Task<> Initialize() = 0;
    // Waits for the first check. When the game is too old, shows the popup that leads to the store, else goes on
    // checking; a later finding also fires NeedUpdateSignal.
    virtual Task<> AfterInitialize() = 0;
    // Leads to the store. Whatever stops because the game is too old shows it; a second one never opens.
    virtual Task<> CreatePopup() = 0;
};

} // namespace Code
