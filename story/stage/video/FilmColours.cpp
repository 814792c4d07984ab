#include "story/stage/video/FilmColours.h"

#include <QQuickWindow>
#include <QVideoSink>

namespace Code {

namespace {

using Format = QVideoFrameFormat;

// Red, green and blue out of brightness and two shares of colour. How much red and blue add to brightness differs, and
// so does whether all values of a byte are used.
QMatrix4x4 Mix(float red, float blue, bool isFull)
{
    const float bright = isFull ? 1 : 255.f / 219, colourful = isFull ? 1 : 255.f / 224,
                black = isFull ? 0 : 16.f / 255;
    const float toRed = 2 * (1 - red) * colourful, toBlue = 2 * (1 - blue) * colourful, green = 1 - red - blue;
    QMatrix4x4 mix(
        bright, 0, toRed, 0, bright, -toBlue * blue / green, -toRed * red / green, 0, bright, toBlue, 0, 0, 0, 0, 0, 1);
    mix.translate(-black, -0.5f, -0.5f);
    return mix;
}

QMatrix4x4 MixOf(const Format& format)
{
    const bool isFull = format.colorRange() == Format::ColorRange_Full;
    switch (format.colorSpace()) {
    case Format::ColorSpace_BT601: return Mix(0.299f, 0.114f, isFull);
    case Format::ColorSpace_BT2020: return Mix(0.2627f, 0.0593f, isFull);
    case Format::ColorSpace_AdobeRgb: return Mix(0.212f, 0.087f, isFull);
    default:
        constexpr int highest = 576; // of old television
        const bool isOld = format.colorSpace() == Format::ColorSpace_Undefined && format.frameHeight() <= highest;
        return isOld ? Mix(0.299f, 0.114f, isFull) : Mix(0.2126f, 0.0722f, isFull);
    }
}

bool IsMixedByQt([[maybe_unused]] Format::PixelFormat pixels)
{
#if QT_VERSION >= QT_VERSION_CHECK(6, 4, 0) && QT_VERSION < QT_VERSION_CHECK(6, 5, 0)
    return (pixels >= Format::Format_AYUV && pixels < Format::Format_SamplerExternalOES) ||
           pixels == Format::Format_YUV420P10;
#else
    return false;
#endif
}

} // namespace

bool FilmColours::Take(const QVideoFrame& frame, QVideoSink& sink, QQuickWindow* window)
{
    const auto format = frame.surfaceFormat();
    if (_isKnown || !IsMixedByQt(format.pixelFormat()) || !window || !window->isExposed())
        return true;
    if (frame == _first)
        return false;
    _change = MixOf(format) * Mix(0.299f, 0.114f, true).inverted();
    Format known(format.frameSize(), format.pixelFormat());
    known.setColorSpace(Format::ColorSpace_AdobeRgb); // which Qt takes for that mix
    _first = QVideoFrame(known);
    // Qt notes the kind when it prepares to draw. The film goes on meanwhile, so its next picture may be there first.
    const auto note = [this, &sink, frame] {
        _isKnown = sink.videoFrame() == _first;
        const auto goOn = [this, &sink, frame] {
            if (sink.videoFrame() == _first)
                sink.setVideoFrame(frame);
        };
        QMetaObject::invokeMethod(&sink, goOn, Qt::QueuedConnection);
    };
    QObject::connect(window, &QQuickWindow::afterSynchronizing, &sink, note,
        Qt::ConnectionType(Qt::DirectConnection | Qt::SingleShotConnection));
    sink.setVideoFrame(_first);
    return false;
}

} // namespace Code
