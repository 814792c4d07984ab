#include "platform/SystemBrowser.h"

#include <QDesktopServices>
#include <QFile>
#include <QTemporaryDir>
#include <QTest>
#include <QUrl>

#include <gtest/gtest.h>

namespace Code {

TEST(SystemBrowserTest, NoticesThatThereIsNone)
{
    const QTemporaryDir folder;
    const auto install = [&](const QByteArray& script) {
        QFile opener(folder.filePath("xdg-open"));
        ASSERT_TRUE(opener.open(QFile::WriteOnly));
        opener.write("#!/bin/sh\n" + script);
        opener.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    };
    const auto path = qgetenv("PATH");
    qputenv("PATH", folder.path().toUtf8() + ":" + path);
    SystemBrowser browser;
    int missing = 0;
    const auto failures = browser.Missing.Subscribe([&] { ++missing; });
    const auto opened = folder.filePath("opened");

    install("echo \"$1\" > " + opened.toUtf8());
    EXPECT_TRUE(QDesktopServices::openUrl(QUrl("https://game.test/shop/?uid=7")));
    EXPECT_TRUE(QTest::qWaitFor([&] { return QFile(opened).size() > 0; }));
    EXPECT_EQ(missing, 0);
    QFile::remove(folder.filePath("xdg-open"));
    install("exit 3");
    EXPECT_TRUE(QDesktopServices::openUrl(QUrl("https://game.test/")));
    EXPECT_TRUE(QTest::qWaitFor([&] { return missing == 1; }));
    qputenv("PATH", path);
}

} // namespace Code
