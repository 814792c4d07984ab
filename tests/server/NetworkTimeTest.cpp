/*
 * Plays a time server on a local socket and checks that GetNetworkTimeAsync gives the time from a
 * well-formed line, and another time, still at UTC+3, when the line is cut, senseless or empty.
 */
#include "platform/FrameLoop.h"
#include "server/NetworkTimeService.h"

#include <QCoreApplication>
#include <QTcpServer>
#include <QTcpSocket>

#include <gtest/gtest.h>

using namespace Code;

TEST(NetworkTimeTest, TheServersLineElseTheDevicesClock)
{
    FrameLoop loop;
    QTcpServer server;
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    NetworkTimeService service("127.0.0.1", server.serverPort());
    // 21:15:03 UTC on 30 June plus three hours is 00:15:03 on 1 July.
    const QDateTime served({2024, 7, 1}, {0, 15, 3}, Qt::OffsetFromUTC, 3 * 3600);
    const std::pair<const char*, bool> cases[] = {{"\n60491 24-06-30 21:15:03 50 0 0 129.1 UTC(NIST) * \n", true},
        {"\n60491 24-06-30", false}, {"\nnot a time at all, but long enough", false}, {"", false}};
    for (const auto& [line, isUnderstood] : cases) {
        const auto asked = service.GetNetworkTimeAsync();
        ASSERT_TRUE(server.waitForNewConnection(5000));
        auto* const caller = server.nextPendingConnection();
        caller->write(line);
        caller->flush();
        for (int i = 0; i < 400 && !asked.IsDone(); ++i) { // a silent server is given five seconds
            QCoreApplication::processEvents(QEventLoop::AllEvents, 1);
            // For the good line frames begin at round 101, so its bytes can arrive while the frame
            // loop stands still.
            if (!isUnderstood || i > 100)
                loop.Step();
        }
        ASSERT_TRUE(asked.IsDone()) << line;
        EXPECT_EQ(asked.Result() == served, isUnderstood) << line;
        // QDateTime compares instants whatever their offsets, so the offset is checked on its own.
        EXPECT_EQ(asked.Result().offsetFromUtc(), 3 * 3600);
    }
}
