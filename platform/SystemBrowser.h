#pragma once

#include "platform/Event.h"

#include <QObject>

#include <memory>

class QUrl;

namespace Code {

class HiddenPage;

// While it lives, web pages go to the desktop's browser through here. By itself Qt starts the desktop's opener and
// never learns that there is no browser.
class SystemBrowser : public QObject
{
    Q_OBJECT
public:
    SystemBrowser();
    // Waits a moment for a browser that is on its way to a hidden page.
    ~SystemBrowser() override;

    // For a page that the game waits for: whoever reads its address could act as the player. Gives another address to
    // open instead, which leads to the page as long as the result is kept.
    std::shared_ptr<const HiddenPage> Hide(const QUrl& page);

    Event<> Missing;                // a hidden page has not opened
    Event<const QUrl&> LinkMissing; // any other

public slots:
    void Open(const QUrl& page);

private:
    void TellMissing(const QUrl& page);
};

} // namespace Code
