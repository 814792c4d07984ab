#pragma once

#include "devserver/ServerCall.h"

namespace Code::Devserver {

struct ChapterPlace
{
    int story = 0;
    bool isFirst = false, endsSeason = false;
};

// Stories, chapters, slides and looks, pictures and sounds, each read from its file when it is asked for.
class ContentFiles
{
public:
    explicit ContentFiles(const QString& folder, const QString& bundles = {}) : _folder(folder), _bundles(bundles) {}

    QString Folder() const;
    // "Slides/101" in a language: 101.es.json, else 101.en.json, else 101.json, which is in Russian.
    Answer Record(const QString& path, const QString& locale) const;
    Json::Value Read(const QString& path) const;
    ChapterPlace PlaceOfChapter(int chapter) const;
    int CountChapters(int story) const; // that can be played
    // "img/bg/canal.webp".
    Answer Media(const QString& path) const;
    // Files of content delivery: the same media, and what is published below "AssetBundles/". Until then the list of
    // all bundles is empty.
    Answer Delivery(const QString& path) const;
    Json::Value Shop() const; // what is sold for real money

private:
    Answer RepeatLetter(int id, const QString& locale) const;

    QString _folder, _bundles;
};

const Json::Value* FindById(const Json::Value& list, int id);

} // namespace Code::Devserver
