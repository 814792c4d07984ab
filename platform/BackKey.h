#pragma once

#include <QQuickItem>
#include <QtQml/qqmlregistration.h>

namespace Code {

// The phone's back key, and Escape, for the screen that it lies in: only as long as nothing covers that.
class BackKey : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
public:
    explicit BackKey(QQuickItem* parent = nullptr);

signals:
    void pressed();

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;
};

} // namespace Code
