/*
 * Passes what the wheel has to show on to its child behaviours, or keeps it for QML to read.
 */
#include "features/fortune_wheel/ui/FortuneWheelWidget.h"

namespace Code {

void FortuneWheelWidget::ShowBox(const std::vector<Shared<CharacterOutfitModel>>& outfits, bool areAllWon)
{
    // Set before the box, whose Set emits the signal for both.
    _areAllWon = areAllWon;
    Set(_box, outfits);
}

void FortuneWheelWidget::ShowRageBar(std::optional<int> spins)
{
    // The value goes in before the bar is announced; without spins the bar keeps its former one.
    if (spins)
        _rageView->RefreshRageBarValue(*spins);
    Set(_hasRageBar, spins.has_value());
}

Task<> FortuneWheelWidget::Turn(std::vector<FortuneWheelSectorData> prizes, Seconds duration)
{
    return _wheelAnimator->AnimateSpinAsync(std::move(prizes), duration);
}

void FortuneWheelWidget::HideReward()
{
    _rewardWidget->Hide();
    _wheelAnimator->ResetWheelView(); // its lights belonged to what was given
}

QVariantList FortuneWheelWidget::Sectors() const
{
    QVariantList sectors;
    for (const auto& [type, count] : FortuneWheelSectors)
        sectors << QVariantMap{{"icon", FortuneRewardWidget::IconOf(type)}, {"count", count}};
    return sectors;
}

} // namespace Code
