#pragma once

#include <QString>

namespace Code {

class IGameplayService;

// Fills the places that texts keep for the hero's name and for the numbers of season and chapter.
class SpecialCharReplaceService
{
public:
    void Construct(IGameplayService* gameplayService) { _gameplayService = gameplayService; }

    // "&&", also when it was escaped for HTML.
    QString ReplaceOnHeroName(QString text) const;
    // "&&" and "$$". With either number missing the text stays as it is.
    static QString ReplaceSeasonAndChapterNumbers(
        QString text, const QString& seasonNumber, const QString& chapterNumber);

private:
    IGameplayService* _gameplayService = nullptr;
};

} // namespace Code
