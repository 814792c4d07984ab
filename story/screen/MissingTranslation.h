#pragma once

#include "platform/Container.h"
#include "platform/Task.h"
#include "ui/notices/MissingLocalizationWidget.h"

namespace Code {

class ChapterLanguages;
class ChaptersModelsStorage;
struct OpenStory;
class ILocalizationManager;
class ISlidesDtoService;
class IStoryScreen;
class TranslatedChaptersService;

// Tells the reader when a chapter doesn't exist in their language yet. The story waits until they have seen it.
class MissingTranslation
{
public:
    void Construct(const OpenStory& open, TranslatedChaptersService& translations, ISlidesDtoService& slides,
        ChapterLanguages& languages, ChaptersModelsStorage& chapters, ILocalizationManager& localization,
        IStoryScreen& story, MissingLocalizationWidget::Factory& notices);

    Task<> Tell();

private:
    // The language in which somebody who has chosen this one reads the chapter.
    Task<QString> FindLanguage(QString chosen);
    Task<QString> FindLanguageInBundles(QString chosen);

    const OpenStory* _open = nullptr;
    TranslatedChaptersService* _translations = nullptr;
    ISlidesDtoService* _slides = nullptr;
    ChapterLanguages* _languages = nullptr;
    ChaptersModelsStorage* _chapters = nullptr;
    ILocalizationManager* _localization = nullptr;
    IStoryScreen* _story = nullptr;
    MissingLocalizationWidget::Factory* _notices = nullptr;
};

} // namespace Code
