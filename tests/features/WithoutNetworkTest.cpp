/*
 * Checks that with the server stopped, changing the renewal, sending a promo code and deleting
 * from the settings each tell the player that nothing has changed, and that the first two leave
 * their screen as it was.
 */
#include "tests/support/GameTest.h"

namespace Code {

using WithoutNetworkTest = GameTest;

TEST_F(WithoutNetworkTest, WhatHasNeverLeftTheDeviceIsToldSo)
{
    const QString told = "see Нет связи\nsee До сервера не дозваться, и сейчас ничего не изменилось. Попробуйте, "
                         "когда связь вернётся.\ntap Понятно\n";
    ASSERT_TRUE(
        Play(ComeIn + "server premium 50000\naway 1\nwait 5\nmenu\ntap Профиль\ntap subscription\nsee changeRenewal\n"
                      "server stop\n"));
    EXPECT_TRUE(Play("tap changeRenewal\ntap continue\n" + told + "see Отменить подписку\ntap wayOut\n"));
    EXPECT_TRUE(Play("tap code\ntype GIFT\ntap sendCode\n" + told + "see GIFT\n"));
    EXPECT_TRUE(Play("tap wayOut\ntap settings\ntap delete\ntap primary\n" + told));
}

} // namespace Code
