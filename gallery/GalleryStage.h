#pragma once

#include "story/model/SlideDto.h"
#include "story/stage/Stage.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIScreen.h"

#include <QDir>

namespace Code {

// The slides of a sample chapter without a story around them: pictures, people and effects. A tap leads on.
class GalleryStage : public UIScreen
{
    Q_OBJECT
    Q_PROPERTY(Code::Stage* _stage MEMBER _stage)
    Q_PROPERTY(QImage person MEMBER _person NOTIFY changed)
    Q_PROPERTY(bool isLeft MEMBER _isLeft NOTIFY changed)
    Q_PROPERTY(int slide MEMBER _slideId NOTIFY changed)
    QML_NAMED_ELEMENT(GalleryStageBehaviour)
public:
    struct Factory : UIFactory<GalleryStage>
    {
        bool IsSingle() const override { return false; }
    };

    // `media` holds the content's pictures; the chapter's records lie beside it.
    Task<> Open(QDir media, int slideId);
    Q_INVOKABLE void next();

signals:
    void changed();

private:
    Task<> Show(size_t index);
    BackgroundSprite Load(const QString& path) const;

    QDir _media;
    std::vector<SlideDto> _slides;
    size_t _index = 0;
    QString _shown;

    Stage* _stage = nullptr;
    QImage _person;
    bool _isLeft = true;
    int _slideId = 0;
};

} // namespace Code
