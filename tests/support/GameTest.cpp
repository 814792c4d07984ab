#include "tests/support/GameTest.h"

#include "core/StringTables.h"
#include "platform/Templates.h"
#include "tests/support/AllocatedBytes.h"

#include <QTemporaryFile>
#include <QtQuick/private/qquickwindow_p.h>

namespace Code {

GameTest::GameTest()
{
    Log::SetPrinting(qEnvironmentVariableIsSet("LAMPLIGHT_LOG"));
    // At noon: else who skips an hour late in the evening is greeted with the next day's gift.
    loop.MoveClock(Seconds(loop.Now().time().secsTo(QTime(12, 0))));
    BeginAnew();
}

GameTest::~GameTest()
{
    game.reset();
    StringTables::Shared().Select("ru");
    Log::SetPrinting(true);
    Log::SetFilter(LogLevel::Info);
}

void GameTest::BeginAnew()
{
    game.reset();
    game.emplace().Journey().SetPatience(3min);
    game->Journey().SavePicturesTo(qEnvironmentVariable("LAMPLIGHT_PICTURES"));
    game->Open();
}

void GameTest::BeginAnew(const QByteArray& settings)
{
    QTemporaryFile file;
    ASSERT_TRUE(file.open() && file.write(settings) > 0 && file.flush());
    qputenv("LAMPLIGHT_SETTINGS", file.fileName().toUtf8());
    BeginAnew();
    qunsetenv("LAMPLIGHT_SETTINGS");
}

bool GameTest::Play(const QString& steps)
{
    const auto played = game->Journey().Play(steps);
    EXPECT_NO_THROW(Wait(played));
    // The clock runs ahead of the drawing: whoever looks where something is finds all of it in its place.
    QQuickWindowPrivate::get(&game->Running().Window())->polishItems();
    return !played.IsFailed();
}

size_t GameTest::Memory()
{
    Get<Templates>().Engine().collectGarbage();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    game->Running().Window().grabWindow(); // else the last picture may still be drawn, or not
    return AllocatedBytes();
}

} // namespace Code
