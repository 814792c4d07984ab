#include "platform/Label.h"

#include "platform/Text.h"

namespace Code {

QFont TextLook::Font(int otherSize) const
{
    QFont font(family);
    font.setWeight(QFont::Weight(weight));
    font.setPixelSize(otherSize > 0 ? otherSize : size);
    return font;
}

Label::Label(QQuickItem* parent) : QQuickText(parent)
{
    setTextFormat(PlainText);
    setAcceptedMouseButtons(Qt::NoButton);
}

void Label::SetText(const QString& text)
{
    _text = text;
    const bool isMarked = text.contains('<');
    setTextFormat(isMarked ? StyledText : PlainText);
    setText(isMarked ? MarkupToQt(text) : BindLastWords(BindShortWords(WithPlainBreaks(text))));
    setAcceptedMouseButtons(text.contains("<link") ? Qt::LeftButton : Qt::NoButton);
    emit written();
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
    auto voice = _look.Font(_size);
    voice.setItalic(_italic);
    setFont(voice);
    setLineHeight(_look.line);
    emit lookChanged();
}

} // namespace Code
