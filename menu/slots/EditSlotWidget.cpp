#include "menu/slots/EditSlotWidget.h"

#include "menu/cards/StoryCardData.h"

namespace Code {

void EditSlotWidget::SetViewModel(std::shared_ptr<SlotViewModel> viewModel, const StoryCardData* storyCardData)
{
    _viewModel = std::move(viewModel);
    emit viewModelChanged();
    if (storyCardData)
        SetChapterText(storyCardData->NextChapterSeasonAndChapterProgressText);
}

void EditSlotWidget::SetChapterText(const QString& chapterText)
{
    _chapterText = chapterText;
    emit chapterChanged();
}

void EditSlotWidget::save(const QString& name, const QString& description)
{
    if (std::exchange(_isSaving, true))
        return;
    emit saving();
    _viewModel->SlotName = name;
    _viewModel->SlotDescription = description;
    OnSlotEdited(*this, _viewModel);
}

} // namespace Code
