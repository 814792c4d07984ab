/*
 * Cleans and shortens hero names, both during typing and when a finished name is taken.
 */
#include "story/widgets/cards/HeroNameValidator.h"

#include "platform/Text.h"

#include <QRegularExpression>

namespace Code {

namespace {

QString Clean(QString name)
{
    // Composed first, so that a letter and its separate accent become one letter instead of losing
    // the accent.
    static const QRegularExpression strange("[^\\p{L}0-9 _-]", QRegularExpression::UseUnicodePropertiesOption);
    return name.normalized(QString::NormalizationForm_C).remove(strange);
}

} // namespace

QString HeroNameValidator::Keep(const QString& typed)
{
    auto name = Clean(typed).left(Longest());
    // The cut may have split a surrogate pair.
    if (!name.isEmpty() && name.back().isHighSurrogate())
        name.chop(1);
    return name;
}

QString HeroNameValidator::Fit(const QString& name)
{
    auto fitting = Clean(MarkupToPlain(name)).trimmed();
    // Drops whole words from the end; only a single word that is too long gets cut.
    while (fitting.size() > Longest() && fitting.contains(' '))
        fitting = fitting.section(' ', 0, -2);
    return fitting.left(Longest());
}

QValidator::State HeroNameValidator::validate(QString& name, int& cursor) const
{
    // For "A!n" with the cursor at 3, it lands at 2.
    const auto beforeCursor = Clean(name.left(cursor)).size();
    name = Keep(name);
    cursor = int(std::min(beforeCursor, name.size()));
    return name.trimmed().size() < Shortest ? Intermediate : Acceptable;
}

} // namespace Code
