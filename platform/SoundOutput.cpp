#include "platform/SoundOutput.h"

#include "platform/Mixer.h"

#include <QAudioSink>
#include <QEventLoop>
#include <QIODevice>
#include <QMediaDevices>

namespace Code {

namespace {

// A lost device isn't reported reliably, so this watches whether samples are still asked for.
class Source : public QIODevice
{
public:
    explicit Source(Mixer& mixer) : _mixer(mixer)
    {
        open(ReadOnly | Unbuffered);
        Reopen();
        startTimer(500);
    }
    ~Source() override { _mixer.SetHeard(false); }

private:
    bool isSequential() const override { return true; }
    qint64 writeData(const char*, qint64) override { return -1; }
    // Always all that is asked for: less would end the playing.
    qint64 readData(char* to, qint64 bytes) override
    {
        _asked = true;
        _mixer.SetHeard(true);
        _mixer.RenderAtOnce({reinterpret_cast<float*>(to), size_t(bytes) / sizeof(float)});
        return bytes;
    }
    void timerEvent(QTimerEvent*) override
    {
        const bool isAtRest = _mixer.IsAtRest(), wasAtRest = std::exchange(_isAtRest, isAtRest);
        if (!isAtRest && !std::exchange(_asked, false))
            Reopen();
        else if (isAtRest && wasAtRest) // only now has the device played all that was faded out
            Close();
    }
    void Close()
    {
        _sink.reset();
        _mixer.SetHeard(false);
        _asked = false;
    }
    void Reopen()
    {
        Close();
        const auto device = QMediaDevices::defaultAudioOutput();
        if (device.isNull())
            return;
        QAudioFormat format;
        format.setSampleRate(Clip::Rate);
        format.setChannelCount(2);
        format.setSampleFormat(QAudioFormat::Float);
        _sink = std::make_unique<QAudioSink>(device, format);
        _sink->setBufferSize(format.bytesForDuration(100'000)); // with 40 ms it waits for ever
        _sink->start(this);
    }

    Mixer& _mixer;
    std::unique_ptr<QAudioSink> _sink;
    bool _asked = false;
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
