#pragma once

#include "devserver/ServerCall.h"

namespace Code::Devserver {

// Stories, chapters, slides and looks, pictures and sounds, each read from its file when it is asked for.
class ContentFiles
{
public:
    explicit ContentFiles(const QString& folder) : _folder(folder) {}

    // "Slides/101" in a language: 101.ru.json, else 101.json.
    QByteArray Record(const QString& path, const QString& locale) const;
    Json::Value Read(const QString& path) const { return *Json::Read<Json::Value>(Record(path, {})); }
    int StoryOfChapter(int chapter) const;
    int CountChapters(int story) const; // that can be played
    // "img/bg/canal.webp".
    Answer Media(const QString& path) const;

private:
    QString _folder;
};

} // namespace Code::Devserver
