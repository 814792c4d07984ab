#include "story/SpecialCharReplaceService.h"

#include "platform/Text.h"
#include "story/gameplay/OpenStory.h"

namespace Code {

QString SpecialCharReplaceService::ReplaceOnHeroName(const QString& text) const
{
    if (!_open)
        return text;
    const auto chosen = _open->HeroName;
    const auto name = chosen.isEmpty() ? _open->DefaultHeroName : PlainInMarkup(chosen);
    return name.isEmpty() ? text : ReplaceOnHeroName(text, name);
}

QString SpecialCharReplaceService::ReplaceOnHeroName(QString text, const QString& name)
{
    return text.replace("&&", name).replace("&amp;&amp;", name);
}

QString SpecialCharReplaceService::ReplaceSeasonAndChapterNumbers(
    QString text, const QString& seasonNumber, const QString& chapterNumber)
{
    if (seasonNumber.isEmpty() || chapterNumber.isEmpty())
        return text;
    return text.replace("&&", seasonNumber).replace("$$", chapterNumber);
}

} // namespace Code
