#include "menu/slots/EditSlotWidget.h"

#include "menu/cards/StoryCardData.h"

namespace Code {

void EditSlotWidget::SetViewModel(std::shared_ptr<SlotViewModel> viewModel, const StoryCardData* storyCardData)
{
    _viewModel = std::move(viewModel);
    _name = _viewModel->SlotName;
    _description = _viewModel->SlotDescription;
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
    // A text that the player has left as it was may have been changed elsewhere since, so the saved one stays.
    const auto& saved = *_viewModel->StoryModel->GameData->slotMetaData;
    const auto edited = std::make_shared<SlotViewModel>(*_viewModel);
    const auto isAsBefore = [](const QString& now, const QString& before) {
        return now.simplified() == before.simplified(); // lines and blanks look alike in a field
    };
    edited->SlotName = isAsBefore(name, _name) ? saved.Name : name.left(LongestName);
    edited->SlotDescription =
        isAsBefore(description, _description) ? saved.Description : description.left(LongestDescription);
    OnSlotEdited(*this, edited);
}

} // namespace Code
