#pragma once

#include "menu/posters/PosterScroller.h"

namespace Code {

// Fills a carousel with pictures that are given to it, without stories behind them. Only the gallery uses it: the
// menu's source is PosterModelDataSource.
class SpritePosterScrollerDataSource : public Behaviour, public IPosterScrollerDataSource
{
    Q_OBJECT
    Q_PROPERTY(Code::PosterScroller* _scroller MEMBER _scroller)
    Q_PROPERTY(QList<QImage> _sprites MEMBER _sprites)
    QML_ELEMENT
public:
    int Count() const override { return int(_sprites.size()); }
    void Populate(int dataIndex, PosterView& view) override { view.SetSprite(_sprites.at(dataIndex)); }
    void PopulateInfo(int dataIndex, ChapterInfoView& view) override
    {
        view.SetInfo(QString("%1 / %2").arg(dataIndex + 1).arg(Count()), {});
    }
    void HandleSelection(int) override {}

protected:
    void Start() override
    {
        if (!_sprites.isEmpty())
            _scroller->Initialize(*this);
    }

private:
    PosterScroller* _scroller = nullptr;
    QList<QImage> _sprites;
};

} // namespace Code
