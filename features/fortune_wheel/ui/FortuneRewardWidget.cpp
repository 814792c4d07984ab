/*
 * Shows one reward at a time and turns the player's tap into the end of a task. Give stores the
 * reward with a new TaskSource and returns its task; Get and CloseAll both lead to Answer, which
 * finishes it. Hide only takes the widget out of sight and leaves a waiting task unfinished.
 */
#include "features/fortune_wheel/ui/FortuneRewardWidget.h"

#include "content/IMainAudioSource.h"

namespace Code {

Task<RewardAnswer> FortuneRewardWidget::Give(RewardItem reward)
{
    // True when the widget was hidden until now, so after Hide the next reward counts as the first
    // again.
    const bool isFirst = !std::exchange(_isShown, true);
    _reward = std::move(reward);
    _isTaken = false;
    _answer = TaskSource<RewardAnswer>();
    // Also called for currency: the empty list clears the outfit of an earlier reward, so that
    // Answer doesn't report its id.
    _outfitView->SetOutfits(_reward.OutfitModels);
    if (HasOutfits())
        _audio->PlayWheelOneShot(AudioClipType::RewardOutfit);
    else if (isFirst) // the next ones come with the sound of taking the one before
        _audio->PlayWheelOneShot(AudioClipType::Reward);
    emit changed();
    emit given();
    return _answer.GetTask();
}

void FortuneRewardWidget::Hide()
{
    _isShown = false;
    emit changed();
}

void FortuneRewardWidget::Get()
{
    _audio->PlayWheelOneShot(AudioClipType::Take);
    Answer(false);
}

void FortuneRewardWidget::Answer(bool isClosed)
{
    // Only the first tap counts for a reward. Give clears the flag together with setting up a new
    // source.
    if (std::exchange(_isTaken, true))
        return;
    emit changed();
    const auto outfit = _outfitView->GetCurrentModel();
    _answer.Finish(RewardAnswer{outfit ? outfit->Id : 0, isClosed});
}

QString FortuneRewardWidget::IconOf(FortuneSectorRewardType type)
{
    switch (type) {
    case FortuneSectorRewardType::Donut: return "donut";
    case FortuneSectorRewardType::Coffee: return "coffee";
    case FortuneSectorRewardType::Star: return "star";
    case FortuneSectorRewardType::Outfit:
    case FortuneSectorRewardType::Selection: return "costume";
    case FortuneSectorRewardType::Mixed: break;
    }
    return "gift";
}

int FortuneRewardWidget::Amount() const
{
    const bool isCurrency = _reward.RewardType != FortuneSectorRewardType::Outfit &&
                            _reward.RewardType != FortuneSectorRewardType::Selection;
    return isCurrency ? _reward.Count : 0;
}

bool FortuneRewardWidget::HasChoice() const
{
    // A selection of which just one model was found offers nothing to step through, so it is shown
    // without a choice.
    return _reward.RewardType == FortuneSectorRewardType::Selection && _reward.OutfitModels.size() > 1;
}

} // namespace Code
