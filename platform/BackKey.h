#pragma once

#include <QQuickWindow>
#include <QtQml/qqml.h>

namespace Code {

class Button;

// The phone's back key, and Escape, in a whole window: they press the topmost button that a template has meant for them
// and that can be tapped; one that leaves a page comes after all that closes something on it. Where there is none the
// key does nothing: the system, which would end the game, gets it only from a screen that says so, as long as nothing
// covers that.
class BackKey : public QObject
{
public:
    explicit BackKey(QQuickWindow& window);

    // What it would press now.
    static Button* WayOut(const QQuickWindow& window);

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;
};

// What templates say of it:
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
