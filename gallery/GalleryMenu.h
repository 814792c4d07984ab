#pragma once

#include "ui/screens/UIFactory.h"
#include "ui/screens/UIScreen.h"

#include <QImage>

namespace Code {

// Pieces for menus that no screen of the game uses at present: a carousel of pictures, one of cards, swipes.
class GalleryMenu : public UIScreen
{
    Q_OBJECT
    Q_PROPERTY(QList<QImage> pictures MEMBER _pictures CONSTANT)
    QML_NAMED_ELEMENT(GalleryMenuBehaviour)
public:
    struct Factory : UIFactory<GalleryMenu, QList<QImage>>
    {
        bool IsSingle() const override { return false; }
    };

    void Construct(QList<QImage> pictures) { _pictures = std::move(pictures); }

private:
    QList<QImage> _pictures;
};

} // namespace Code
