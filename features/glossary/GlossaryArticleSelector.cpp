#include "features/glossary/GlossaryArticleSelector.h"

namespace Code {

namespace {

constexpr double LongestStep = 1. / 60; // with longer ones the spring would swing ever wider
constexpr double CardsAhead = 5;        // on either side, so that a quick finger finds their pictures there

} // namespace

void GlossaryArticleSelector::Awake()
{
    _subscriptions += _scrollRect->Began.Subscribe([this](const Drag&) { _lastScrollPosition = _position; });
    _subscriptions += _scrollRect->Moved.Subscribe([this](const Drag& drag) {
        if (_items.empty())
            return;
        MoveTo(std::clamp(_position - drag.by.x() / (_itemDistance * double(_items.size())), 0., 1.));
        OnScrollChange();
    });
}

QList<QObject*> GlossaryArticleSelector::Items() const
{
    QList<QObject*> items;
    for (const auto& item : _items)
        items << item.get();
    return items;
}

void GlossaryArticleSelector::SetArticles(GlossaryArticles articles)
{
    const auto former = std::exchange(_items, std::move(articles)); // they must live until the strip shows the new ones
    emit filled();
    if (former != _items)
        for (const auto& item : former)
            item->SetNear(false);
    if (_items.empty())
        return;
    _scrollVelocity = 0;
    select(0);
    MoveTo(PlaceOf(0));
}

void GlossaryArticleSelector::select(int index)
{
    _currentItemIndex = index;
    emit selected();
    SelectedGlossaryArticle(_items[index]->Article());
}

void GlossaryArticleSelector::MoveTo(double position)
{
    _position = position;
    emit moved();
}

// Chooses the article in the middle; if the finger is quick, the one that the strip is about to reach.
void GlossaryArticleSelector::OnScrollChange()
{
    const int count = int(_items.size());
    const double ahead = _position + _scrollVelocity / (_spring * 0.5);
    const int candidate = std::clamp(int(ahead * count), 0, count - 1);
    if (candidate != _currentItemIndex)
        select(candidate);
}

void GlossaryArticleSelector::Update()
{
    if (_items.empty())
        return;
    if (_scrollRect->IsDragging()) {
        _scrollVelocity = (_position - _lastScrollPosition) * _spring;
        _lastScrollPosition = _position;
        return;
    }
    for (double left = FrameLoop::Current().DeltaTime(); left > 1e-9; left -= LongestStep)
        Glide(std::min(left, LongestStep));
}

void GlossaryArticleSelector::LateUpdate()
{
    const double reach = width() / 2 / _itemDistance + CardsAhead, middle = _position * double(_items.size());
    for (double place = 0.5; const auto& item : _items)
        item->SetNear(std::abs(place++ - middle) < reach);
}

void GlossaryArticleSelector::Glide(double time)
{
    const double way = PlaceOf(_currentItemIndex) - _position;
    if (std::abs(way) < 1e-5 && std::abs(_scrollVelocity) < 1e-5)
        return;
    _scrollVelocity += way * _spring * time;
    _scrollVelocity -= _scrollVelocity * _drag * time;
    MoveTo(_position + _scrollVelocity * time);
}

} // namespace Code
