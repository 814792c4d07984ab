/*
 * Builds a table of named openers that each show the fortune wheel in one state. All start from
 * the same helper, which creates a wheel and fills it with sample numbers; a second helper adds a
 * finished turn. No wheel is created until an opener is called.
 */
#include "gallery/GalleryWheel.h"

#include "features/fortune_wheel/IFortuneWheelView.h"
#include "platform/Container.h"

namespace Code {

std::map<QString, std::function<void()>> WheelScreens(Container& app, const QImage& people)
{
    // The openers outlive this call: they hold `app` by reference, so it has to outlive them,
    // while the picture is copied into them.
    const auto open = [&app, people](int outfitsLeft = 4) -> IFortuneWheelView& {
        auto& wheel = app.Get<FortuneWheelViewFactory>().Create();
        wheel.ShowControls({.SpinOnce = true,
            .Spin5Times = true,
            .PriceOne = 10,
            .PriceFive = 45,
            .Exit = true,
            .AddMore = true,
            .Info = true});
        wheel.ShowDonuts(128);
        wheel.ShowCharacters(people);
        // By default four entries that share one empty model. With 0 the list is empty and the
        // flag is true, as for wheel_all_won.
        wheel.ShowBox(std::vector(outfitsLeft, std::make_shared<const CharacterOutfitModel>()), outfitsLeft == 0);
        // The bar gets a value only while outfits are left.
        wheel.ShowRageBar(outfitsLeft > 0 ? std::optional(42) : std::nullopt);
        return wheel;
    };
    const auto openWon = [open]() -> IFortuneWheelView& {
        auto& wheel = open();
        wheel.ShowControls({.AddMore = true});
        // With 0s the turn to sector 4 takes no time, so the wheel is seen as after a win.
        Forget(wheel.Turn({{.RewardType = FortuneSectorRewardType::Donut, .Sector = 4}}, 0s));
        return wheel;
    };
    // wheel_free calls ShowControls() a second time, after open() has set the paid controls.
    return {
        {"wheel_free", [=] { open().ShowControls({.SpinOnce = true, .IsFree = true, .Exit = true, .Info = true}); }},
        {"wheel_paid", [=] { open(); }},
        {"wheel_all_won", [=] { open(0); }},
        {"wheel_won", [=] { openWon(); }},
        {"wheel_reward", [=] { Forget(openWon().GiveReward({FortuneSectorRewardType::Donut, 20})); }},
        {"wheel_mark", [=] { Forget(open().AnnounceMark(FortuneRageMarks.front())); }},
    };
}

} // namespace Code
