#include "builder/checks/ChangedTables.h"

#include "server/IAppServerService.h"
#include "server/IRequestService.h"

namespace Code {

Task<std::set<QString>> ChangedTables::Find(TableHashes before, std::stop_token token) const
{
    std::vector<std::pair<QString, Task<bool>>> asking;
    for (const auto& [address, hash] : before)
        asking.emplace_back(address, IsChanged(address, hash, token));
    std::set<QString> changed;
    for (const auto& [address, task] : asking)
        if (co_await task)
            changed.insert(address);
    co_return changed;
}

Task<bool> ChangedTables::IsChanged(QString address, QString hash, std::stop_token token) const
{
    auto request =
        RequestData::Get(_server->GetAdminPanelUrl() + '/' + NameOf(_server->AdminPanelRout()) + '/' + address);
    request.RequestResponseDataType = RequestResponseDataType::Bytes;
    request.IsEndedByRefusal = true;
    request.Source = token;
    const auto answer = co_await _requests->SendWebRequest(std::move(request));
    ThrowIfStopped(token);
    co_return answer.IsCompleted() ? HashOf(answer.ResponseData) != hash : answer.IsRefused();
}

} // namespace Code
