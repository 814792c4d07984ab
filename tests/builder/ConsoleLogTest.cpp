/*
 * Checks what ConsoleLog writes to a plain file and to a terminal, for which a pseudo-terminal is
 * opened. Messages go in through JobLog, the steps given to the loop stand for the passing of
 * time, and LinesOf turns the bytes back into what a viewer would see.
 */
#include "builder/ConsoleLog.h"

#include <gmock/gmock.h>

#include <pty.h>
#include <unistd.h>

using namespace Code;
using namespace testing;

namespace {

// What stands there by now, without the times.
QStringList LinesOf(const QByteArray& written)
{
    QStringList lines;
    // Line ends are unified first, since a terminal puts "\r" before "\n" and the text after the
    // last "\r" would be empty. Then only what was written last over a line remains: of "8 из 10"
    // and "9 из 10" the second. The first ten characters are the time.
    for (const auto& line : QString(written).replace("\r\n", "\n").split('\n'))
        lines += line.section('\r', -1).remove("\033[K").mid(10);
    return lines;
}

struct ConsoleLogTest : Test
{
    FrameLoop loop;
    JobLog log;
};

TEST_F(ConsoleLogTest, AFileIsToldEveryHalfMinuteHowFarAJobIs)
{
    const std::unique_ptr<FILE, int (*)(FILE*)> file(std::tmpfile(), std::fclose);
    ConsoleLog console(log, file.get(), file.get(), file.get());
    log.Tell("Готовлю");
    log.Progressed(0, 3); // the first takes long
    loop.Step(30s);
    loop.Step(30s);
    log.Progressed(2, 3);
    loop.Step(30s);
    log.Progressed(3, 3);
    loop.Step(30s);
    QByteArray written(1000, 0);
    // Reads from the start without moving the position in the file.
    written.resize(pread(fileno(file.get()), written.data(), written.size(), 0));
    EXPECT_THAT(LinesOf(written), ElementsAre("Готовлю", "0 из 3", "0 из 3", "2 из 3", ""));
}

TEST_F(ConsoleLogTest, OnATerminalOneLineTellsItUntilThereIsNews)
{
    int screen = 0, program = 0;
    ASSERT_EQ(openpty(&screen, &program, nullptr, nullptr, nullptr), 0);
    const std::unique_ptr<FILE, int (*)(FILE*)> terminal(fdopen(program, "w"), std::fclose);
    ConsoleLog console(log, terminal.get(), terminal.get(), terminal.get());
    QByteArray written;
    const auto read = [&] {
        QByteArray more(1000, 0);
        more.resize(::read(screen, more.data(), more.size()));
        // Adds to what came before, so each call shows the whole screen and not just the news.
        return LinesOf(written += more);
    };
    log.Progressed(0, 0); // there was nothing to do
    log.Tell("Готовлю");
    log.Progressed(8, 10);
    log.Progressed(9, 10);
    log.Detail("file");
    EXPECT_THAT(read(), ElementsAre("Готовлю", "9 из 10"));
    log.Fail("Не записать");
    EXPECT_THAT(read(), ElementsAre("Готовлю", "Не записать", ""));
    log.Progressed(1, 2);
    log.Progressed(2, 2);
    EXPECT_THAT(read(), ElementsAre("Готовлю", "Не записать", ""));
    close(screen);
}

} // namespace
