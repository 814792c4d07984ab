/*
 * Finds, loads and composes an outfit's layers into one image, and keeps finished ones in a cache
 * that lives as long as somebody holds what Keep returned. Draw looks into the cache first, then
 * asks for the layers' images, loads them side by side and composes them on a worker.
 */
#include "outfits/ui/OutfitPictures.h"

#include "content/LoadShownPicture.h"
#include "outfits/OutfitModelService.h"
#include "platform/FrameLoop.h"
#include "platform/Images.h"

#include <QCache>
#include <QPainter>
#include <QPainterPath>

namespace Code {

namespace {

// How long Draw waits before it asks again for images that it got no answer about.
constexpr Seconds PauseAfterFailure = 10s;

QString KeyOf(const std::vector<OrderedImagePath>& layers, const OutfitFrame& frame)
{
    auto key = QString("%1 %2 %3 %4 %5")
                   .arg(frame.Size.width())
                   .arg(frame.Size.height())
                   .arg(frame.LowerBound)
                   .arg(frame.UpperBound)
                   .arg(frame.CornerRadius);
    for (const auto& layer : layers)
        key += '|' + layer.ImagePath;
    return key;
}

// The height of the whole figure, which may exceed the place: 400 pixels with bounds from -0.5 to
// 0.9 give 560. It is at least 1, even for equal bounds.
int HeightIn(const OutfitFrame& frame)
{
    return std::max(1, int(std::lround(frame.Size.height() * (frame.UpperBound - frame.LowerBound))));
}

void LightUp(QPainter& painter, QRectF card, QColor colour)
{
    QRadialGradient light(card.center().x(), card.height() * 0.42, card.width() * 0.62);
    light.setColorAt(0, colour);
    light.setColorAt(1, Qt::transparent);
    painter.fillRect(card, light);
}

// Works on what is painted already, so it comes last. DestinationIn scales opacity by the
// gradient: full down to 0.62 of the height, then falling to 90 of 255 at the lower edge.
void CutToCard(QPainter& painter, QRectF card, double radius)
{
    QLinearGradient fade(0, card.height() * 0.62, 0, card.height());
    fade.setColorAt(0, Qt::black);
    fade.setColorAt(1, QColor(0, 0, 0, 90));
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.fillRect(card, fade);

    // Under the path's default odd-even rule the rounded inside counts twice and stays unfilled,
    // so DestinationOut erases only the four corners.
    QPainterPath corners;
    corners.addRect(card);
    corners.addRoundedRect(card, radius, radius);
    painter.setCompositionMode(QPainter::CompositionMode_DestinationOut);
    painter.fillPath(corners, Qt::black);
}

QImage Compose(const std::vector<QImage>& layers, const OutfitFrame& frame)
{
    QImage picture(frame.Size, QuickestToDraw(true));
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    // Painted before the layers, so that the light falls behind them.
    if (frame.CornerRadius > 0)
        LightUp(painter, picture.rect(), frame.Light);
    // With 400 pixels and an upper bound of 0.9 the figure begins at 40. If it is 560 high it ends
    // at 600, and the painter cuts off the lowest 200.
    const int height = HeightIn(frame), top = int(std::lround(frame.Size.height() * (1 - frame.UpperBound)));
    for (const auto& layer : layers) {
        // Keeps the layer's proportions: one of 300 by 600 becomes 280 wide at a height of 560,
        // and is centred.
        const int width = layer.width() * height / std::max(1, layer.height());
        painter.drawImage(QRect((frame.Size.width() - width) / 2, top, width, height), layer);
    }
    if (frame.CornerRadius > 0)
        CutToCard(painter, picture.rect(), frame.CornerRadius);
    return picture;
}

} // namespace

struct OutfitPictures::Kept
{
    // At four bytes a pixel, a picture of 300 by 400 costs 468, so about 65 of them fit.
    QCache<QString, QImage> Pictures{30 * 1024}; // in kilobytes
};

std::shared_ptr<const void> OutfitPictures::Keep()
{
    // Later callers share the cache of those who hold it now; a new one is made only after the
    // last has let go.
    auto kept = _kept.lock();
    if (!kept)
        _kept = kept = std::make_shared<Kept>();
    return kept;
}

Task<QImage> OutfitPictures::Load(QString path, QSize room, std::stop_token stop)
{
    return LoadShownPicture(*_sprites, std::move(path), room, std::move(stop));
}

Task<QImage> OutfitPictures::Draw(std::vector<OrderedImagePath> layers, OutfitFrame frame, std::stop_token stop)
{
    const QString key = KeyOf(layers, frame);
    if (const auto kept = _kept.lock(); kept && kept->Pictures.contains(key))
        co_return *kept->Pictures.object(key);

    auto named = _outfits ? co_await _outfits->FindImages(layers) : layers;
    // An empty answer to layers that were asked for counts as no answer. Without _outfits the
    // names are the layers themselves, so the loop isn't entered and the null pointer isn't used.
    for (; named.empty() && !layers.empty(); named = co_await _outfits->FindImages(layers))
        co_await DelayRealtime(PauseAfterFailure, stop);
    std::vector<Task<QImage>> loading;
    for (const auto& layer : named)
        loading.push_back(Load(layer.ImagePath, {1, HeightIn(frame)}, stop));
    auto images = co_await WhenAll(std::move(loading));
    ThrowIfStopped(stop);
    const auto missing = std::erase_if(images, [](const QImage& image) { return image.isNull(); });
    if (images.empty())
        co_return QImage();
    // The images and the frame are captured by value, so the worker depends on nothing that may
    // end meanwhile.
    const QImage picture = co_await OnWorker([images, frame] { return Compose(images, frame); }, stop);
    // The cache is looked up again, as its last holder may have let go during the waiting.
    if (const auto kept = _kept.lock(); kept && missing == 0) // a layer that is missing now may be there the next time
        kept->Pictures.insert(key, new QImage(picture), int(picture.sizeInBytes() / 1024));
    co_return picture;
}

} // namespace Code
