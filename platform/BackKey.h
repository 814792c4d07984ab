#pragma once

#include <QQuickWindow>
#include <QtQml/qqml.h>

namespace Code {

class Button;

// What the phone's back key, and Escape, do in a window. The key presses the topmost button that its template has
// marked with `presses` and that can be tapped; if there is none, the topmost that is marked with `leaves`. So whatever
// is open on a page closes before the page itself is left. Without such a button the key does nothing: the system would
// end the game, and gets the key only where something marked with `endsGame` lies on top.
class BackKey : public QObject
{
public:
    explicit BackKey(QQuickWindow& window);

    // The button that the key would press now; null if there is none.
    static Button* WayOut(const QQuickWindow& window);

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;
};

// How templates mark their items:
//
//     RoundButton { BackKey.presses: true }
class BackKeyMarks : public QObject
{
    Q_OBJECT
    Q_PROPERTY(bool presses MEMBER Presses)
    Q_PROPERTY(bool leaves MEMBER Leaves)
    Q_PROPERTY(bool endsGame MEMBER EndsGame)
    QML_NAMED_ELEMENT(BackKey)
    QML_UNCREATABLE("")
    QML_ATTACHED(BackKeyMarks)
public:
    using QObject::QObject;
    static BackKeyMarks* qmlAttachedProperties(QObject* item) { return new BackKeyMarks(item); }

    bool Presses = false;
    bool Leaves = false;
    bool EndsGame = false;
};

} // namespace Code
