#pragma once

#include "menu/cards/StoryCardView.h"
#include "menu/categories/CategoryService.h"
#include "menu/posters/PosterModelDataSource.h"
#include "menu/posters/PosterScroller.h"
#include "platform/CanvasGroup.h"

namespace Code {

class ILocalizationManager;
class PosterModelStorage;
class StoryViewService;

// A row of the menu.
class CategoryView : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(QString name MEMBER Name CONSTANT)
    Q_PROPERTY(QList<QObject*> stories READ Stories NOTIFY storiesChanged)
public:
    explicit CategoryView(QString name) : Name(std::move(name)) {}

    const QString Name;
    const StoryCardView& Story(int place) const { return *_stories.at(place); }
    void Show(const StoryCards& cards, const ILocalizationManager& localization);

signals:
    void storiesChanged();

private:
    QList<QObject*> Stories() const;

    StoryCardViews _stories;
};

// What the menu opens on: the posters, and below them the stories by categories.
class CategoryScreen : public Behaviour
{
    Q_OBJECT
    QML_NAMED_ELEMENT(CategoryScreenBehaviour)
    Q_PROPERTY(CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(Code::PosterScroller* _posterScroller MEMBER _posterScroller)
    Q_PROPERTY(QObject* _categoryConfig MEMBER _categoryConfig)
    Q_PROPERTY(QList<QObject*> rows READ Rows NOTIFY rowsChanged)
public:
    CategoryScreen();

    Event<> OnOpenCatalogClicked;

    void Construct(CategoryService& categoryService, StoryViewService& storyViewService,
        PosterModelStorage& posterModelStorage, IAsyncSpriteCreateService& sprites,
        ILocalizationManager& localizationManager);

    // Those of the cards that the menu opens on. The others lie further down, or beside them.
    std::set<std::shared_ptr<StoryCardData>> SeenFirst(const StoryCards& cards) const;
    // Shows these stories, and nothing of the former ones.
    void Show(const StoryCards& cards);
    // Hidden, it lives on.
    void SetShown(bool isShown) { _canvasGroup->SetShown(isShown); }

    Q_INVOKABLE void open(int row, int place);
    Q_INVOKABLE void openCatalog() { OnOpenCatalogClicked(); }

signals:
    void rowsChanged();

protected:
    void Awake() override;

private:
    QList<QObject*> Rows() const;
    std::vector<Category> SortIntoRows(const StoryCards& cards) const;
    void ShowRows();
    Task<> ShowPosters();
    void FillScroller();
    int SortingOrder(const QString& category) const;

    CategoryService* _categoryService = nullptr;
    StoryViewService* _storyViewService = nullptr;
    PosterModelStorage* _posterModelStorage = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    CanvasGroup* _canvasGroup = nullptr;
    PosterScroller* _posterScroller = nullptr;
    QObject* _categoryConfig = nullptr;

    const unsigned _lot; // draws one order of the posters, for as long as the menu is open
    StoryCards _cards;
    std::vector<std::shared_ptr<CategoryView>> _rows;
    Posters _posters; // in their order
    PosterModelDataSource _dataSource;
    Subscriptions _subscriptions;
};

} // namespace Code
