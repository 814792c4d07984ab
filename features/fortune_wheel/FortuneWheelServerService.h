#pragma once

#include "features/fortune_wheel/FortuneWheelRecords.h"
#include "platform/Task.h"
#include "server/RequestData.h"

namespace Code {

class IAppServerService;
class IRequestService;

// What became of something that must be sent once only.
enum class FortuneOutcome
{
    Done,
    Refused,
    Unclear // no answer, or none that can be read: it may have happened
};

struct FortuneSpinAnswer
{
    FortuneOutcome Outcome{};
    std::vector<FortuneWheelSpinResponseDto> Turns{}; // when it is done, at least one
};

class FortuneWheelServerService
{
public:
    void Construct(IAppServerService& appServerService, IRequestService& requestService);

    // Asks how the wheel stands. All who ask at the same time get the answer to the last question; nothing when it
    // doesn't come within seconds. Where nobody waits for it, it goes behind everybody, and has a minute.
    Task<std::optional<FortuneWheelCheckResponseDto>> CheckFortuneWheelAsync(bool isPatient = false);
    Task<FortuneSpinAnswer> SpinFortuneWheelAsync(FortuneWheelSpinType type);
    // Takes one of the outfits among which the player has to choose.
    Task<FortuneOutcome> SelectAsync(int outfitId);

private:
    using Check = std::optional<FortuneWheelCheckResponseDto>;

    Task<> AskForCheck(int number, bool isPatient);
    template <class Body>
    RequestData Once(const char* path, const Body& body) const;

    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    int _checks = 0;
    std::optional<TaskSource<Check>> _check; // for all who wait for it
    std::optional<Task<ServerAnswer<std::vector<FortuneWheelSpinResponseDto>>>> _spin;
};

} // namespace Code
