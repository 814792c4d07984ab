/*
 * Moves an endless row of posters with a small ring of views. _position and _target count posters
 * without wrapping, and Wrap turns such a number into an index of the data source. A drag changes
 * _position directly, while a press, a swipe or the idle clock sets _target, towards which Update
 * glides. PlaceViews then moves the views and fills those whose number has changed. Initialize has
 * to come first, as it brings the data source and the count.
 */
#include "menu/posters/PosterScroller.h"

#include "platform/Layout.h"

namespace Code {

namespace {

constexpr double SnapSpeed = 10;
constexpr Seconds AutoScrollDelay = 7s;
constexpr double SwipeDistance = 50;  // pixels of the screen
constexpr double SwipeVelocity = 300; // the same in a second
constexpr double Arrived = 0.5;

} // namespace

void PosterScroller::Awake()
{
    _subscriptions += _dragArea->Began.Subscribe([this](const Drag&) { OnBeginDrag(); });
    _subscriptions += _dragArea->Moved.Subscribe([this](const Drag& drag) { OnDrag(drag); });
    _subscriptions += _dragArea->Ended.Subscribe([this](const Drag& drag) { OnEndDrag(drag); });
}

void PosterScroller::Initialize(IPosterScrollerDataSource& dataSource)
{
    _dataSource = &dataSource;
    const bool isSame = dataSource.Count() == std::exchange(_count, dataSource.Count());
    // Another count changes which poster a number stands for, so the old position would mean
    // nothing.
    if (!isSame) {
        _position = 0;
        _target.reset();
        _isDragging = false;
    }
    // Without a number, each view is filled again by PlaceViews even if it stays where it is.
    for (const auto& view : _views)
        view->Index.reset();
    MakeViews();
    PlaceViews();
    ShowInfo(_target.value_or(Centre()));
    emit countChanged();
    NoteInput();
}

// Makes enough views to cover the window wherever they stand, and a little ahead, so that pictures come before they are
// seen.
void PosterScroller::MakeViews()
{
    // The width can change before Initialize has brought a data source.
    if (!_dataSource)
        return;
    // At a width of 1920 and cells of 960 this is 1.25, rounded up to 2 on each side, so 5 views.
    // The total is always odd, which leaves one for the middle.
    const auto besides = size_t(std::max(1.0, std::ceil(width() / 2 / _cellWidth + 0.25)));
    const auto needed = 2 * besides + 1;
    if (_views.size() == needed)
        return;
    auto last = std::exchange(_views, std::vector<std::unique_ptr<PosterView>>(needed));
    for (auto& view : last) // whoever is still needed stays, with its picture
        if (view->Index && std::abs(*view->Index - Centre()) <= int(besides))
            ViewOf(*view->Index) = std::move(view);
    for (auto& view : _views)
        if (!view)
            view = std::make_unique<PosterView>();
    PlaceViews();
    emit viewsChanged();
}

std::unique_ptr<PosterView>& PosterScroller::ViewOf(int index)
{
    const int many = int(_views.size());
    // The remainder of a negative number is negative in C++: with 5 views, -1 gives -1, and adding
    // 5 leads to slot 4.
    return _views[(index % many + many) % many];
}

void PosterScroller::geometryChange(const QRectF& now, const QRectF& old)
{
    Behaviour::geometryChange(now, old);
    if (now.width() != old.width())
        MakeViews();
}

QList<QObject*> PosterScroller::Views() const
{
    QList<QObject*> views;
    for (const auto& view : _views)
        views << view.get();
    return views;
}

// Whichever view has left on one side takes the next poster on the other.
void PosterScroller::PlaceViews()
{
    // With 5 views and 3 in the middle, the numbers are 1 to 5. When 4 gets there, they are 2 to
    // 6, and 6 falls on the slot that 1 has left.
    const int many = int(_views.size()), first = Centre() - many / 2;
    for (int index = first; index < first + many; ++index) {
        auto& view = *ViewOf(index);
        view.SetX((index - _position) * _cellWidth);
        if (std::exchange(view.Index, index) != index)
            _dataSource->Populate(Wrap(index), view);
    }
}

void PosterScroller::ShowInfo(int index)
{
    _dataSource->PopulateInfo(Wrap(index), *_chapterInfoView);
    if (std::exchange(_current, Wrap(index)) != _current)
        emit currentChanged();
}

void PosterScroller::GoTo(int index)
{
    _target = index;
    NoteInput();
    // The words change at once, while the pictures are still gliding.
    ShowInfo(index);
}

void PosterScroller::GoOnByItself()
{
    if (FrameLoop::Current().Time() - _restsSince < AutoScrollDelay)
        return;
    // While covered, the clock starts over instead of moving on, and the next look comes a full
    // delay later.
    if (IsCovered(*this))
        NoteInput();
    else
        GoTo(Centre() + 1);
}

void PosterScroller::NoteInput()
{
    _restsSince = FrameLoop::Current().Time();
}

void PosterScroller::Update()
{
    if (_views.empty() || _isDragging)
        return;
    if (IsScrollingEnabled() && !_target && _isInteractable)
        GoOnByItself();
    if (!_target)
        return;
    // Each frame goes a share of what is left, 0.16 of it at 0.016 seconds. The clamp keeps a
    // frame longer than 0.1 seconds from overshooting.
    _position += (*_target - _position) * std::clamp(FrameLoop::Current().DeltaTime() * SnapSpeed, 0.0, 1.0);
    // Such steps get ever smaller, so the last bit is jumped and the target cleared, which lets
    // the idle clock count again.
    if (std::abs(*_target - _position) * _cellWidth <= Arrived) {
        _position = *_target;
        _target.reset();
    }
    PlaceViews();
}

void PosterScroller::OnBeginDrag()
{
    if (!IsScrollingEnabled())
        return;
    _isDragging = true;
    _target.reset();
    _dragStartCentre = Centre();
    NoteInput();
}

void PosterScroller::OnDrag(const Drag& drag)
{
    if (!_isDragging)
        return;
    // A finger going right brings earlier posters: 96 to the right in cells of 960 takes off 0.1.
    _position -= drag.by.x() / _cellWidth;
    PlaceViews();
    ShowInfo(Centre());
}

void PosterScroller::OnEndDrag(const Drag& drag)
{
    if (!std::exchange(_isDragging, false))
        return;
    const double way = ScreenPixels(drag.at.x() - drag.start.x()), speed = ScreenPixels(drag.speed.x());
    // A swipe goes one on from where the drag began: starting at 3, 60 pixels to the left lead to
    // 4, even if less than half a cell was passed.
    if (way < -SwipeDistance || speed < -SwipeVelocity)
        GoTo(_dragStartCentre + 1);
    else if (way > SwipeDistance || speed > SwipeVelocity)
        GoTo(_dragStartCentre - 1);
    else
        GoTo(Centre());
}

double PosterScroller::ScreenPixels(double distance) const
{
    // Taking the difference of two mapped points cancels the item's own offset.
    return mapToScene({distance, 0}).x() - mapToScene({0, 0}).x();
}

void PosterScroller::press(QObject* view)
{
    const int index = *static_cast<PosterView*>(view)->Index;
    if (index == _target.value_or(Centre()))
        choose();
    else
        GoTo(index);
}

void PosterScroller::choose()
{
    // _current already follows the target, so a choice made during a glide takes the poster that
    // is coming.
    if (_isInteractable)
        _dataSource->HandleSelection(_current);
}

void PosterScroller::SetScrollAndInteractivity(bool isActive)
{
    _isInteractable = isActive;
    emit interactableChanged();
    NoteInput();
}

} // namespace Code
