#pragma once

#include "platform/Behaviour.h"
#include "platform/DragArea.h"

namespace Code {

// Portrait cards of which the one in the middle is the active one. They shrink as they leave the middle, come to rest
// on a card, and go round: whoever leaves on one side comes back on the other.
// Only the gallery shows it: the menu's carousel is PosterScroller.
class StoryScrollRect : public Behaviour
{
    Q_OBJECT
    QML_NAMED_ELEMENT(StoryScrollRectBehaviour)
    Q_PROPERTY(Code::DragArea* _dragArea MEMBER _dragArea)
    Q_PROPERTY(double itemSpacing MEMBER _itemSpacing)
    Q_PROPERTY(int count READ Count NOTIFY activeChanged)
    Q_PROPERTY(int active MEMBER _active NOTIFY activeChanged)
public:
    static constexpr double AspectRatio = 0.43; // of a card: its width by its height

    Event<int> ChangeActiveWidgetAction;

    // Takes the area's children for its cards.
    Q_INVOKABLE void init();

signals:
    void activeChanged();

protected:
    void Awake() override;
    void Update() override;

private:
    int Count() const { return int(_cards.size()); }
    double Cell() const { return _cards.front()->width() + _itemSpacing; }
    double Distance(int card) const; // from the middle, in cards
    void Place();
    bool CheckActive();
    void Activate(int card);
    void OnEndDrag(const Drag& drag);

    DragArea* _dragArea = nullptr;
    double _itemSpacing = 0;
    std::vector<QQuickItem*> _cards;
    double _position = 0;         // in cards
    std::optional<double> _glide; // how much of it has passed
    double _target = 0;
    int _active = 0;
    bool _hasChanged = false; // during the present drag
    Subscriptions _drags;
};

} // namespace Code
