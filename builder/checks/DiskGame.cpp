#include "builder/checks/DiskGame.h"

#include "platform/FrameLoop.h"
#include "reader/WithoutScreen.h"

namespace Code {

namespace {

Task<> Outlive(std::shared_ptr<Container> services, std::vector<Task<>> begun)
{
    co_await WhenAll(std::move(begun));
    co_await services->Get<BundlesOnDisk>().UntilAllIsOpen({});
    co_await NextFrame();
}

} // namespace

DiskGame::DiskGame(AppSettingsConfig settings, std::vector<SharedFolder> folders, std::map<QString, QByteArray> lists)
{
    settings.ContentDelivery = ContentDelivery::Bundles;
    ComposeWithoutScreen(*_services, settings, ServerAddresses());
    _services->Bind<BundlesOnDisk>().As<BundleDownloads>();
    Disk().Open(std::move(folders), std::move(lists));
}

DiskGame::~DiskGame()
{
    _services->Dispose();
    // Work on other threads can't be stopped halfway, and needs the services until it is done.
    if (Disk().IsOpening() || !std::ranges::all_of(_begun, &Task<>::IsDone))
        Forget(Outlive(_services, std::move(_begun)));
}

} // namespace Code
