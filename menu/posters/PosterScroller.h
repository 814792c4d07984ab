#pragma once

#include "menu/posters/IPosterScrollerDataSource.h"
#include "platform/DragArea.h"

namespace Code {

// One poster in the middle, its neighbours beside it, and no end in either direction. It follows a finger, and comes to
// rest on a poster. When nobody touches it, the next one comes by itself.
class PosterScroller : public Behaviour
{
    Q_OBJECT
    QML_NAMED_ELEMENT(PosterScrollerBehaviour)
    Q_PROPERTY(Code::DragArea* _dragArea MEMBER _dragArea)
    Q_PROPERTY(Code::ChapterInfoView* _chapterInfoView MEMBER _chapterInfoView)
    Q_PROPERTY(double cellWidth MEMBER _cellWidth)
    Q_PROPERTY(QList<QObject*> views READ Views NOTIFY viewsChanged)
    Q_PROPERTY(int count READ Count NOTIFY countChanged)
    Q_PROPERTY(int current MEMBER _current NOTIFY currentChanged)
    Q_PROPERTY(bool interactable MEMBER _isInteractable NOTIFY interactableChanged)
public:
    // To be called again when words or pictures have changed. If there are as many posters as before, the carousel
    // goes on where it is, also beneath a finger.
    void Initialize(IPosterScrollerDataSource& dataSource);
    // While something that was chosen here is open, the carousel rests.
    void SetScrollAndInteractivity(bool isActive);

    // A press on one of the pictures: the one in the middle is chosen, another comes there.
    Q_INVOKABLE void press(QObject* view);
    Q_INVOKABLE void choose();

signals:
    void viewsChanged();
    void countChanged();
    void currentChanged();
    void interactableChanged();

protected:
    void Awake() override;
    void Update() override;
    void geometryChange(const QRectF& now, const QRectF& old) override;

private:
    int Count() const { return _count; }
    QList<QObject*> Views() const;
    int Wrap(int index) const { return (index % _count + _count) % _count; }
    int Centre() const { return int(std::lround(_position)); }
    bool IsScrollingEnabled() const { return _count > 1; }
    void MakeViews();
    std::unique_ptr<PosterView>& ViewOf(int index);
    void PlaceViews();
    void ShowInfo(int index);
    void GoTo(int index);
    void GoOnByItself();
    void NoteInput();
    void OnBeginDrag();
    void OnDrag(const Drag& drag);
    void OnEndDrag(const Drag& drag);
    double ScreenPixels(double distance) const;

    IPosterScrollerDataSource* _dataSource = nullptr;
    DragArea* _dragArea = nullptr;
    ChapterInfoView* _chapterInfoView = nullptr;
    double _cellWidth = 960;
    std::vector<std::unique_ptr<PosterView>> _views;
    int _count = 0;

    double _position = 0; // which poster is in the middle, in whole posters and parts of them
    std::optional<int> _target;
    int _dragStartCentre = 0;
    bool _isDragging = false;
    bool _isInteractable = true;
    int _current = 0;
    Seconds _restsSince{};
    Subscriptions _subscriptions;
};

} // namespace Code
