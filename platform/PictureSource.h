#pragma once

#include "platform/Event.h"

#include <QImage>
#include <QObject>
#include <QtQml/qqmlregistration.h>

namespace Code {

// Where pictures come from of which there may be many. Nobody keeps them for those who draw them: these have them on
// the graphics card, and ask again when they must.
class PictureSource : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
public:
    // Null when there is none. It is in memory for as long as anybody holds it.
    using Came = std::function<void(const std::shared_ptr<const QImage>&)>;
    // To be kept by whoever shows the picture. The source lives as long.
    struct Shown
    {
        std::shared_ptr<const void> Picture{};
        Subscription Changes{};
    };
    // `came` is given the picture, perhaps at once, and whatever it is replaced by.
    virtual Shown Show(Came came) = 0;
};

// A picture that somebody needs in memory.
class KeptPicture
{
public:
    KeptPicture() = default;
    KeptPicture(const KeptPicture&) = delete;

    void Show(PictureSource& source, std::function<void()> changed = [] {})
    {
        _shown = source.Show([this, changed = std::move(changed)](const auto& image) {
            _image = image;
            changed();
        });
    }
    void LetGo()
    {
        _shown = {};
        _image = nullptr;
    }
    QImage Image() const { return _image ? *_image : QImage(); } // null until it has come

private:
    std::shared_ptr<const QImage> _image;
    PictureSource::Shown _shown;
};

} // namespace Code
