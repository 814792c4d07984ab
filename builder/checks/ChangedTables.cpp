/*
 * Asks the content server for each table again and compares the hash of the answer with the one
 * noted before. Find creates a task for each address, then awaits them in turn and gathers the
 * addresses that IsChanged confirms.
 */
#include "builder/checks/ChangedTables.h"

#include "server/IAppServerService.h"
#include "server/IRequestService.h"

#include <QUrlQuery>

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
    const auto locale = QUrlQuery(QUrl(address)).queryItemValue("locale");
    QString told = locale;
    // `told` starts as the requested locale, so an answer that names no language passes for the
    // right one.
    request.AnsweredIn = [&told](const QString& language) { told = language; };
    const auto answer = co_await _requests->SendWebRequest(std::move(request));
    // Comes before any judgement, or a stopped request would pass for an unchanged table.
    ThrowIfStopped(token);
    const bool isTranslation = !locale.isEmpty() && locale != u"ru";
    if (isTranslation && (answer.IsRefused() || told != locale)) // it is lost, and players keep the one that they have
        co_return false;
    // A refusal means that the table is gone; any other failure counts as no change.
    co_return answer.IsCompleted() ? HashOf(answer.ResponseData) != hash : answer.IsRefused();
}

} // namespace Code
