#pragma once

#include "menu/cards/StoryCardData.h"
#include "platform/Behaviour.h"
#include "platform/Routine.h"
#include "story/widgets/StoryStatsView.h"

namespace Code {

class ChapterLanguages;
class ChaptersModelsStorage;
class ILocalizationManager;
class TranslatedChaptersService;
struct AppSettingsConfig;

// What there is to know of a story: what it tells, whether it is finished and translated, and how its hero stands.
class StoryDetailsView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::StoryStatsView* _storyStatsView MEMBER _storyStatsView)
    Q_PROPERTY(QString description MEMBER _description NOTIFY shown)
    Q_PROPERTY(QString releaseStatus MEMBER _releaseStatus NOTIFY shown)
    Q_PROPERTY(bool isFinished MEMBER _isFinished NOTIFY shown)
    Q_PROPERTY(QString translation MEMBER _translation NOTIFY shown)
    QML_NAMED_ELEMENT(StoryDetailsViewBehaviour)
public:
    void Construct(ILocalizationManager& localizationManager, TranslatedChaptersService& translatedChaptersService,
        ChapterLanguages& chapterLanguages, ChaptersModelsStorage& chaptersModelsStorage,
        const AppSettingsConfig& appSettingsConfig);

    void Show(const StoryCardData& card);

signals:
    void shown();

private:
    void SetStoryStatus(const StoryCardData& card);
    void SetTranslation(const StoryCardData& card);
    Task<> CountTranslatedChapters(int storyId, QString locale, std::stop_token stop);
    Task<> FindLanguage(int chapterId, QString locale, std::stop_token stop);

    ILocalizationManager* _localizationManager = nullptr;
    TranslatedChaptersService* _translatedChaptersService = nullptr;
    ChapterLanguages* _chapterLanguages = nullptr;
    ChaptersModelsStorage* _chaptersModelsStorage = nullptr;
    const AppSettingsConfig* _appSettingsConfig = nullptr;

    StoryStatsView* _storyStatsView = nullptr;
    QString _description;
    QString _releaseStatus; // empty when the catalogue doesn't say
    bool _isFinished = false;
    QString _translation;                // empty while it isn't known
    std::pair<int, QString> _translated; // the chapter and the language of which it tells
    Routine _translating;
};

} // namespace Code
