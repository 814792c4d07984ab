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

// The picture itself may be as it should be: others take too much memory just now.
struct NoRoomError : ImageError
{
    using ImageError::ImageError;
};

struct TooLargeError : ImageError
{
    using ImageError::ImageError;
};

// WebP, PNG or JPEG, in the pixel format that is quickest to draw, as large as is wanted of a picture of that size. Its
// memory counts as long as it lives. From any thread; throws ImageError.
using WantedSize = std::function<QSize(QSize whole)>;
QImage DecodeImage(
    const QByteArray& bytes, const WantedSize& wantedSize = [](QSize whole) { return whole; },
    MemoryBudget& memory = ContentBudget::Pictures);
// No larger than it can ever be seen: in the largest window, from closest by. From the main thread.
WantedSize AsLargeAsSeen();
// So large, on a worker.
Task<QImage> DecodeImageAsync(QByteArray bytes, std::stop_token stop = {});

// No different to look at, in a sixth of a PNG's bytes. From any thread; throws ImageError.
QByteArray EncodeWebp(const QImage& image);

// Its memory counts like that of the whole; null when there is no room for both.
QImage CopyPart(const QImage& image, QRect part);

// Half as wide and high.
QImage Halve(const QImage& image);

// One picture out of layers that fill it, the lowest first; done on a worker.
Task<QImage> ComposeImages(QSize size, std::vector<QImage> layers, std::stop_token stop = {});

} // namespace Code
