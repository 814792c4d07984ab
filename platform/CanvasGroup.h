#pragma once

#include <QQmlListProperty>
#include <QQuickItem>
#include <QtQml/qqmlregistration.h>

namespace Code {

// The root of every screen, with three separate switches: how visible its contents are, whether they react, and whether
// they take taps at all. It lies behind its contents and takes the taps and the wheel that no control took, so that
// nothing below reacts to them: in plain QML a disabled button would let them through. A group that hides or dims the
// page below it sets `covers`, and takes all taps in the whole window. Without that, taps that meet nothing in the
// group go on to what lies below.
class CanvasGroup : public QQuickItem
{
    Q_OBJECT
    Q_PROPERTY(double alpha READ Alpha WRITE SetAlpha NOTIFY opacityChanged)
    Q_PROPERTY(bool interactable READ IsInteractable WRITE SetInteractable NOTIFY switched)
    Q_PROPERTY(bool blocksTaps READ BlocksTaps WRITE SetBlocksTaps NOTIFY switched)
    Q_PROPERTY(bool covers MEMBER _covers)
    Q_PROPERTY(QQmlListProperty<QObject> contents READ Contents)
    Q_CLASSINFO("DefaultProperty", "contents")
    QML_ELEMENT
public:
    explicit CanvasGroup(QQuickItem* parent = nullptr);

    double Alpha() const { return opacity(); }
    void SetAlpha(double alpha) { setOpacity(alpha); }
    bool IsInteractable() const { return _interactable; }
    void SetInteractable(bool interactable);
    bool BlocksTaps() const { return _blocksTaps; }
    void SetBlocksTaps(bool blocksTaps);
    bool Covers() const { return _covers && _blocksTaps; }
    // All three at once: seen and working, or neither.
    void SetShown(bool shown);

    // The parent of everything in the group, also of what is added from C++.
    QQuickItem& Inside() const { return *_inside; }

    bool contains(const QPointF& point) const override;

signals:
    void switched();

protected:
    void mousePressEvent(QMouseEvent* press) override { press->accept(); }
    void wheelEvent(QWheelEvent* wheel) override;
    void geometryChange(const QRectF& now, const QRectF& old) override;

private:
    QQmlListProperty<QObject> Contents();
    void Switch(bool& flag, bool value);

    QQuickItem* _inside;
    bool _interactable = true;
    bool _blocksTaps = true;
    bool _covers = false;
};

// All items under a point of the scene that would take part in a tap, the topmost first.
QList<QQuickItem*> ItemsAt(const QQuickItem& parent, QPointF scene);

} // namespace Code
