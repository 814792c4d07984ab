/*
 * Turns sections of cards into lists and labels for a template, and tells it which stretch of the
 * view the window shows. Labels are also renewed by themselves when the texts change, without
 * touching the cards.
 */
#include "outfits/ui/OutfitCollectionView.h"

#include "outfits/ui/OutfitTexts.h"

#include <QQuickWindow>

namespace Code {

namespace {

constexpr double Step = 240; // what is seen changes in steps of this size, not at every moment of scrolling

} // namespace

void OutfitCollectionView::Awake()
{
    _changes = _texts->Changed.Subscribe([this] { SetLabels(); });
}

void OutfitCollectionView::Show(std::vector<Section> sections)
{
    QStringList names;
    for (const auto& section : sections)
        for (const auto* card : section.Cards)
            names << card->Name();
    // Names are compared, too, because the same card may have got another one. When both are
    // equal, no signal is sent.
    if (sections == _shown && names == _names)
        return;
    _names = names;
    _shown = std::move(sections);
    _sections.clear();
    for (const auto& section : _shown) {
        QVariantList cards;
        for (auto* card : section.Cards)
            cards << QVariant::fromValue(card);
        _sections << QVariant(cards);
    }
    SetLabels();
    emit changed();
}

void OutfitCollectionView::SetLabels()
{
    _labels.clear();
    for (const auto& section : _shown)
        _labels << _texts->SectionName(section.StoryId);
    emit labelsChanged();
}

void OutfitCollectionView::LateUpdate()
{
    if (!window())
        return;
    const double top = mapFromScene({0, 0}).y(), bottom = mapFromScene({0, double(window()->height())}).y();
    // One step is added at either end. With the window showing 500 to 1300, from is (2 - 1) * 240
    // = 240 and to is (6 + 1) * 240 = 1680.
    const double from = (std::floor(top / Step) - 1) * Step, to = (std::ceil(bottom / Step) + 1) * Step;
    if (from == _seenFrom && to == _seenTo)
        return;
    _seenFrom = from;
    _seenTo = to;
    emit seenChanged();
}

} // namespace Code
