#pragma once

#include "platform/Container.h"
#include "platform/Task.h"
#include "ui/notices/MissingLocalizationWidget.h"

namespace Code {

class ChaptersModelsStorage;
struct OpenStory;
class ILocalizationManager;
class IStoryScreen;
class TranslatedChaptersService;

// Tells the reader when a chapter doesn't exist in their language yet. The story waits until they have seen it.
class MissingTranslation : public IDisposable
{
public:
    ~MissingTranslation() override { Dispose(); }
    void Construct(const OpenStory& open, TranslatedChaptersService& translations, ChaptersModelsStorage& chapters,
        ILocalizationManager& localization, IStoryScreen& story, MissingLocalizationWidget::Factory& notices);
    void Dispose() override { _life.request_stop(); }
    std::stop_token Life() const { return _life.get_token(); }

    Task<> Tell();

private:
    const OpenStory* _open = nullptr;
    TranslatedChaptersService* _translations = nullptr;
    ChaptersModelsStorage* _chapters = nullptr;
    ILocalizationManager* _localization = nullptr;
    IStoryScreen* _story = nullptr;
    MissingLocalizationWidget::Factory* _notices = nullptr;
    std::stop_source _life;
};

} // namespace Code
