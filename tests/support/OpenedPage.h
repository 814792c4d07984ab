#pragma once

#include <QObject>
#include <QUrl>

namespace Code {

// For tests: gets the pages that the game opens, instead of the browser (QDesktopServices::setUrlHandler).
class OpenedPage : public QObject
{
    Q_OBJECT
public:
    QUrl Address;

public slots:
    void Open(const QUrl& page) { Address = page; }
};

} // namespace Code
