#pragma once

#include "menu/description/CoffeeWidget.h"
#include "menu/description/RestartProgressWidget.h"
#include "menu/description/StoryDetailsView.h"
#include "menu/slots/SlotViewsController.h"
#include "menu/slots/SlotsContentToggleButton.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/screens/UIScreen.h"

namespace Code {

class ChapterContents;
class ChaptersModelsStorage;
class IAssetBundleService;
class IOutfitContainerService;
class PlayerReturns;
class StoryBanners;
class StoryCardDataFactory;
class StoryEntrance;
class StoryRestart;
struct StoryBundlesManifest;

// A story's own page: its save slots, its details, and the way into it. It stands at once with what the card knows, and
// fills as the rest comes.
class FullDescriptionStoryView : public UIScreen
{
    Q_OBJECT
    Q_PROPERTY(Code::Button* _playButton MEMBER _playButton)
    Q_PROPERTY(Code::Button* _replayButton MEMBER _replayButton)
    Q_PROPERTY(Code::Button* _wardrobeButton MEMBER _wardrobeButton)
    Q_PROPERTY(Code::StoryDetailsView* _details MEMBER _details)
    Q_PROPERTY(Code::SlotViewsController* _slotViewsController MEMBER _slotViewsController)
    Q_PROPERTY(Code::SlotsContentToggleButton* _slotsContentButton MEMBER _slotsContentButton)
    Q_PROPERTY(Code::SimpleLoadingScreen* _loadingScreen MEMBER _loadingScreen)
    Q_PROPERTY(QString name READ Name NOTIFY shown)
    Q_PROPERTY(QStringList tags READ Tags NOTIFY shown)
    Q_PROPERTY(QImage cardImage READ CardImage NOTIFY shown)
    Q_PROPERTY(QImage seasonImage READ SeasonImage NOTIFY shown)
    Q_PROPERTY(QImage headerImage READ HeaderImage NOTIFY shown)
    Q_PROPERTY(QString chapterOrder READ ChapterOrder NOTIFY shown)
    Q_PROPERTY(QString chapterLabel READ ChapterLabel NOTIFY shown)
    Q_PROPERTY(QString standing READ Standing NOTIFY shown)
    Q_PROPERTY(int coffeePrice MEMBER _coffeePrice NOTIFY shown) // of the next chapter
    // It offers another chapter, or for another price, than when the player opened it.
    Q_PROPERTY(bool isAnother MEMBER _isAnother NOTIFY shown)
    QML_NAMED_ELEMENT(FullDescriptionStoryViewBehaviour)
public:
    struct Factory : UIFactory<FullDescriptionStoryView, std::shared_ptr<StoryCardData>>
    {
        bool IsSingle() const override { return false; }
    };

    // The card of another save slot that was chosen.
    Event<std::shared_ptr<StoryCardData>> OnSlotChangedEvent;

    // The player looks at the page, for the first time or again: what has come out since?
    Event<> NewsWanted;

    void Construct(std::shared_ptr<StoryCardData> storyCardData, StoryCardDataFactory& storyCardDataFactory,
        StoryEntrance& entrance, StoryBanners& storyBanners, ILocalizationManager& localizationManager,
        ChaptersModelsStorage& chaptersModelsStorage, CoffeeWidget::Factory& coffeeWidgetFactory,
        RestartProgressWidget::Factory& restartWidgetFactory, StoryRestart& storyRestart,
        const AppSettingsConfig& appSettingsConfig, IOutfitContainerService& outfits, IAssetBundleService& bundles,
        ChapterContents& contents, PlayerReturns& returns);
    // The menu has made its cards anew, in another language or with what has come out. The page takes the one of its
    // story and slot.
    void Follow(const StoryCards& cards);
    // The story's new card, perhaps of another save slot.
    void Show(std::shared_ptr<StoryCardData> card);

signals:
    void shown();

protected:
    void Awake() override;
    void Start() override;
    void OnDestroy() override;

private:
    QString Name() const { return _storyCardData->StoryName; }
    QStringList Tags() const;
    QImage CardImage() const { return _cardBanner.Image(); }
    QImage SeasonImage() const { return _art ? _art->banner : QImage(); }
    QImage HeaderImage() const { return _art && !_art->title.isNull() ? _art->title : _cardTitle.Image(); }
    QString ChapterOrder() const;
    QString ChapterLabel() const;
    QString Standing() const; // what stands in the place of Play; empty when the story can be read
    bool HasChapter() const;
    bool HasSaves() const;

    void AskAnew();
    Task<> FillAsync();
    Task<> OnDataRefreshedAsync(SlotViewsController::DataRefreshType type);
    Task<> LookAhead();
    Task<> FindPublishedChapters();
    bool IsAwaited() const; // the next chapter can't be read yet
    Task<> LoadArt(Shared<ISeasonModel> season, std::stop_token stop);

    Task<> OnPlay();
    Task<> OpenStoryAsync(Shared<ChapterModel> chapter);
    bool IsBegun(int chapterId) const;
    Task<bool> HasCoffee();

    Task<> OnWardrobe();
    bool IsActiveWardrobeButton() const;

    Task<> OnReplay();
    // Begins again from the given chapter, or without one the whole story.
    Task<> RestartAsync(
        std::shared_ptr<StoryCardData> card, Shared<ChapterModel> chapter, Shared<ChapterModel> beginning);

    std::shared_ptr<StoryCardData> _storyCardData;
    int _coffeePrice = 0;
    bool _isAnother = false;
    StoryCardDataFactory* _storyCardDataFactory = nullptr;
    StoryEntrance* _entrance = nullptr;
    StoryBanners* _storyBanners = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    ChaptersModelsStorage* _chaptersModelsStorage = nullptr;
    CoffeeWidget::Factory* _coffeeWidgetFactory = nullptr;
    RestartProgressWidget::Factory* _restartWidgetFactory = nullptr;
    StoryRestart* _storyRestart = nullptr;
    const AppSettingsConfig* _appSettingsConfig = nullptr;
    IOutfitContainerService* _outfits = nullptr;
    ChapterContents* _contents = nullptr;
    IAssetBundleService* _bundles = nullptr;
    PlayerReturns* _returns = nullptr;

    Button* _playButton = nullptr;
    Button* _replayButton = nullptr;
    Button* _wardrobeButton = nullptr;
    StoryDetailsView* _details = nullptr;
    SlotViewsController* _slotViewsController = nullptr;
    SlotsContentToggleButton* _slotsContentButton = nullptr;
    SimpleLoadingScreen* _loadingScreen = nullptr;
    struct Art
    {
        Shared<ISeasonModel> season;
        QImage banner{}, title{};
    };
    std::optional<Art> _art;
    Shared<StoryBundlesManifest> _published; // null until it is known, and when content comes as single files
    Ref<RestartProgressWidget> _restartWidget;
    Subscriptions _restarts;
    Subscriptions _subscriptions;
    KeptPicture _cardBanner, _cardTitle;
    Routine _loadingArt;
};

} // namespace Code
