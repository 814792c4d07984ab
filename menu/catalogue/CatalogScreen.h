/*
 * Ties the catalogue's page in QML to its services. QML calls the invokable methods and reads the
 * properties again on their signals; `stories` is one constant model, whose rows change instead.
 * The views in `_cards` own what that model points to, and `_tags` groups the same cards by name.
 */
#pragma once

#include "menu/catalogue/CatalogService.h"
#include "menu/catalogue/StoryListModel.h"
#include "platform/Behaviour.h"
#include "platform/CanvasGroup.h"

namespace Code {

class StoryViewService;

// All stories, by their tags and by their names.
class CatalogScreen : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(QStringList tags READ Tags NOTIFY tagsChanged)
    Q_PROPERTY(int currentTag MEMBER _currentTag NOTIFY tagChosen)
    Q_PROPERTY(bool isSearching MEMBER _isSearching NOTIFY searching)
    Q_PROPERTY(QAbstractListModel* stories READ Stories CONSTANT)
    QML_NAMED_ELEMENT(CatalogScreenBehaviour)
public:
    Event<> OnBackClicked;

    void Construct(CatalogService& catalogService, StoryViewService& storyViewService,
        const ILocalizationManager& localizationManager);

    // Shows these stories, and nothing of the former ones. The tag stays, if there still is one of that name.
    void Show(const StoryCards& cards);
    void SetShown(bool isShown);

    Q_INVOKABLE void back() { OnBackClicked(); }
    Q_INVOKABLE void selectTag(int place);
    // `place` is a row of `stories` as it is now, not a place in the whole catalogue.
    Q_INVOKABLE void open(int place);
    Q_INVOKABLE void startSearch();
    Q_INVOKABLE void search(const QString& text);
    Q_INVOKABLE void endSearch();

signals:
    void tagsChanged();
    void tagChosen();
    void searching();

protected:
    void Awake() override;

private:
    QStringList Tags() const;
    QAbstractListModel* Stories() { return &_stories; }
    void ShowStories();

    CatalogService* _catalogService = nullptr;
    StoryViewService* _storyViewService = nullptr;
    const ILocalizationManager* _localizationManager = nullptr;
    CanvasGroup* _canvasGroup = nullptr;

    // Declared before `_stories`, so that the views outlive the list that points to them.
    StoryCardViews _cards;
    std::vector<CatalogTag> _tags;
    // A place in `_tags`. ShowStories throws if it is out of range while no search runs.
    int _currentTag = 0;
    bool _isSearching = false;
    QString _searchText;
    StoryListModel _stories;
    Subscription _localeChanges;
};

} // namespace Code
