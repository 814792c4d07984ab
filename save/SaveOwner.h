#pragma once

#include "platform/Container.h"
#include "platform/Event.h"

#include <QString>

namespace Code {

class IAccountService;
class IPlayerMemory;
class LocalSaveLoad;
class SaveLanes;
class ServerMemory;

// When somebody else logs in, has everybody forget what they know of the last player: nobody plays on with another's
// saves.
class SaveOwner : public IInitializable
{
public:
    void Construct(IAccountService& account, SaveLanes& lanes, LocalSaveLoad& device, ServerMemory& serverMemory,
        std::vector<IPlayerMemory*> memories);
    void Initialize() override;

private:
    void BeginPlayer(const QString& userId);

    IAccountService* _account = nullptr;
    SaveLanes* _lanes = nullptr;
    LocalSaveLoad* _device = nullptr;
    ServerMemory* _serverMemory = nullptr;
    std::vector<IPlayerMemory*> _memories;
    Subscription _userIds;
};

} // namespace Code
