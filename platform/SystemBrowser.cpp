#include "platform/SystemBrowser.h"

#include <QDesktopServices>
#include <QElapsedTimer>
#include <QProcess>
#include <QStandardPaths>
#include <QUrl>

#include <unistd.h>

namespace Code {

namespace {

constexpr std::array Schemes = {"http", "https"};
constexpr int LongestSearch = 10'000; // ms; an opener that ends later has had a browser, which was closed

} // namespace

SystemBrowser::SystemBrowser()
{
    for (const auto* scheme : Schemes)
        QDesktopServices::setUrlHandler(scheme, this, "Open");
}

SystemBrowser::~SystemBrowser()
{
    for (const auto* scheme : Schemes)
        QDesktopServices::unsetUrlHandler(scheme);
}

void SystemBrowser::Open(const QUrl& page)
{
    const auto opener = QStandardPaths::findExecutable("xdg-open");
    if (opener.isEmpty()) {
        if (!QDesktopServices::openUrl(page)) // from here it is Qt's own
            Missing();
        return;
    }
    auto* const process = new QProcess; // nobody's: the browser stays when the game ends
    process->setStandardOutputFile(QProcess::nullDevice());
    process->setStandardErrorFile(QProcess::nullDevice());
    process->setChildProcessModifier([] { ::setsid(); });
    QElapsedTimer time;
    time.start();
    connect(process, &QProcess::finished, this, [this, time](int code) {
        if (code != 0 && !time.hasExpired(LongestSearch))
            Missing();
    });
    connect(process, &QProcess::finished, process, &QObject::deleteLater);
    process->start(opener, {page.toString(QUrl::FullyEncoded)});
}

} // namespace Code
