/*
 * Switches the save objects over to another player whenever the user ID changes.
 */
#include "save/SaveOwner.h"

#include "save/IPlayerMemory.h"
#include "save/SaveLanes.h"
#include "save/SaveLoad.h"
#include "save/ServerMemory.h"
#include "server/IAccountService.h"

namespace Code {

void SaveOwner::Construct(IAccountService& account, SaveLanes& lanes, LocalSaveLoad& device, ServerMemory& serverMemory,
    std::vector<IPlayerMemory*> memories)
{
    _account = &account;
    _lanes = &lanes;
    _device = &device;
    _serverMemory = &serverMemory;
    _memories = std::move(memories);
}

void SaveOwner::Initialize()
{
    _userIds = _account->userIdProperty().Watch([this](const QString& userId) { BeginPlayer(userId); });
}

void SaveOwner::BeginPlayer(const QString& userId)
{
    // Stops the old player's waits before the data is exchanged under them.
    _lanes->PlayerLeaves();
    _device->Open(userId);
    _serverMemory->Open(userId);
    // Only after the device is open: SaveLanes, for one, reads its last save time from there in
    // BeginPlayer.
    for (auto* memory : _memories)
        memory->BeginPlayer();
}

} // namespace Code
