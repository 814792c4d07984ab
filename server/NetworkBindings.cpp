#include "server/NetworkBindings.h"

#include "server/AppServerService.h"
#include "server/Connect.h"
#include "server/NetworkService.h"
#include "server/NetworkWarningManager.h"
#include "server/RequestService.h"

namespace Code {

void BindNetwork(Container& app)
{
    app.Bind<Connect>().As<IConnect>();
    app.Bind<AppServerService>().As<IAppServerService>();
    app.Bind<NetworkService>().As<INetworkService>().Eager();
    app.Bind<NetworkWarningManager>().As<INetworkWarningManager>();
    app.Bind<RequestService>().As<IRequestService>().Eager();
}

} // namespace Code
