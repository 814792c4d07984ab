#pragma once

#include "builder/checks/BundlesOnDisk.h"
#include "core/AppSettingsConfig.h"
#include "platform/Container.h"

namespace Code {

// A player's game whose content network is a folder. `lists` are what isn't published yet.
class DiskGame
{
public:
    DiskGame(AppSettingsConfig settings, const QString& folder, std::map<QString, QByteArray> lists);
    ~DiskGame();
    DiskGame(const DiskGame&) = delete;

    template <class T>
    T& Get()
    {
        return _services->Get<T>();
    }
    BundlesOnDisk& Disk() { return Get<BundlesOnDisk>(); }
    // Waits for what the game doesn't call off. Whoever goes leaves it to end by itself, and its services last so long.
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
