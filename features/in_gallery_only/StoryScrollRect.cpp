/*
 * Moves a ring of cards by one number, _position, counted in cards. A drag changes it directly;
 * when the drag ends, a card is chosen and Update glides to it. Place derives each card's offset
 * and scale from _position, so it must run after every change. init has to come before any drag,
 * as Cell needs a first card.
 */
#include "features/in_gallery_only/StoryScrollRect.h"

namespace Code {

namespace {

constexpr double GlideSpeed = 0.75;
constexpr double LeastScale = 0.9;
constexpr double LeastSwipe = 0.05; // of a card

} // namespace

void StoryScrollRect::Awake()
{
    _drags += _dragArea->Began.Subscribe([this](const Drag&) {
        _glide.reset();
        _hasChanged = false;
    });
    _drags += _dragArea->Moved.Subscribe([this](const Drag& drag) {
        // Dragging to the right lowers the position: with cells 200 wide, 50 to the right is
        // -0.25.
        _position -= drag.by.x() / Cell();
        Place();
        _hasChanged |= CheckActive();
    });
    _drags += _dragArea->Ended.Subscribe([this](const Drag& drag) { OnEndDrag(drag); });
}

void StoryScrollRect::init()
{
    _cards.clear();
    for (auto* child : _dragArea->childItems())
        if (child->implicitWidth() >= 0 && !child->inherits("QQuickRepeater"))
            _cards.push_back(child);
    for (auto* card : _cards)
        card->setSize({AspectRatio * _dragArea->height(), _dragArea->height()});
    _dragArea->setEnabled(!_cards.empty());
    Place();
    emit activeChanged();
}

double StoryScrollRect::Distance(int card) const
{
    // The shorter way round: of 5 cards at position 0, card 4 is at -1, not at 4.
    return std::remainder(card - _position, double(Count()));
}

void StoryScrollRect::Place()
{
    for (int card = 0; card < Count(); ++card) {
        const double x = Distance(card) * Cell();
        _cards[card]->setX((_dragArea->width() - _cards[card]->width()) / 2 + x);
        _cards[card]->setScale(1 - (1 - LeastScale) * std::min(1.0, std::abs(x) / (_dragArea->width() / 2)));
    }
}

bool StoryScrollRect::CheckActive()
{
    int nearest = 0;
    for (int card = 1; card < Count(); ++card)
        if (std::abs(Distance(card)) < std::abs(Distance(nearest)))
            nearest = card;
    if (nearest == _active)
        return false;
    Activate(nearest);
    return true;
}

void StoryScrollRect::Activate(int card)
{
    _active = card;
    emit activeChanged();
    ChangeActiveWidgetAction(card);
}

void StoryScrollRect::OnEndDrag(const Drag& drag)
{
    const double way = drag.at.x() - drag.start.x();
    // A short, quick drag counts as a swipe only if it hasn't already made another card active;
    // otherwise it would skip one.
    const bool isSwipe = !_hasChanged && std::abs(way) > LeastSwipe * _cards.front()->width();
    // Adding Count() - 1 steps back without going negative: from card 0 of 5 to card 4.
    Activate(isSwipe ? (_active + (way < 0 ? 1 : Count() - 1)) % Count() : _active);
    _target = _position + Distance(_active);
    _glide = 0;
}

void StoryScrollRect::Update()
{
    if (!_glide)
        return;
    *_glide += FrameLoop::Current().DeltaTime() * GlideSpeed;
    // Each frame covers a share of the way that is left. At a share of 1 the card lands exactly.
    _position += (_target - _position) * std::min(1.0, *_glide);
    if (*_glide >= 1)
        _glide.reset();
    Place();
}

} // namespace Code
