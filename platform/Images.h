#pragma once

#include "platform/ContentBudget.h"
#include "platform/Task.h"

#include <QImage>

#include <functional>
#include <stdexcept>

namespace Code {

struct ImageError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// The picture itself may be good: others take too much memory just now.
struct NoRoomError : ImageError
{
    using ImageError::ImageError;
};

struct TooLargeError : ImageError
{
    using ImageError::ImageError;
};

struct MovingPictureError : ImageError
{
    using ImageError::ImageError;
};

// The pixel format that is quickest to draw: a graphics card wants another one than the processor. From any thread.
QImage::Format QuickestToDraw(bool hasAlpha);

// Decodes WebP, PNG or JPEG, into sRGB and QuickestToDraw. `wantedSize` is told the picture's size and answers how
// large it is wanted. The result counts in `memory` as long as it lives. From any thread; throws ImageError.
using WantedSize = std::function<QSize(QSize whole)>;
QImage DecodeImage(
    const QByteArray& bytes, const WantedSize& wantedSize = [](QSize whole) { return whole; },
    MemoryBudget& memory = ContentBudget::Pictures);
// For DecodeImage: no larger than the picture can ever be seen, in the largest window and with the strongest zoom. From
// the main thread.
WantedSize AsLargeAsSeen();
// Decodes on a worker, as large as AsLargeAsSeen says.
Task<QImage> DecodeImageAsync(QByteArray bytes, std::stop_token stop = {});

// Packs a picture as WebP, which looks the same and takes a sixth of a PNG's bytes. From any thread; throws ImageError.
QByteArray EncodeWebp(const QImage& image);

// Copies a part. Its memory counts like that of the whole picture; null when there is no room for both.
QImage CopyPart(const QImage& image, QRect part);

// Half as wide and high.
QImage Halve(const QImage& image);

// One picture out of layers that fill it, the lowest first; done on a worker.
Task<QImage> ComposeImages(QSize size, std::vector<QImage> layers, std::stop_token stop = {});

} // namespace Code
