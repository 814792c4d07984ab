#pragma once

#include <QString>

namespace Code {

struct OpenStory;

// Fills the places that texts keep for the hero's name and for the numbers of season and chapter.
class SpecialCharReplaceService
{
public:
    void Construct(const OpenStory* open) { _open = open; }

    // "&&", also when it was escaped for HTML, gives way to the open story's hero.
    QString ReplaceOnHeroName(const QString& text) const;
    static QString ReplaceOnHeroName(QString text, const QString& name);
    // "&&" and "$$". With either number missing the text stays as it is.
    static QString ReplaceSeasonAndChapterNumbers(
        QString text, const QString& seasonNumber, const QString& chapterNumber);

private:
    const OpenStory* _open = nullptr;
};

} // namespace Code
