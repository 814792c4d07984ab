/*
 * Checks that the path set for compiled QML belongs to the program's file as it stands: an
 * unchanged file keeps it, and a changed one gets another while what was compiled before is gone.
 */
#include "platform/TemplateCache.h"
#include "platform/Files.h"

#include <QDir>
#include <QTemporaryDir>

#include <gmock/gmock.h>

using namespace Code;

TEST(TemplateCacheTest, NoBuildUsesWhatAnotherHasCompiled)
{
    const QTemporaryDir folder;
    qputenv("XDG_CACHE_HOME", folder.path().toUtf8());
    const auto program = folder.filePath("program");
    const auto place = [&] {
        KeepTemplatesOfBuild(program);
        return qEnvironmentVariable("QML_DISK_CACHE_PATH");
    };
    WriteFile(program, "1");
    const auto first = place(), compiled = first + "/Button.qmlc";
    QDir().mkpath(first);
    WriteFile(compiled, "");
    EXPECT_EQ(place(), first);
    EXPECT_TRUE(QFile::exists(compiled));

    // The new content also has another length, so the files differ even if both are written within
    // one tick of the clock.
    WriteFile(program, "23");
    EXPECT_NE(place(), first);
    EXPECT_FALSE(QFile::exists(compiled));
}
