/*
 * Shows one picture composed of several layers, and has it drawn anew when its size on the screen
 * changes enough. Show only notes what is wanted and resets the drawn size; the next LateUpdate
 * that finds a window and a size that isn't empty starts Draw, which sets the picture and then
 * calls `completed`.
 */
#include "outfits/ui/CompositeView.h"

#include "outfits/ui/OutfitPictures.h"
#include "platform/Layout.h"

namespace Code {

namespace {

// Whether a picture of one size will do for the other: a pressed card shrinks a little, and needs no new picture.
bool IsAbout(QSize size, QSize other)
{
    // For a picture drawn 400 high, 390 will do (10 is within 16) and 380 won't. A default QSize
    // is -1 by -1, which makes the limit negative, so nothing matches it and a reset size always
    // leads to a drawing.
    return std::abs(size.height() - other.height()) <= 0.04 * other.height() &&
           std::abs(size.width() - other.width()) <= 0.04 * other.width();
}

} // namespace

CompositeView::CompositeView()
{
    _picture.setParentItem(this);
}

void CompositeView::Construct(OutfitPictures& pictures)
{
    _pictures = &pictures;
    _kept = pictures.Keep();
}

void CompositeView::Show(
    std::vector<OrderedImagePath> layers, double lowerBound, double upperBound, std::function<void()> completed)
{
    // A drawing still under way is for the layers that are replaced here.
    _drawing.Stop();
    _layers = std::move(layers);
    _lowerBound = lowerBound;
    _upperBound = upperBound;
    _completed = std::move(completed);
    _drawnSize = {};
    _isWaiting = true;
    emit changed();
}

void CompositeView::LateUpdate()
{
    if (_layers.empty() || !window())
        return;
    const double scale = PixelsPerUnit(*this);
    const QSize pixels = (size() * scale).toSize();
    if (pixels.isEmpty() || IsAbout(pixels, _drawnSize))
        return;
    _drawnSize = pixels;
    // The frame is in pixels of the screen, so the radius is scaled as the size is.
    Forget(Draw({pixels, _lowerBound, _upperBound, _cornerRadius * scale, _light}, _drawing.Restart()));
}

Task<> CompositeView::Draw(OutfitFrame frame, std::stop_token newer)
{
    const auto picture = co_await _pictures->Draw(_layers, frame, newer);
    _picture.SetImage(picture);
    _isWaiting = false;
    emit changed();
    // Taken out before the call: a later drawing for another size doesn't call it again, and it
    // may itself call Show with a new one.
    if (const auto completed = std::exchange(_completed, {}))
        completed();
}

void CompositeView::geometryChange(const QRectF& now, const QRectF& old)
{
    Behaviour::geometryChange(now, old);
    _picture.setSize(now.size());
}

} // namespace Code
