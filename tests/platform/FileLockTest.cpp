#include "platform/FileLock.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Code;

// Power may go, or the process be killed, between the making of a file and its first byte.
TEST(FileLockTest, OnlyALivingOwnerHoldsIt)
{
    const QTemporaryDir folder;
    const auto path = folder.filePath("lock");
    ASSERT_TRUE(QFile(path).open(QFile::WriteOnly));
    auto first = TryLock(path);
    ASSERT_TRUE(first);
    EXPECT_FALSE(TryLock(path));
    first.reset();
    EXPECT_TRUE(TryLock(path));
}
