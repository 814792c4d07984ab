#include "platform/BackKey.h"

#include "platform/Layout.h"

#include <QCoreApplication>
#include <QKeyEvent>

namespace Code {

BackKey::BackKey(QQuickItem* parent) : QQuickItem(parent)
{
    QCoreApplication::instance()->installEventFilter(this);
}

bool BackKey::eventFilter(QObject* receiver, QEvent* event)
{
    if (event->type() != QEvent::KeyPress || receiver != window() || !isVisible() || !isEnabled())
        return false;
    const int key = static_cast<QKeyEvent*>(event)->key();
    if ((key != Qt::Key_Escape && key != Qt::Key_Back) || IsCovered(*parentItem()))
        return false;
    emit pressed();
    return true;
}

} // namespace Code
