#pragma once

#include "menu/posters/PosterModel.h"
#include "platform/Routine.h"
#include "platform/Task.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

namespace Code {

// One of the few pictures that the carousel moves about: where it stands, and what it shows there.
class PosterView : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(double x READ X NOTIFY moved)
    Q_PROPERTY(QImage image READ Image NOTIFY imageChanged)
public:
    using Load = std::function<Task<QImage>(std::stop_token)>;

    // Its distance from the middle of the carousel.
    double X() const { return _x; }
    void SetX(double x);

    QImage Image() const { return _sprite.isNull() ? _banner.Image() : _sprite; }
    void SetSprite(QImage sprite);
    // The story's banner stands in for a picture that is late or can't be had.
    void SetModel(const PosterModel& model, const Load& load);

    // The number of its poster, counted from the one on which the carousel began, and on past its ends.
    std::optional<int> Index;

signals:
    void moved();
    void imageChanged();

private:
    Task<> Await(Task<QImage> picture, std::stop_token stop);

    double _x = 0;
    QString _poster;
    QImage _sprite;
    KeptPicture _banner; // the story's
    Routine _coming;
};

} // namespace Code
