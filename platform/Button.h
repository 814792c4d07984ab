#pragma once

#include "platform/Event.h"

#include <QQuickItem>
#include <QtQml/qqmlregistration.h>

namespace Code {

// What every button does; how it looks is said by the template that stands on it. A closed button (not interactable)
// still takes its taps, so that nothing below reacts to them.
class Button : public QQuickItem
{
    Q_OBJECT
    Q_PROPERTY(bool interactable READ IsInteractable WRITE SetInteractable NOTIFY interactableChanged)
    Q_PROPERTY(bool pressed READ IsPressed NOTIFY pressedChanged)
    Q_PROPERTY(Meaning meaning MEMBER _meaning)
    QML_ELEMENT
public:
    explicit Button(QQuickItem* parent = nullptr);

    // Who only taps on and on in one place neither answers nor pays.
    enum Meaning
    {
        Step,
        Answer,
        Payment
    };
    Q_ENUM(Meaning)

    Event<> Clicked;
    Event<> ReadOn; // a tap that came too soon after the one before it, and presses nothing

    // As if it had been tapped, also when it is closed.
    Q_INVOKABLE void Click();

    bool IsInteractable() const { return _interactable; }
    void SetInteractable(bool interactable);
    bool IsPressed() const { return _pressed; }
    void SetMeaning(Meaning meaning) { _meaning = meaning; }
    // Whether a tap at that place of the window and at that time, in milliseconds, would be meant for it.
    bool Takes(QPointF place, quint64 time) const;
    // A small one takes taps around it, too, where neither another button lies nor a story is read.
    bool contains(const QPointF& point) const override;

signals:
    void clicked();
    void interactableChanged();
    void pressedChanged();

protected:
    void mousePressEvent(QMouseEvent* press) override;
    void mouseMoveEvent(QMouseEvent* move) override;
    void mouseReleaseEvent(QMouseEvent* release) override;
    void mouseUngrabEvent() override { SetPressed(false); }

private:
    void SetPressed(bool pressed);

    bool _interactable = true;
    bool _pressed = false;
    Meaning _meaning = Step;
};

} // namespace Code
