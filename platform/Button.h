#pragma once

#include "platform/Event.h"
#include "platform/Routine.h"
#include "platform/Task.h"

#include <QQuickItem>
#include <QtQml/qqmlregistration.h>

namespace Code {

// What every button does; how it looks is said by the template that stands on it. A closed button (not interactable)
// still takes its taps, so that nothing below reacts to them.
//
// A button that costs something (`cost`) or destroys something (`Danger`) takes taps only while it is lit, so that
// nobody pays for what they had no time to read. It lights up when it could be read for a moment, and the player has
// stopped tapping through the story. Then it stays lit, so that the same thing can be bought again at once, until it is
// hidden, closed or covered, or the price or the thing is another one.
class Button : public QQuickItem
{
    Q_OBJECT
    Q_PROPERTY(bool interactable READ IsInteractable WRITE SetInteractable NOTIFY interactableChanged)
    Q_PROPERTY(bool pressed READ IsPressed NOTIFY pressedChanged)
    Q_PROPERTY(QPointF pressedAt READ PressedAt)
    Q_PROPERTY(Meaning meaning MEMBER _meaning WRITE SetMeaning)
    Q_PROPERTY(QString cost READ Cost WRITE SetCost NOTIFY costChanged)
    Q_PROPERTY(QString thing MEMBER _thing WRITE SetThing)
    Q_PROPERTY(bool isLit READ IsLit NOTIFY isLitChanged)
    QML_ELEMENT
public:
    explicit Button(QQuickItem* parent = nullptr);

    // What the button does, which decides how long the thumb must have rested before a tap counts: players who tap
    // through a story should neither answer nor buy anything by accident. `Danger` destroys something for good, so it
    // must be lit as well.
    enum Meaning
    {
        Step,
        Answer,
        Offer,
        Danger
    };
    Q_ENUM(Meaning)

    Event<> Clicked;
    Event<> ReadOn; // a tap has pressed nothing, as it wasn't meant for the button (see Takes)

    // As if it had been tapped, also when it is closed.
    Q_INVOKABLE void Click();

    void SetMeaning(Meaning meaning);
    bool IsInteractable() const { return _interactable; }
    void SetInteractable(bool interactable);
    bool IsPressed() const { return _pressed; }
    // Where the last finger has landed on it.
    QPointF PressedAt() const { return mapFromScene(_pressedAt); }
    // The price that a tap costs the player; empty for a button that costs nothing.
    const QString& Cost() const { return _cost; }
    void SetCost(const QString& cost);
    // What is had for it, where that can change while the button stands there; in any words that tell one from another.
    void SetThing(const QString& thing);
    bool IsLit() const { return _isLit; }
    // Whether a tap at that place of the window and at that time, in milliseconds, would be meant for it.
    bool Takes(QPointF place, quint64 time) const;
    // A small button also takes taps right beside it, except where another button lies or where a tap turns the story's
    // page.
    bool contains(const QPointF& point) const override;

signals:
    void clicked();
    void interactableChanged();
    void pressedChanged();
    void costChanged();
    void isLitChanged();

protected:
    void itemChange(ItemChange change, const ItemChangeData& now) override;
    void mousePressEvent(QMouseEvent* press) override;
    void mouseMoveEvent(QMouseEvent* move) override;
    void mouseReleaseEvent(QMouseEvent* release) override;
    void mouseUngrabEvent() override { SetPressed(false); }

private:
    void SetPressed(bool pressed);
    bool IsStillOnIt(const QMouseEvent& finger) const;
    bool Pays() const { return !_cost.isEmpty(); }
    bool WantsLight() const { return Pays() || _meaning == Danger; }
    void SetLit(bool isLit);
    void Rest();
    void BeginAnew();
    Task<> LightUp(std::stop_token anew);
    bool CanBeRead() const;

    bool _interactable = true;
    bool _pressed = false;
    Meaning _meaning = Step;
    QString _cost, _thing;
    bool _isLit = true;
    QPointF _pressedAt;
    Subscription _covering;
    Routine _lighting;
};

} // namespace Code
