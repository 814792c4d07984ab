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
// Whatever pays or destroys is lit or not, and takes taps only while it is lit, so nobody pays for what they couldn't
// read. It lights up when it could be read for a moment and nobody reads on any more, wherever their taps fall. It
// stays lit, so one thing after another is bought at once, until it is hidden, closed, covered or costs something else.
class Button : public QQuickItem
{
    Q_OBJECT
    Q_PROPERTY(bool interactable READ IsInteractable WRITE SetInteractable NOTIFY interactableChanged)
    Q_PROPERTY(bool pressed READ IsPressed NOTIFY pressedChanged)
    Q_PROPERTY(Meaning meaning MEMBER _meaning WRITE SetMeaning)
    Q_PROPERTY(QString cost READ Cost WRITE SetCost NOTIFY costChanged)
    Q_PROPERTY(bool isLit READ IsLit NOTIFY isLitChanged)
    QML_ELEMENT
public:
    explicit Button(QQuickItem* parent = nullptr);

    // Who only taps on and on in one place neither answers nor accepts an offer. Danger, which destroys something for
    // good, wants the light and a thumb that has rested.
    enum Meaning
    {
        Step,
        Answer,
        Offer,
        Danger
    };
    Q_ENUM(Meaning)

    Event<> Clicked;
    Event<> ReadOn; // a tap that came too soon after the one before it, and presses nothing

    // As if it had been tapped, also when it is closed.
    Q_INVOKABLE void Click();

    void SetMeaning(Meaning meaning);
    bool IsInteractable() const { return _interactable; }
    void SetInteractable(bool interactable);
    bool IsPressed() const { return _pressed; }
    // What a tap takes from the player; nothing: it doesn't pay.
    const QString& Cost() const { return _cost; }
    void SetCost(const QString& cost);
    bool IsLit() const { return _isLit; }
    // Whether a tap at that place of the window and at that time, in milliseconds, would be meant for it.
    bool Takes(QPointF place, quint64 time) const;
    // A small one takes taps around it, too, where neither another button lies nor a story is read.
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
    QString _cost;
    bool _isLit = true;
    QPointF _pressedAt;
    Subscription _covering;
    Routine _lighting;
};

} // namespace Code
