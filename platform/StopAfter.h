#pragma once

#include "platform/FrameLoop.h"

namespace Code {

// A token for work that nobody wants after some time any more: it stops then, or earlier with the given one.
//
//     co_await _offers->Load(StopAfter(3s, stop));
inline std::stop_token StopAfter(Seconds time, const std::stop_token& stop = {})
{
    std::stop_source source;
    DelayRealtime(time, stop).WhenDone([source]() mutable { source.request_stop(); });
    return source.get_token();
}

} // namespace Code
