/*
 * Declares the QML face of the wardrobe's lower part: read-only getters over one stored piece, a
 * few values of its own, and the calls that QML makes in return. Two signals divide the
 * properties: tabsChanged covers the two tab lists, and changed covers the rest, since one refresh
 * replaces all of those together.
 */
#pragma once

#include "platform/Behaviour.h"
#include "wardrobe/panels/IWardrobePanel.h"

namespace Code {

class IconsService;
class WardrobeController;

// The lower part of the wardrobe: its tabs, and the piece on show with its name, its price and its button.
class WardrobePanelView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QList<int> tabs MEMBER _tabs NOTIFY tabsChanged)       // WardrobeButtonType
    Q_PROPERTY(QList<int> offered MEMBER _offered NOTIFY tabsChanged) // those that can be opened now
    Q_PROPERTY(int currentTab MEMBER _currentTab NOTIFY changed)
    Q_PROPERTY(QString name READ Name NOTIFY changed)
    Q_PROPERTY(QString thing READ Thing NOTIFY changed) // tells each piece from the others
    Q_PROPERTY(int offer READ Offer NOTIFY changed)     // WardrobeOffer
    Q_PROPERTY(int price READ Price NOTIFY changed)
    Q_PROPERTY(QString priceIcon READ PriceIcon NOTIFY changed)
    Q_PROPERTY(bool isStruckThrough READ IsStruckThrough NOTIFY changed)
    Q_PROPERTY(bool isOwned READ IsOwned NOTIFY changed)
    Q_PROPERTY(bool isWorn READ IsWorn NOTIFY changed)
    Q_PROPERTY(bool isCanonical READ IsCanonical NOTIFY changed)
    Q_PROPERTY(bool hasArrows READ HasArrows NOTIFY changed)
    Q_PROPERTY(bool hasFilter MEMBER _hasFilter NOTIFY changed)
    Q_PROPERTY(bool isFiltered MEMBER _isFiltered NOTIFY changed)
    QML_NAMED_ELEMENT(WardrobePanelViewBehaviour)
public:
    // Has to run before Awake, which subscribes to the controller. Both objects are kept as plain
    // pointers and must outlive the view's use of them.
    void Construct(WardrobeController& wardrobe, IconsService& iconsService);

    // Takes one of the numbers listed in tabs, which is cast back to WardrobeButtonType as it
    // stands.
    Q_INVOKABLE void selectTab(int tab);
    Q_INVOKABLE void next();
    Q_INVOKABLE void previous();
    Q_INVOKABLE void toggleFilter();
    Q_INVOKABLE void confirm();

signals:
    void changed();
    void tabsChanged();

protected:
    void Awake() override;

private:
    // Takes over the current panel's state and emits the signals once everything is stored, so
    // that QML never reads a mixture of old and new.
    void Show();

    QString Name() const { return _piece.Name; }
    QString Thing() const;
    int Offer() const { return int(_piece.Offer); }
    int Price() const { return _piece.Price; }
    QString PriceIcon() const;
    bool IsStruckThrough() const { return _piece.IsStruckThrough; }
    bool IsOwned() const { return _piece.IsOwned; }
    bool IsWorn() const { return _piece.IsWorn; }
    bool IsCanonical() const { return _piece.IsCanonical; }
    bool HasArrows() const { return _piece.HasArrows; }

    WardrobeController* _wardrobe = nullptr;
    IconsService* _icons = nullptr;

    // _offered is picked out of _tabs in the same order, so each number in it is also in _tabs.
    QList<int> _tabs, _offered;
    // Stays -1 until a panel has been shown for the first time.
    int _currentTab = -1;
    // A copy, not a pointer into the panel, so the getters still answer with the last piece after
    // the wardrobe has closed.
    WardrobePiece _piece;
    bool _hasFilter = false, _isFiltered = false;
    Subscription _changes;
};

} // namespace Code
