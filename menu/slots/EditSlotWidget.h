#pragma once

#include "save/SlotViewModel.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

struct StoryCardData;

// Asks for the name of a save slot, and for a few words about it.
class EditSlotWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(QString name MEMBER _name NOTIFY viewModelChanged)
    Q_PROPERTY(QString description MEMBER _description NOTIFY viewModelChanged)
    Q_PROPERTY(QString chapter MEMBER _chapterText NOTIFY chapterChanged)
    Q_PROPERTY(bool isSaving MEMBER _isSaving NOTIFY saving)
    Q_PROPERTY(int longestName MEMBER LongestName CONSTANT)
    Q_PROPERTY(int longestDescription MEMBER LongestDescription CONSTANT)
    QML_NAMED_ELEMENT(EditSlotWidgetBehaviour)
public:
    struct Factory : UIFactory<EditSlotWidget>
    {
    };

    // What was typed is in the slot's view model, and has to be saved.
    Event<EditSlotWidget&, std::shared_ptr<SlotViewModel>> OnSlotEdited;

    void SetViewModel(std::shared_ptr<SlotViewModel> viewModel, const StoryCardData* storyCardData);
    void SetChapterText(const QString& chapterText);

    Q_INVOKABLE void save(const QString& name, const QString& description);

signals:
    void viewModelChanged();
    void chapterChanged();
    void saving();

private:
    static constexpr int LongestName = 40, LongestDescription = 150;

    std::shared_ptr<SlotViewModel> _viewModel;
    QString _name; // as it was before the player changed it
    QString _description;
    QString _chapterText;
    bool _isSaving = false;
};

} // namespace Code
