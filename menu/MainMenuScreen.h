#pragma once

#include "menu/MainMenuViewModel.h"
#include "menu/cards/StoryCardView.h"
#include "platform/Progress.h"
#include "platform/Task.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIScreen.h"

namespace Code {

class CatalogueLoader;
class ILocalizationManager;
class IMainAudioSource;
class ISettingsSaverService;
class StoryCardDataFactory;
class StoryViewService;

// The player's stories, under the counters of what they own.
class MainMenuScreen : public UIScreen
{
    Q_OBJECT
    QML_NAMED_ELEMENT(MainMenuScreenBehaviour)
    Q_PROPERTY(QList<QObject*> stories READ Views NOTIFY storiesChanged)
public:
    struct Factory : UIFactory<MainMenuScreen, MainMenuViewModel>
    {
    };

    ~MainMenuScreen() override { _generation.request_stop(); }
    void Construct(MainMenuViewModel viewModel, StoryCardDataFactory& storyCardDataFactory, CatalogueLoader& catalogue,
        ILocalizationManager& localizationManager, IMainAudioSource& mainAudioSource,
        ISettingsSaverService& settingsSaverService, StoryViewService& storyViewService);

    Q_INVOKABLE void open(int place);

    // Every card was built anew in the player's new language.
    Event<> LocaleChangeCompleted;

    // The steps of the start, in this order.
    Task<> InitViewModels(ContextProgress progress);
    Task<> Init(ContextProgress progress);

signals:
    void storiesChanged();

protected:
    void Awake() override;

private:
    Task<StoryCards> GenerateViewModelsAsync(ContextProgress progress, std::stop_token stop);
    Task<> ChangeLocalizationAsync();
    void ShowCards();
    QList<QObject*> Views() const;
    std::stop_token NextGeneration();

    StoryCardDataFactory* _storyCardDataFactory = nullptr;
    CatalogueLoader* _catalogue = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    IMainAudioSource* _mainAudioSource = nullptr;
    ISettingsSaverService* _settingsSaverService = nullptr;
    StoryViewService* _storyViewService = nullptr;
    Subscriptions _subscriptions;
    Stories _storyModels;
    StoryCards _cards;
    std::vector<std::unique_ptr<StoryCardView>> _views;
    std::stop_source _generation;
};

} // namespace Code
