#pragma once

#include "menu/description/RestartPanel.h"
#include "platform/Routine.h"
#include "story/model/ChapterModel.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

class ILocalizationManager;
enum class RestartStoryType;

// Asks from where a story is to begin again: from its start, from the start of the present chapter, or of one before.
class RestartProgressWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(QString currentChapter READ CurrentChapter NOTIFY changed) // empty before the first
    Q_PROPERTY(QStringList chapters READ ChapterOptions CONSTANT)
    Q_PROPERTY(QList<Code::RestartPanel*> _panels MEMBER _panels)
    QML_NAMED_ELEMENT(RestartProgressWidgetBehaviour)
public:
    // What begins when the player goes back to a chapter: the studio may have split it, or put another one before it.
    using FindBeginning = std::function<Task<Shared<ChapterModel>>(Shared<ChapterModel>)>;
    // The chapters that the player has begun, the present one last.
    struct Factory : UIFactory<RestartProgressWidget, Chapters, FindBeginning>
    {
    };

    Event<> ResetStoryEvent;
    // Back to that chapter; the other one is what the player was told will begin.
    Event<Shared<ChapterModel>, Shared<ChapterModel>> ResetToChapterEvent;

    void Construct(Chapters chapters, FindBeginning findBeginning, const ILocalizationManager& localizationManager);

    // Shows one of the panels: first come the ways to begin again, then a question for each of them.
    Q_INVOKABLE void switchPanel(int index);
    // Tells which chapter was chosen for the last question.
    Q_INVOKABLE void setNumberChapter(int chapter);
    Q_INVOKABLE void resetStory();
    Q_INVOKABLE void resetChapter();
    Q_INVOKABLE void resetToChapter(int chapter);

signals:
    void changed();

protected:
    void Awake() override;

private:
    QString CurrentChapter() const;
    QStringList ChapterOptions() const;
    Task<> AskAbout(int chapter, RestartPanel& panel, std::stop_token stop);
    void Reset(int chapter, RestartStoryType type);

    Chapters _chapters;
    Chapters _beginnings; // by chapter, as far as it is known what would begin
    FindBeginning _findBeginning;
    QList<RestartPanel*> _panels;
    const ILocalizationManager* _localizationManager = nullptr;
    Routine _choosing;
};

} // namespace Code
