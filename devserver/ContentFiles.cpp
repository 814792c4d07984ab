#include "devserver/ContentFiles.h"

#include <QDir>
#include <QFile>
#include <QMimeDatabase>

namespace Code::Devserver {

namespace {

std::optional<QByteArray> ReadInside(const QString& folder, const QString& path)
{
    if (path.split('/').contains(".."))
        return std::nullopt;
    QFile file(folder + path);
    if (QFileInfo(file).isDir() || !file.open(QFile::ReadOnly))
        return std::nullopt;
    return file.readAll();
}

} // namespace

QByteArray ContentFiles::Record(const QString& path, const QString& locale) const
{
    const auto data = _folder + "/api/Data/";
    for (const auto& name : {path + "." + locale + ".json", path + ".json"})
        if (const auto text = ReadInside(data, name))
            return *text;
    // A story without glossary or items: its kind is there, this list is empty.
    const auto kind = path.section('/', 0, 0);
    if (path.contains('/') && !kind.startsWith('.') && QDir(data + kind).exists())
        return "[]";
    throw Refusal(404, "there is no content " + path);
}

int ContentFiles::StoryOfChapter(int chapter) const
{
    const auto all = Read("ChaptersAll");
    for (const auto& [story, chapters] : all.Members())
        if (std::ranges::any_of(chapters.Items(), [&](auto& one) { return one["id"].Int() == chapter; }))
            return story.toInt();
    throw Refusal(400, QString("there is no chapter %1").arg(chapter));
}

int ContentFiles::CountChapters(int story) const
{
    const auto chapters = Read(QString("Chapters/%1").arg(story));
    return std::ranges::count_if(chapters.Items(), [](auto& chapter) { return chapter["enabled"].Bool(); });
}

Answer ContentFiles::Media(const QString& path) const
{
    const auto bytes = ReadInside(_folder + "/media/", path);
    if (!bytes)
        throw Refusal(404, "there is no file " + path);
    static const QMimeDatabase types;
    return {*bytes, types.mimeTypeForFile(path, QMimeDatabase::MatchExtension).name().toLatin1()};
}

} // namespace Code::Devserver
