#pragma once

#include "platform/Task.h"
#include "tests/support/OpenedPage.h"

#include <QDesktopServices>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QRegularExpression>

namespace Code {

// Gets the pages that the game opens, instead of the machine's own browser, and presses their buttons.
class PlayersBrowser
{
public:
    PlayersBrowser() { SetInstalled(true); }
    ~PlayersBrowser()
    {
        for (const auto* scheme : {"http", "https"})
            QDesktopServices::unsetUrlHandler(scheme);
    }

    // Without one, no page opens: there is nothing of that name.
    void SetInstalled(bool isInstalled)
    {
        for (const auto* scheme : {"http", "https"})
            QDesktopServices::setUrlHandler(scheme, &_page, isInstalled ? "Open" : "NoBrowser");
    }

    // By its text, on the page that was opened last.
    Task<> Follow(QString button)
    {
        const auto page = QString::fromUtf8(co_await Load(_page.Address));
        const QRegularExpression address(
            "action=\"([^\"]+)\"><button>" + QRegularExpression::escape(button.toHtmlEscaped()));
        const auto found = address.match(page);
        if (!found.hasMatch())
            throw std::runtime_error("there is no such button on " + _page.Address.toString().toStdString());
        _page.Address = _page.Address.resolved(QUrl(found.captured(1).replace("&amp;", "&")));
        co_await Load(_page.Address, "POST");
    }

private:
    Task<QByteArray> Load(QUrl page, QByteArray method = "GET")
    {
        TaskSource<QByteArray> loaded;
        auto* const reply = _network.sendCustomRequest(QNetworkRequest(page), method);
        QObject::connect(reply, &QNetworkReply::finished, reply, [reply, loaded] {
            reply->deleteLater();
            loaded.Finish(reply->readAll());
        });
        return loaded.GetTask();
    }

    QNetworkAccessManager _network;
    OpenedPage _page;
};

} // namespace Code
