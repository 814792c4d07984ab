/*
 * Checks that an emoji, two UTF-16 units, leaves no half behind 59 letters.
 */
#include "builder/common/FileNames.h"

#include <gtest/gtest.h>

using namespace Code;

TEST(FileNamesTest, ALongNameEndsWithAWholeCharacter)
{
    const QString letters(59, 'a');
    EXPECT_EQ(FileNames::Latinise(letters + u"\U0001F600"_qs), letters);
}
