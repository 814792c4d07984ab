/*
 * Holds what one card shows and animates it; each change of state is told to QML by a signal.
 * Moving and flipping return tasks to wait for, while greying runs on by itself. All of them end
 * with the card's Life().
 */
#include "features/conspiracy/CardView.h"

#include "platform/Tween.h"

namespace Code {

void CardView::SetCardName(const QString& name)
{
    _name = name;
    emit changed();
}

void CardView::SetCardSprite(const QImage& picture)
{
    _picture = picture;
    emit changed();
}

QImage CardView::GreyPicture() const
{
    // Greyscale has no alpha channel, so the card's transparency is taken over from the coloured
    // picture.
    auto grey = _picture.convertToFormat(QImage::Format_Grayscale8).convertToFormat(QImage::Format_ARGB32);
    grey.setAlphaChannel(_picture.convertToFormat(QImage::Format_Alpha8));
    return grey;
}

Task<> CardView::PlayLocalMoveAnimation(QPointF to, Seconds duration)
{
    return Tween(
        position(), to, duration, [this](QPointF at) { setPosition(at); }, QEasingCurve::OutQuad)
        .Start(Life())
        .Ended();
}

Task<> CardView::PlayFlipAnimation(Seconds duration)
{
    // The face changes while only the edge can be seen: _turned goes from 0 to 1 and back, each in
    // half the duration.
    co_await Turn(1, duration / 2);
    _isFaceUp = true;
    emit changed();
    co_await Turn(0, duration / 2);
}

Task<> CardView::Turn(double to, Seconds duration)
{
    const auto turn = [this](double now) {
        _turned = now;
        emit turnedChanged();
    };
    return Tween(_turned, to, duration, turn, QEasingCurve::Linear).Start(Life()).Ended();
}

void CardView::TurnGrey(Seconds duration)
{
    const auto turn = [this](double now) {
        _grey = now;
        emit greyChanged();
    };
    Tween(_grey, 1, duration, turn).Start(Life());
}

void CardView::tap()
{
    if (_isFaceUp)
        Clicked();
}

} // namespace Code
