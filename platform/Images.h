#pragma once

#include "platform/Task.h"

#include <QImage>

#include <stdexcept>

namespace Code {

struct ImageError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// WebP, PNG or JPEG, in the pixel format that is quickest to draw. From any thread; throws ImageError.
QImage DecodeImage(const QByteArray& bytes);
// The same on a worker.
Task<QImage> DecodeImageAsync(QByteArray bytes, std::stop_token stop = {});

// No different to look at, in a sixth of a PNG's bytes. From any thread; throws ImageError.
QByteArray EncodeWebp(const QImage& image);

// One picture out of layers that fill it, the lowest first; done on a worker.
Task<QImage> ComposeImages(QSize size, std::vector<QImage> layers, std::stop_token stop = {});

} // namespace Code
