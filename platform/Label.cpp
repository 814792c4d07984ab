#include "platform/Label.h"

namespace Code {

Label::Label(QQuickItem* parent) : QQuickText(parent)
{
    setTextFormat(PlainText);
}

void Label::SetLook(const TextLook& look)
{
    _look = look;
    Apply();
}

void Label::SetSize(int size)
{
    _size = size;
    Apply();
}

void Label::SetItalic(bool italic)
{
    _italic = italic;
    Apply();
}

void Label::Apply()
{
    QFont voice(_look.family);
    voice.setWeight(QFont::Weight(_look.weight));
    voice.setPixelSize(_size > 0 ? _size : _look.size);
    voice.setItalic(_italic);
    setFont(voice);
    setLineHeight(_look.line);
    emit lookChanged();
}

} // namespace Code
