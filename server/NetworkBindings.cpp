/*
 * Registers the classes behind the link to the game's server with the container, most of them
 * under the interface that others ask for, and then the debug screens and buttons.
 */
#include "server/NetworkBindings.h"

#include "server/AppServerService.h"
#include "server/Connect.h"
#include "server/DebugPanels.h"
#include "server/NetworkService.h"
#include "server/NetworkTimeService.h"
#include "server/NetworkWarningManager.h"
#include "server/RequestService.h"
#include "server/ServerClock.h"
#include "ui/debug/CheatsButton.h"
#include "ui/screens/ScreenBinding.h"

namespace Code {

void BindNetwork(Container& app)
{
    app.Bind<Connect>().As<IConnect>();
    app.Bind<AppServerService>().As<IAppServerService>();
    // Its work starts in Initialize, which subscribes to pauses and frames, so it has to run even
    // if nobody asks for the interface.
    app.Bind<NetworkService>().As<INetworkService>().Eager();
    app.Bind<NetworkWarningManager>().As<INetworkWarningManager>();
    app.Bind<NetworkTimeService>().As<INetworkTimeService>();
    app.Bind<ServerClock>();
    app.Bind<RequestService>().As<IRequestService, IServerWatch>().Eager();

    BindScreen<DebugConsole>(app);
    BindScreen<RequestStatusPanel>(app);
    BindScreen<BundlesStatusPanel>(app);
    app.Bind<DebugPanels>().Eager();
    Behaviour::Link<CheatsButton>();
}

} // namespace Code
