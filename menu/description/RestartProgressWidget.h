#pragma once

#include "menu/description/RestartPanel.h"
#include "story/model/ChapterModel.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

class ILocalizationManager;

// Asks from where a story is to begin again: from its start, from the start of the present chapter, or of one before.
class RestartProgressWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(QString currentChapter READ CurrentChapter CONSTANT) // empty before the first
    Q_PROPERTY(QStringList chapters READ ChapterOptions CONSTANT)
    Q_PROPERTY(QList<Code::RestartPanel*> _panels MEMBER _panels)
    QML_NAMED_ELEMENT(RestartProgressWidgetBehaviour)
public:
    // The chapters that the player has begun, the present one last.
    struct Factory : UIFactory<RestartProgressWidget, Chapters>
    {
    };

    Event<> ResetStoryEvent;
    Event<Shared<ChapterModel>> ResetToChapterEvent;

    void Construct(Chapters chapters, const ILocalizationManager& localizationManager);

    // Shows one of the panels: first come the ways to begin again, then a question for each of them.
    Q_INVOKABLE void switchPanel(int index);
    // Tells which chapter was chosen for the last question.
    Q_INVOKABLE void setNumberChapter(int chapter);
    Q_INVOKABLE void resetStory();
    Q_INVOKABLE void resetChapter();
    Q_INVOKABLE void resetToChapter(int chapter);

protected:
    void Awake() override;

private:
    QString CurrentChapter() const;
    QStringList ChapterOptions() const;
    void AskAbout(const ChapterModel& chapter, RestartPanel& panel) const;

    Chapters _chapters;
    QList<RestartPanel*> _panels;
    const ILocalizationManager* _localizationManager = nullptr;
};

} // namespace Code
