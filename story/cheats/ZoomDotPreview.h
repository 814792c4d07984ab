#pragma once

#include "platform/Behaviour.h"

#include <QImage>

namespace Code {

// A copy of the background, on which a dot shows where a zoom point lies: in percent of half its size, from the middle,
// to the right and upwards.
class ZoomDotPreview : public Behaviour
{
    Q_OBJECT
    QML_NAMED_ELEMENT(ZoomDotPreviewBehaviour)
    Q_PROPERTY(QImage picture MEMBER _picture NOTIFY changed)
    Q_PROPERTY(QPoint point MEMBER _point NOTIFY changed)
public:
    void Init(const QImage& picture);
    void OnClose() { SetActive(false); }

    // What can't be read stays as it was; what lies outside moves to the edge.
    Q_INVOKABLE void place(const QString& horizontal, const QString& vertical);

signals:
    void changed();

private:
    QImage _picture;
    QPoint _point;
};

} // namespace Code
