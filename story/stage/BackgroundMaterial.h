#pragma once

#include <QColor>
#include <QObject>
#include <QPointF>
#include <QtQml/qqmlregistration.h>

namespace Code {

// How the effects want a picture to look; its template draws it so. Places count from 0 to 1, y upwards.
class BackgroundMaterial : public QObject
{
    Q_OBJECT
    Q_PROPERTY(double grayscale MEMBER grayscale NOTIFY changed)
    Q_PROPERTY(double blur MEMBER blur NOTIFY changed)
    Q_PROPERTY(double glitch MEMBER glitch NOTIFY changed)
    Q_PROPERTY(double fog MEMBER fog NOTIFY changed)
    Q_PROPERTY(QColor fogColour MEMBER fogColour NOTIFY changed)
    Q_PROPERTY(QPointF shakeOffset MEMBER shakeOffset NOTIFY changed)
    Q_PROPERTY(double zoomFactor MEMBER zoomFactor NOTIFY changed)
    Q_PROPERTY(QPointF zoomPivot MEMBER zoomPivot NOTIFY changed)
    QML_ANONYMOUS
public:
    using QObject::QObject;

    template <class T>
    void Set(T BackgroundMaterial::* value, const std::type_identity_t<T>& wanted)
    {
        if (this->*value == wanted)
            return;
        this->*value = wanted;
        emit changed();
    }

    double grayscale = 0;
    double blur = 0; // of the blur effect; a glitch blurs by itself
    double glitch = 0;
    double fog = 0;
    QColor fogColour;
    QPointF shakeOffset;
    double zoomFactor = 1;
    QPointF zoomPivot{0.5, 0.5};

signals:
    void changed();
};

} // namespace Code
