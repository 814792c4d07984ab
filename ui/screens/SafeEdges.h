#pragma once

#include <QPointer>
#include <QQuickItem>

namespace Code {

class UICanvas;

// How far the window goes on beyond the place that a canvas gives its screens: below a notch and the system's bars.
// Backgrounds reach so far; what is read or pressed doesn't.
class SafeEdges : public QQuickItem
{
    Q_OBJECT
    Q_PROPERTY(double above READ Above NOTIFY changed)
    Q_PROPERTY(double below READ Below NOTIFY changed)
    Q_PROPERTY(double before READ Before NOTIFY changed)
    Q_PROPERTY(double after READ After NOTIFY changed)
    QML_ELEMENT
public:
    double Above() const { return _edges.top(); }
    double Below() const { return _edges.bottom(); }
    double Before() const { return _edges.left(); }
    double After() const { return _edges.right(); }

signals:
    void changed();

protected:
    void componentComplete() override;
    void itemChange(ItemChange change, const ItemChangeData& value) override;

private:
    void FindCanvas();
    void Measure();

    QPointer<UICanvas> _canvas;
    QMarginsF _edges;
};

} // namespace Code
