/*
 * Lists the stories of one tag or, during a search, those whose name contains the typed text. Show
 * sorts the cards into tags and keeps a view for each card; changes of tag, text or mode then go
 * through ShowStories, which picks the views for the list. Construct must come before Awake, which
 * subscribes to changes of the language.
 */
#include "menu/catalogue/CatalogScreen.h"

#include "menu/description/StoryViewService.h"
#include "platform/Text.h"

namespace Code {

void CatalogScreen::Construct(
    CatalogService& catalogService, StoryViewService& storyViewService, const ILocalizationManager& localizationManager)
{
    _catalogService = &catalogService;
    _storyViewService = &storyViewService;
    _localizationManager = &localizationManager;
}

void CatalogScreen::Awake()
{
    SetShown(false);
    // The search ends with the language: what was typed is no name in the other one.
    _localeChanges = _localizationManager->OnLocaleChanged.Subscribe([this](const QString&) { endSearch(); });
}

void CatalogScreen::Show(const StoryCards& cards)
{
    const auto tags = Tags();
    // The name is read before `_tags` is replaced, as the index alone means nothing in the new
    // list. value() also copes with the first call, when there are no tags yet.
    const auto tag = tags.value(_currentTag);
    _tags = _catalogService->GetStoryCardsMapped(cards);
    const auto same = std::ranges::find(_tags, tag, &CatalogTag::Name);
    // Place 0 always exists, as the service returns the tag for all stories even when there are no
    // cards.
    _currentTag = same == _tags.end() ? 0 : int(same - _tags.begin());

    const bool areSame = ShowNewer(_cards, cards);
    StoryCardViews former; // they must live until the list shows the new ones
    if (!areSame)
        former = std::exchange(_cards, ViewsOf(cards, *_localizationManager));
    ShowStories();
    // The same names in the same order leave the current tag at its place, so there is nothing to
    // tell.
    if (areSame && Tags() == tags)
        return;
    emit tagsChanged();
    emit tagChosen();
}

void CatalogScreen::SetShown(bool isShown)
{
    if (!isShown)
        endSearch();
    _canvasGroup->SetShown(isShown);
}

QStringList CatalogScreen::Tags() const
{
    QStringList names;
    for (const auto& tag : _tags)
        names << tag.Name;
    return names;
}

void CatalogScreen::selectTag(int place)
{
    // During a search the tag is only remembered; the list goes by the text until endSearch.
    _currentTag = place;
    ShowStories();
    emit tagChosen();
}

void CatalogScreen::open(int place)
{
    if (place < 0)
        return; // a new list has taken the row away under the finger
    _storyViewService->ShowStoryView(_stories.Story(place).Card());
}

void CatalogScreen::startSearch()
{
    if (std::exchange(_isSearching, true))
        return;
    emit searching();
    // This must follow the change of the flag, without which search() only stores the text.
    search("");
}

void CatalogScreen::search(const QString& text)
{
    _searchText = text;
    if (_isSearching)
        ShowStories();
}

void CatalogScreen::endSearch()
{
    if (!std::exchange(_isSearching, false))
        return;
    emit searching();
    ShowStories();
}

void CatalogScreen::ShowStories()
{
    // Tags are matched by the card object, not by the story's id, so `_tags` and `_cards` must be
    // made from the same cards, as in Show.
    const auto isShown = [this](const std::shared_ptr<StoryCardData>& card) {
        return _isSearching ? MarkupToPlain(card->StoryName).contains(_searchText, Qt::CaseInsensitive)
                            : std::ranges::count(_tags.at(_currentTag).Cards, card) > 0;
    };
    std::vector<StoryCardView*> stories;
    for (const auto& card : _cards)
        if (isShown(card->Card()))
            stories.push_back(card.get());
    _stories.Show(std::move(stories));
}

} // namespace Code
