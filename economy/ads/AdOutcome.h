#pragma once

namespace Code {

enum class AdOutcome
{
    NotReady,
    FailedToShow,
    Closed, // a rewarded one before its end
    Rewarded
};

} // namespace Code
