#include "story/SpecialCharReplaceService.h"

#include "story/gameplay/IGameplayService.h"

namespace Code {

QString SpecialCharReplaceService::ReplaceOnHeroName(QString text) const
{
    if (!_gameplayService)
        return text;
    const auto chosen = _gameplayService->HeroName();
    const auto name = chosen.isEmpty() ? _gameplayService->DefaultHeroName() : chosen;
    return name.isEmpty() ? text : text.replace("&&", name).replace("&amp;&amp;", name);
}

QString SpecialCharReplaceService::ReplaceSeasonAndChapterNumbers(
    QString text, const QString& seasonNumber, const QString& chapterNumber)
{
    if (seasonNumber.isEmpty() || chapterNumber.isEmpty())
        return text;
    return text.replace("&&", seasonNumber).replace("$$", chapterNumber);
}

} // namespace Code
