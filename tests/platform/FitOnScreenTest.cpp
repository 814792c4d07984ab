#include "platform/FitOnScreen.h"

#include <gtest/gtest.h>

namespace Code {

TEST(FitOnScreenTest, AWindowOpensWholeAndInItsShape)
{
    struct
    {
        QSize wished, room, size;
    } const cases[] = {
        {{540, 960}, {1920, 1053}, {540, 960}},
        {{540, 960}, {540, 960}, {540, 960}},
        {{540, 960}, {1366, 768}, {397, 707}},
        {{1600, 900}, {1366, 768}, {1256, 707}},
    };
    for (const auto& [wished, room, size] : cases)
        EXPECT_EQ(FitOnScreen(wished, room), size) << room.height();
}

} // namespace Code
