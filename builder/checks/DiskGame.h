#pragma once

#include "builder/checks/BundlesOnDisk.h"
#include "core/AppSettingsConfig.h"
#include "platform/Container.h"

namespace Code {

// A player's game whose content network are folders. `lists` are what isn't published yet.
class DiskGame
{
public:
    DiskGame(AppSettingsConfig settings, std::vector<SharedFolder> folders, std::map<QString, QByteArray> lists);
    ~DiskGame();
    DiskGame(const DiskGame&) = delete;

    template <class T>
    T& Get()
    {
        return _services->Get<T>();
    }
    BundlesOnDisk& Disk() { return Get<BundlesOnDisk>(); }
    // Waits for work that the game itself can't stop. When the waiter is stopped the work goes on, and the game's
    // services live until it is done.
    template <class T>
    Task<T> Await(const Task<T>& work, std::stop_token token)
    {
        _begun.push_back(Settled(work));
        return Within(work, token);
    }

private:
    std::shared_ptr<Container> _services = Container::Create();
    std::vector<Task<>> _begun;
};

} // namespace Code
