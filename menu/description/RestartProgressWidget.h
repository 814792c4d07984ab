#pragma once

#include "story/model/ChapterModel.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

class ILocalizationManager;

// Asks from where a story is to begin again: from its start, from the start of the present chapter, or of one before.
class RestartProgressWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(QString currentChapter READ CurrentChapter CONSTANT)
    Q_PROPERTY(QStringList chapters READ ChapterOptions CONSTANT)
    QML_NAMED_ELEMENT(RestartProgressWidgetBehaviour)
public:
    // The chapters that the player has reached, the present one last.
    struct Factory : UIFactory<RestartProgressWidget, Chapters>
    {
    };

    Event<> ResetStoryEvent;
    Event<Shared<ChapterModel>> ResetToChapterEvent;

    void Construct(Chapters chapters, const ILocalizationManager& localizationManager);

    // What will be forgotten.
    Q_INVOKABLE QString confirmation(int chapter) const;
    Q_INVOKABLE void resetStory();
    Q_INVOKABLE void resetChapter();
    Q_INVOKABLE void resetToChapter(int chapter);

private:
    QString CurrentChapter() const;
    QStringList ChapterOptions() const;

    Chapters _chapters;
    const ILocalizationManager* _localizationManager = nullptr;
};

} // namespace Code
