#pragma once

#include "features/glossary/GlossaryCategoryItem.h"
#include "platform/DragArea.h"

namespace Code {

// A strip of articles that follows the finger. The one in the middle is chosen; let go, the strip glides until it lies
// there at rest. Of hundreds only those near the screen have a card and a picture.
class GlossaryArticleSelector : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::DragArea* _scrollRect MEMBER _scrollRect)
    Q_PROPERTY(double _itemDistance MEMBER _itemDistance)
    Q_PROPERTY(double _spring MEMBER _spring)
    Q_PROPERTY(double _drag MEMBER _drag)
    Q_PROPERTY(QList<QObject*> items READ Items NOTIFY filled)
    Q_PROPERTY(int current MEMBER _currentItemIndex NOTIFY selected)
    Q_PROPERTY(double position MEMBER _position NOTIFY moved) // of the strip's part in the middle: 0 to 1
    QML_NAMED_ELEMENT(GlossaryArticleSelectorBehaviour)
public:
    Event<const GlossaryArticleDto&> SelectedGlossaryArticle;

    void SetArticles(GlossaryArticles articles);
    Q_INVOKABLE void select(int index);

signals:
    void filled();
    void selected();
    void moved();

protected:
    void Awake() override;
    void Update() override;
    void LateUpdate() override;

private:
    QList<QObject*> Items() const;
    double PlaceOf(int index) const { return (index + 0.5) / double(_items.size()); }
    void MoveTo(double position);
    void OnScrollChange();
    void Glide(double time);

    DragArea* _scrollRect = nullptr;
    double _itemDistance = 1;
    double _spring = 100; // with this drag it comes to rest without swinging
    double _drag = 20;
    GlossaryArticles _items;
    int _currentItemIndex = 0;
    double _position = 0;
    double _scrollVelocity = 0;
    double _lastScrollPosition = 0;
    Subscriptions _subscriptions;
};

} // namespace Code
