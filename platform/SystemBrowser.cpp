#include "platform/SystemBrowser.h"

#include "platform/HiddenPage.h"

#include <QCoreApplication>
#include <QDesktopServices>
#include <QElapsedTimer>
#include <QPointer>
#include <QProcess>
#include <QStandardPaths>
#include <QTimer>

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
    QTimer wakeUp;
    wakeUp.start(100);
    while (std::ranges::any_of(findChildren<HiddenPage*>(), &HiddenPage::IsAwaited))
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

std::shared_ptr<const HiddenPage> SystemBrowser::Hide(const QUrl& page)
{
    auto* const hidden = new HiddenPage(page, this);
    return {hidden, [known = QPointer(hidden)](const HiddenPage*) {
                if (known)
                    known->Leave();
            }};
}

void SystemBrowser::TellMissing(const QUrl& page)
{
    const auto hidden = findChildren<HiddenPage*>();
    for (auto* one : hidden)
        one->GiveUp();
    if (std::ranges::count(hidden, page, &HiddenPage::Address) > 0)
        Missing();
    else
        LinkMissing(page);
}

void SystemBrowser::Open(const QUrl& page)
{
    for (auto* hidden : findChildren<HiddenPage*>())
        if (hidden->Address() == page)
            hidden->Await();
    const auto opener = QStandardPaths::findExecutable("xdg-open");
    if (opener.isEmpty()) {
        if (!QDesktopServices::openUrl(page)) // when it is called from here, Qt opens pages in its own way
            TellMissing(page);
        return;
    }
    auto* const process = new QProcess; // nobody's: the browser stays when the game ends
    process->setStandardOutputFile(QProcess::nullDevice());
    process->setStandardErrorFile(QProcess::nullDevice());
    process->setChildProcessModifier([] { ::setsid(); });
    QElapsedTimer time;
    time.start();
    connect(process, &QProcess::finished, this, [this, time, page](int code) {
        if (code != 0 && !time.hasExpired(LongestSearch))
            TellMissing(page);
    });
    connect(process, &QProcess::finished, process, &QObject::deleteLater);
    process->start(opener, {page.toString(QUrl::FullyEncoded)});
}

} // namespace Code
