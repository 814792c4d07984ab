/*
 * Starts tools/show as a child process, reads the port and the password from what it prints, and
 * then speaks the first steps of the VNC handshake by hand over a plain socket. The password is
 * only read, not sent.
 */
#include <QProcess>
#include <QRegularExpression>
#include <QTcpSocket>

#include <gmock/gmock.h>

using namespace testing;

namespace {

// Every other user of the machine, and every web page that its owner opens, can reach the port.
TEST(ShowTest, WhoeverLooksAtTheVirtualDisplayNeedsThePassword)
{
    if (QProcess::execute("sh", {"-c", "command -v x11vnc xvfb-run >/dev/null"}) != 0)
        GTEST_SKIP() << "./run installs them";
    QProcess show;
    show.start(SOURCE_FOLDER "/tools/show", {"300x200", "sleep", "8"});
    QByteArray said;
    // The output comes in pieces, so it is gathered until "ssh" turns up or nothing more comes for
    // 20 seconds.
    while (!said.contains("ssh") && show.waitForReadyRead(20'000))
        said += show.readAllStandardOutput();
    const auto told = QRegularExpression(R"(localhost:(\d+)\s+with the password (\S{8})\s)").match(said);
    ASSERT_TRUE(told.hasMatch()) << said.toStdString() << show.readAllStandardError().toStdString();

    QTcpSocket viewer;
    viewer.connectToHost("127.0.0.1", told.captured(1).toUShort());
    const auto hear = [&](int count) {
        while (viewer.bytesAvailable() < count && viewer.waitForReadyRead(10'000)) {
        }
        return viewer.read(count);
    };
    EXPECT_EQ(hear(12), "RFB 003.008\n");
    viewer.write("RFB 003.008\n");
    // In RFB 3.8 the server sends the number of its security types and then the types: here one,
    // and 2 is VNC authentication.
    EXPECT_EQ(hear(2), QByteArray("\1\2")) << "one way in, by password";
    viewer.abort();
    EXPECT_TRUE(show.waitForFinished(20'000));
}

} // namespace
