/*
 * Keeps a copy of what the wardrobe's current panel shows and passes the player's taps back to it.
 * Each OnChanged of the controller leads to Show, which refreshes the copy and then tells QML. The
 * methods called from QML change nothing here themselves; they only hand on the request.
 */
#include "wardrobe/ui/WardrobePanelView.h"

#include "platform/Log.h"
#include "ui/parts/IconsService.h"
#include "wardrobe/panels/WardrobeController.h"

namespace Code {

void WardrobePanelView::Construct(WardrobeController& wardrobe, IconsService& iconsService)
{
    _wardrobe = &wardrobe;
    _icons = &iconsService;
}

void WardrobePanelView::Awake()
{
    // Construct has to come first, as _wardrobe is used at once. The direct Show picks up a
    // wardrobe that is already open, without waiting for a change.
    _changes = _wardrobe->OnChanged.Subscribe([this] { Show(); });
    Show();
}

// When the wardrobe closes, the panel leaves as it is.
void WardrobePanelView::Show()
{
    const auto* panel = _wardrobe->CurrentWardrobePanel();
    if (!panel)
        return;
    _piece = panel->Piece();
    _currentTab = int(panel->ButtonType());
    _hasFilter = _wardrobe->HasFilter();
    _isFiltered = _wardrobe->IsFiltered();

    QList<int> tabs, offered;
    for (const auto tab : _wardrobe->Tabs()) {
        tabs << int(tab);
        if (_wardrobe->IsButtonActive(tab))
            offered << int(tab);
    }
    // Compared before the old lists are replaced, so that tabsChanged is emitted only when a tab
    // has come, gone, moved or become available or unavailable. Stepping from piece to piece emits
    // just changed.
    const bool areOthers = tabs != _tabs || offered != _offered;
    _tabs = tabs;
    _offered = offered;
    if (areOthers)
        emit tabsChanged();
    emit changed();
}

QString WardrobePanelView::Thing() const
{
    // Piece 12 on tab 3 gives "3/12", so equal ids on different tabs stay apart. Without a model
    // the text is empty.
    return _piece.Model ? QString("%1/%2").arg(_currentTab).arg(_piece.Model->Id) : QString();
}

QString WardrobePanelView::PriceIcon() const
{
    // The wheel goes before the currency, which isn't looked at in that case. Any currency but
    // stars gets the donut.
    if (_piece.Offer == WardrobeOffer::Wheel)
        return _icons->GetStoryIcon(IconTypeEnum::Wheel);
    const bool isInStars = _piece.Currency == WardrobeCurrency::Star;
    return _icons->GetStoryIcon(isInStars ? IconTypeEnum::Star : IconTypeEnum::Donut);
}

void WardrobePanelView::selectTab(int tab)
{
    _wardrobe->SelectTab(WardrobeButtonType(tab));
}

void WardrobePanelView::next()
{
    // The panel is asked for anew at each tap and may be null; then the tap does nothing.
    if (auto* panel = _wardrobe->CurrentWardrobePanel())
        panel->GoToNextItem();
}

void WardrobePanelView::previous()
{
    if (auto* panel = _wardrobe->CurrentWardrobePanel())
        panel->GoToPreviousItem();
}

void WardrobePanelView::toggleFilter()
{
    _wardrobe->ToggleFilter();
}

void WardrobePanelView::confirm()
{
    if (auto* panel = _wardrobe->CurrentWardrobePanel())
        Forget(panel->Confirm());
}

} // namespace Code
