#pragma once

#include <QThread>

#include <memory>
#include <thread>

namespace Code {

class Mixer;

// Plays a mixer on the system's sound device, on a thread of its own so that a busy main thread isn't heard; what plays
// is decoded on another. When the
// device goes away it looks for another twice a second, and the mixer goes on in silence. A mixer that is paused leaves
// the device to others. The mixer must live longer.
class SoundOutput
{
public:
    explicit SoundOutput(Mixer& mixer);
    ~SoundOutput();

private:
    std::unique_ptr<QThread> _thread;
    std::jthread _decoding;
};

} // namespace Code
