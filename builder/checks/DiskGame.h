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

private:
    std::shared_ptr<Container> _services = Container::Create();
};

} // namespace Code
