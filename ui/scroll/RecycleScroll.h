#pragma once

#include "platform/Behaviour.h"
#include "platform/RevealedText.h"
#include "platform/Tween.h"
#include "ui/scroll/HeightCache.h"

#include <QQmlComponent>
#include <QtQuick/private/qquickflickable_p.h>

#include <deque>

namespace Code {

// One row. A template derives from it for whatever else a row shows.
class RecycleScrollItem : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::RevealedText* _text MEMBER _text)
    QML_ELEMENT
public:
    void SetText(const QString& value) { _text->SetText(value); }

private:
    RevealedText* _text = nullptr;
};

class IRecycleScrollDataSource
{
public:
    virtual ~IRecycleScrollDataSource() = default;
    virtual int GetItemCount() const = 0;
    virtual QString GetItemText(int index) const = 0;
    // Of rows that show more than their text; the others are measured.
    virtual std::optional<double> GetItemHeight(int) const { return {}; }
    // It must show the same text.
    virtual void SetupItem(int index, RecycleScrollItem& item) const = 0;
};

// A list of hundreds of rows, each as high as its text. Only those in view exist; scrolling uses them again. Qt's own
// ListView estimates the heights of all others, so its end and the place that is shown would move while one reads.
class RecycleScroll : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QQuickFlickable* _scrollRect MEMBER _scrollRect)
    Q_PROPERTY(QQmlComponent* _itemTemplate MEMBER _itemTemplate)
    // A text as the rows have it, in its look and width; it shows nothing. Not needed where the source knows the
    // heights.
    Q_PROPERTY(Code::RevealedText* _measurer MEMBER _measurer)
    Q_PROPERTY(double _itemHeightPadding MEMBER _itemHeightPadding)
    Q_PROPERTY(double _animationSpeed MEMBER _animationSpeed)
    QML_NAMED_ELEMENT(RecycleScrollBehaviour)
public:
    // Shows a new list from its end, where the newest rows are. The source must outlive the list, or the next SetData.
    void SetData(const IRecycleScrollDataSource& dataSource);
    // Until the row stands at the lower edge.
    void ScrollTo(int index, bool animated);

protected:
    void Awake() override;
    void LateUpdate() override;

private:
    double OffsetOf(int index) const;
    void Refresh();
    void Place(int index);
    void ReturnAll();
    RecycleScrollItem& Get();

    QQuickFlickable* _scrollRect = nullptr;
    QQmlComponent* _itemTemplate = nullptr;
    RevealedText* _measurer = nullptr;
    double _itemHeightPadding = 0;
    double _animationSpeed = 5; // whole ways in a second

    const IRecycleScrollDataSource* _dataSource = nullptr;
    HeightCache _heightCache;
    std::map<int, RecycleScrollItem*> _activeItems;
    std::deque<RecycleScrollItem*> _idle;
    bool _needsRefresh = false;
    Tween _scrolling;
};

} // namespace Code
