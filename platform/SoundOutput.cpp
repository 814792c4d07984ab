#include "platform/SoundOutput.h"

#include "platform/Mixer.h"

#include <QAudioSink>
#include <QBasicTimer>
#include <QEventLoop>
#include <QIODevice>
#include <QMediaDevices>

namespace Code {

namespace {

// Hands samples over as soon as there is room for them: a sink that fetches them itself takes no more at once when it
// comes late, and a busy machine is heard from then on. A lost device isn't reported reliably, so this watches whether
// there still comes room.
class Source : public QObject
{
public:
    explicit Source(Mixer& mixer) : _mixer(mixer)
    {
        Reopen();
        startTimer(500);
    }
    ~Source() override { _mixer.SetHeard(false); }

private:
    void timerEvent(QTimerEvent* event) override
    {
        if (event->timerId() == _feeding.timerId())
            return Feed();
        const bool isAtRest = _mixer.IsAtRest(), wasAtRest = std::exchange(_isAtRest, isAtRest);
        if (!isAtRest && !std::exchange(_hadRoom, false)) {
            if (_sink)
                _mixer.SetHeard(false); // else it was at rest, and goes on with the device where it was
            Reopen();
        } else if (isAtRest && wasAtRest) // only now has the device played all that was faded out
            Close();
    }
    void Feed()
    {
        // Without its sound server a sink tells nonsense.
        const auto room = std::clamp<qint64>(_sink->bytesFree(), 0, _sink->bufferSize());
        const auto frames = size_t(room) / (2 * sizeof(float));
        if (frames == 0)
            return;
        _hadRoom = true;
        _mixer.SetHeard(true);
        _samples.resize(2 * frames);
        _mixer.RenderAtOnce(_samples);
        _device->write(reinterpret_cast<const char*>(_samples.data()), qint64(_samples.size() * sizeof(float)));
    }
    void Close()
    {
        _feeding.stop();
        _sink.reset();
        _hadRoom = false;
    }
    void Reopen()
    {
        Close();
        const auto device = QMediaDevices::defaultAudioOutput();
        if (device.isNull())
            return _mixer.SetHeard(false);
        QAudioFormat format;
        format.setSampleRate(Clip::Rate);
        format.setChannelCount(2);
        format.setSampleFormat(QAudioFormat::Float);
        _sink = std::make_unique<QAudioSink>(device, format);
        _sink->setBufferSize(format.bytesForDuration(100'000)); // with 40 ms it waits for ever
        _device = _sink->start();
        if (_device)
            _feeding.start(20, Qt::PreciseTimer, this);
    }

    Mixer& _mixer;
    QBasicTimer _feeding;
    std::unique_ptr<QAudioSink> _sink;
    QIODevice* _device = nullptr; // of the sink
    std::vector<float> _samples;
    bool _hadRoom = false;
    bool _isAtRest = false;
};

} // namespace

SoundOutput::SoundOutput(Mixer& mixer)
    : _thread(QThread::create([&mixer] {
          Source source(mixer);
          QEventLoop().exec();
      })),
      _decoding([&mixer](const std::stop_token& stop) { mixer.DecodeAhead(stop); })
{
    _thread->start(QThread::HighPriority);
}

SoundOutput::~SoundOutput()
{
    _thread->quit();
    _thread->wait();
}

} // namespace Code
