/*
 * Breaks a text into lines, measures them for the item's implicit size and paints them with a
 * colour that runs on from one line to the next. A changed property measures and repaints; Draw
 * lays the text out afresh and gives each line its own stretch of the colours.
 */
#include "ui/parts/UIRichTextLineGradient.h"

#include "platform/Tween.h"

#include <QPainter>
#include <QTextLayout>

namespace Code {

UIRichTextLineGradient::UIRichTextLineGradient(QQuickItem* parent) : Drawing(parent)
{
    connect(this, &UIRichTextLineGradient::changed, this, [this] {
        QTextLayout layout(_text, _look.Font());
        // With no width set, 1e6 leaves room for the text to stay unbroken.
        const auto size = LayOut(layout, widthValid() ? width() : 1e6);
        setImplicitSize(std::ceil(size.width()), std::ceil(size.height()));
        Repaint();
    });
}

std::vector<QColor> UIRichTextLineGradient::GetGradients(const QColor& start, const QColor& end, int steps)
{
    std::vector<QColor> colours;
    // Three steps give the parts 0, 0.5 and 1; a single step gives the first colour instead of
    // dividing by zero.
    for (int step = 0; step < steps; ++step)
        colours.push_back(Between(start, end, steps > 1 ? double(step) / (steps - 1) : 0));
    return colours;
}

QSizeF UIRichTextLineGradient::LayOut(QTextLayout& layout, double width) const
{
    QSizeF size;
    layout.beginLayout();
    for (auto line = layout.createLine(); line.isValid(); line = layout.createLine()) {
        line.setLineWidth(width);
        line.setPosition({0, size.height()});
        size = {std::max(size.width(), line.naturalTextWidth()), size.height() + line.height() * _look.line};
    }
    layout.endLayout();
    return size;
}

// One colouring a line: letters with a format of their own would lose their kerning, and take more room than measured.
void UIRichTextLineGradient::Draw(QPainter& painter) const
{
    QTextLayout layout(_text, _look.Font());
    LayOut(layout, width() + 1);
    // One more than the letters, because the loop below also visits the border after the last one:
    // "AB" has the borders 0, 1 and 2.
    const auto colours = GetGradients(_firstColor, _lastColor, int(_text.size()) + 1);
    QList<QTextLayout::FormatRange> lines;
    for (int i = 0; i < layout.lineCount(); ++i) {
        const auto line = layout.lineAt(i);
        // At least 1, as an empty line would otherwise divide by zero.
        const double end = std::max(line.naturalTextWidth(), 1.0);
        QLinearGradient across(0, 0, end, 0);
        for (int letter = line.textStart(); letter <= line.textStart() + line.textLength(); ++letter)
            across.setColorAt(std::min(line.cursorToX(letter) / end, 1.0), colours[letter]);
        lines.push_back({line.textStart(), line.textLength(), {}});
        lines.back().format.setForeground(across);
    }
    layout.setFormats(lines);
    // The gradients need the measures of the first pass, so the formats come after it and the
    // lines are made again with them.
    LayOut(layout, width() + 1);
    layout.draw(&painter, {});
}

} // namespace Code
