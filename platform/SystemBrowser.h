#pragma once

#include "platform/Event.h"

#include <QObject>

class QUrl;

namespace Code {

// While it lives, web pages go to the desktop's browser through here. By itself Qt starts the desktop's opener and
// never learns that there is no browser.
class SystemBrowser : public QObject
{
    Q_OBJECT
public:
    SystemBrowser();
    ~SystemBrowser() override;

    Event<> Missing; // the page that was asked for last has not opened

public slots:
    void Open(const QUrl& page);
};

} // namespace Code
