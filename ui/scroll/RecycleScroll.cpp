/*
 * Shows a long list with few items by moving those that left the view to the rows that came into
 * it. SetData measures every row into the height cache, which fixes the content's height and each
 * row's place. Scrolling and changes of height only set a flag, and LateUpdate then runs Refresh,
 * so several changes in a frame cost one pass. Refresh parks what is out of view in `_idle`, from
 * where Place takes it back through Get before anything new is created.
 */
#include "ui/scroll/RecycleScroll.h"

#include <QQmlContext>

namespace Code {

namespace {

// Out of sight, but ready: a row that was hidden would be laid out anew.
constexpr double Parked = -9999;

QEasingCurve Gently()
{
    QEasingCurve curve;
    // Slow at both ends: a quarter of the time makes 0.15625 of the way, half of it makes 0.5.
    curve.setCustomType([](double part) { return part * part * (3 - 2 * part); });
    return curve;
}

} // namespace

void RecycleScroll::Awake()
{
    const auto look = [this] { _needsRefresh = true; };
    connect(_scrollRect, &QQuickFlickable::contentYChanged, this, look);
    connect(_scrollRect, &QQuickItem::heightChanged, this, look);
}

void RecycleScroll::SetData(const IRecycleScrollDataSource& dataSource)
{
    _scrolling.Kill();
    // Active rows are known by index alone, so Refresh would take a row of the old list for the
    // same index in the new one and not set it up again.
    ReturnAll();
    _dataSource = &dataSource;
    _heightCache.Build(dataSource.GetItemCount(), [&](int index) {
        const auto known = dataSource.GetItemHeight(index);
        const auto measure = [&] {
            return _measurer->SizeOf(dataSource.GetItemText(index), _measurer->width()).height();
        };
        return std::ceil(known ? *known : measure()) + _itemHeightPadding;
    });
    _scrollRect->setContentHeight(_heightCache.TotalHeight());
    ScrollTo(_heightCache.Count() - 1, false);
}

double RecycleScroll::OffsetOf(int index) const
{
    const double range = std::max(0., _heightCache.TotalHeight() - _scrollRect->height());
    // In a view 500 high with 3000 of content, a bottom at 1200 gives 700, and one at 300 gives 0.
    // A negative index, which SetData passes for an empty list, means the end.
    return index < 0 ? range : std::clamp(_heightCache.GetBottom(index) - _scrollRect->height(), 0., range);
}

void RecycleScroll::ScrollTo(int index, bool animated)
{
    _scrolling.Kill();
    if (!animated) {
        _scrollRect->setContentY(OffsetOf(index));
        return Refresh();
    }
    // The time doesn't depend on the distance: at a speed of 5 it is 0.2 seconds for one row or
    // for hundreds.
    _scrolling = Tween(
        _scrollRect->contentY(), OffsetOf(index), Seconds(1 / _animationSpeed),
        [this](double offset) { _scrollRect->setContentY(offset); }, Gently());
    _scrolling.Start(Life());
}

void RecycleScroll::LateUpdate()
{
    if (_needsRefresh)
        Refresh();
}

void RecycleScroll::Refresh()
{
    _needsRefresh = false;
    const int first = _heightCache.FindFirstVisible(_scrollRect->contentY());
    const int last = _heightCache.FindLastVisible(_scrollRect->contentY(), _scrollRect->height());
    // Rows are given up before others are placed, so that Place finds them in `_idle` within the
    // same pass.
    std::erase_if(_activeItems, [&](const auto& active) {
        const auto [index, item] = active;
        const bool isGone = index < first || index > last;
        if (isGone) {
            item->setY(Parked);
            _idle.push_back(item);
        }
        return isGone;
    });
    for (int index = first; index <= last; ++index)
        if (!_activeItems.contains(index))
            Place(index);
}

void RecycleScroll::Place(int index)
{
    auto& item = Get();
    item.setWidth(_scrollRect->width());
    item.setHeight(_heightCache.GetHeight(index));
    item.setY(_heightCache.GetTop(index));
    _dataSource->SetupItem(index, item);
    _activeItems[index] = &item;
}

void RecycleScroll::ReturnAll()
{
    for (auto* item : std::exchange(_activeItems, {}) | std::views::values) {
        item->setY(Parked);
        _idle.push_back(item);
    }
}

RecycleScrollItem& RecycleScroll::Get()
{
    if (!_idle.empty()) {
        auto* oldest = _idle.front();
        _idle.pop_front();
        return *oldest;
    }
    auto* item = qobject_cast<RecycleScrollItem*>(_itemTemplate->beginCreate(qmlContext(_itemTemplate)));
    if (!item)
        throw std::runtime_error("the template of a list's rows is no RecycleScrollItem");
    // Parents are set before completeCreate, so that the row already has its place in the list
    // when its completion runs.
    item->setParent(this);
    item->setParentItem(_scrollRect->contentItem());
    _itemTemplate->completeCreate();
    return *item;
}

} // namespace Code
