/*
 * Shows one outfit out of a list and lets the player step through it in a circle. New lists and
 * steps both end in Move, which draws the current model and emits the signal that makes QML read
 * count, name and origin again.
 */
#include "features/fortune_wheel/ui/FortuneOutfitView.h"

#include "outfits/ui/OutfitItemViewBuilder.h"
#include "outfits/ui/OutfitTexts.h"

namespace Code {

void FortuneOutfitView::SetOutfits(std::vector<Shared<CharacterOutfitModel>> models)
{
    // Read before _models is replaced, since the index belongs to the old list.
    const auto shown = GetCurrentModel();
    const auto same = std::ranges::find_if(models, [&](const auto& model) { return shown && model->Id == shown->Id; });
    _currentIndex = same == models.end() ? 0 : int(same - models.begin());
    _models = std::move(models);
    Move(0);
}

void FortuneOutfitView::Move(int by)
{
    if (!_models.empty()) {
        // Count() is added so that a step back can't give a negative remainder: with 3 outfits,
        // back from index 0 is (0 + 3 - 1) % 3 = 2.
        _currentIndex = (_currentIndex + Count() + by) % Count();
        OutfitItemViewBuilder::Create(*_compositeView).SetModel(*GetCurrentModel());
    }
    emit changed();
}

Shared<CharacterOutfitModel> FortuneOutfitView::GetCurrentModel() const
{
    return _models.empty() ? nullptr : _models[_currentIndex];
}

QString FortuneOutfitView::Name() const
{
    const auto model = GetCurrentModel();
    return model ? model->EntityName : QString();
}

QString FortuneOutfitView::Origin() const
{
    const auto model = GetCurrentModel();
    return model ? _texts->Origin(*model) : QString();
}

} // namespace Code
