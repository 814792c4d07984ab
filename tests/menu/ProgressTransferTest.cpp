#include "menu/settings/ProgressTransfer.h"
#include "platform/FrameLoop.h"
#include "tests/support/FakeServer.h"
#include "tests/support/MemorySettings.h"

#include <gmock/gmock.h>

namespace Code {

namespace {

struct MovableAccount : FakeAccount
{
    std::optional<UIdData> other;
    bool canChange = true;
    QString deviceId = "mine";

    Task<std::optional<UIdData>> CheckUidModifiability(QString) override { return Finished(other); }
    Task<bool> ChangeUid(QString) override { return Finished(canChange); }
    void RewriteDeviceId(const QString& id) override { deviceId = id; }
};

} // namespace

TEST(ProgressTransferTest, OnlyAMovedAccountChangesTheDevice)
{
    const UIdData movable{false, "theirs"};
    struct
    {
        const char* what;
        QString uid;
        std::optional<UIdData> other;
        bool canChange;
        ProgressEnum shown;
    } const cases[] = {
        {"nothing typed", " ", movable, true, ProgressEnum::ErrorNotExist},
        {"one's own", "vera", movable, true, ProgressEnum::ErrorOwn},
        {"no such account", "7", UIdData(), true, ProgressEnum::ErrorNotExist},
        {"moved before", "7", UIdData{true, "theirs"}, true, ProgressEnum::ErrorPassed},
        {"no answer", "7", {}, true, ProgressEnum::Error},
        {"an answer without a device", "7", UIdData{false, ""}, true, ProgressEnum::Error},
        {"the server refuses", "7", movable, false, ProgressEnum::Error},
        {"it moves", "7", movable, true, ProgressEnum::Success},
    };
    for (const auto& [what, uid, other, canChange, shown] : cases) {
        SCOPED_TRACE(what);
        FrameLoop loop;
        MovableAccount account;
        account.other = other;
        account.canChange = canChange;
        MemorySettings settings;
        ProgressTransfer transfer;
        transfer.Construct(account, settings);
        int transferred = 0;
        const auto subscription = transfer.Transferred.Subscribe([&] { ++transferred; });

        transfer.open();
        transfer.confirm(uid);
        const bool isMoved = shown == ProgressEnum::Success;
        EXPECT_EQ(transfer.Shown(), int(shown));
        EXPECT_EQ(transferred, isMoved);
        EXPECT_EQ(account.deviceId, isMoved ? "theirs" : "mine");
        EXPECT_EQ(settings.GetSavedProgressButtonState(), !isMoved);
    }
}

} // namespace Code
