#pragma once

#include "platform/Behaviour.h"

namespace Code {

class IconsService;

// Gives a glyph of a template the icon that stands for a currency or feature at present: `_iconType: "Star"`.
class IconInstaller : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QString _iconType MEMBER _iconType)
    Q_PROPERTY(QQuickItem* _image MEMBER _image)
    QML_ELEMENT
public:
    void Construct(const IconsService& iconsService) { _iconsService = &iconsService; }

protected:
    void Start() override;

private:
    QString _iconType;
    QQuickItem* _image = nullptr;
    const IconsService* _iconsService = nullptr;
};

} // namespace Code
