/*
 * Checks what the transfer of progress to this device reports for each answer that the server may
 * give, and that the device's id changes only when the account has really moved. A fake account
 * supplies the answers, and a table lists each typed id with its expected result.
 */
#include "menu/settings/ProgressTransfer.h"
#include "platform/FrameLoop.h"
#include "server/ITransferArrival.h"
#include "tests/support/FakeServer.h"
#include "ui/popups/Interruptions.h"

#include <gmock/gmock.h>

namespace Code {

namespace {

struct MovableAccount : FakeAccount
{
    // Empty means that no answer came, which differs from an answer that knows no such account.
    std::optional<UIdData> other;
    std::function<bool()> change = [] { return true; };
    QString deviceId = "mine";

    Task<std::optional<UIdData>> CheckUidModifiability(QString) override { return Finished(other); }
    // Runs change inside the coroutine, so what it throws reaches the one who awaits the task,
    // like a failed request.
    Task<bool> ChangeUid(QString) override { co_return change(); }
    void RewriteDeviceId(const QString& id) override { deviceId = id; }
};

} // namespace

TEST(ProgressTransferTest, OnlyAMovedAccountChangesTheDevice)
{
    const UIdData movable{false, "theirs"};
    const auto moves = [] { return true; };
    const auto refuses = [] { return false; };
    // The return type must be written out: a lambda that only throws would return void and not fit
    // std::function<bool()>.
    const auto hasNoRoom = []() -> bool { throw NoRoomForTransfer(); };
    const auto isSilent = []() -> bool { throw std::runtime_error("no answer"); };
    struct
    {
        const char* what;
        QString uid;
        std::optional<UIdData> other;
        std::function<bool()> change;
        ProgressEnum shown;
    } const cases[] = {
        {"nothing typed", " ", movable, moves, ProgressEnum::ErrorNotExist},
        {"one's own", "vera", movable, moves, ProgressEnum::ErrorOwn},
        {"no such account", "7", UIdData(), moves, ProgressEnum::ErrorNotExist},
        {"moved before", "7", UIdData{true, "theirs"}, moves, ProgressEnum::ErrorPassed},
        {"no answer", "7", {}, moves, ProgressEnum::Error},
        {"an answer without a device", "7", UIdData{false, ""}, moves, ProgressEnum::Error},
        {"the server refuses", "7", movable, refuses, ProgressEnum::Error},
        {"no room to note it", "7", movable, hasNoRoom, ProgressEnum::ErrorNoRoom},
        {"no word of it", "7", movable, isSilent, ProgressEnum::Late},
        {"it moves", "7", movable, moves, ProgressEnum::Success},
    };
    for (const auto& [what, uid, other, change, shown] : cases) {
        SCOPED_TRACE(what);
        // Every case gets new objects, so no id or count is carried over.
        FrameLoop loop;
        MovableAccount account;
        account.other = other;
        account.change = change;
        Interruptions interruptions;
        ProgressTransfer transfer;
        transfer.Construct(account, interruptions);
        int transferred = 0;
        const auto subscription = transfer.Transferred.Subscribe([&] { ++transferred; });

        transfer.open();
        transfer.confirm(uid);
        const bool isMoved = shown == ProgressEnum::Success;
        // Read straight after confirm without stepping the loop, which works because the fake's
        // tasks finish at once.
        EXPECT_EQ(transfer.Shown(), int(shown));
        // As a number, true is 1, so a move must be announced exactly once and a failure not at
        // all.
        EXPECT_EQ(transferred, isMoved);
        EXPECT_EQ(account.deviceId, isMoved ? "theirs" : "mine");
    }
}

} // namespace Code
