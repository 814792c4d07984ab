#pragma once

#include "builder/common/JobFolders.h"
#include "builder/files/WantedFile.h"
#include "platform/Json.h"

#include <set>

namespace Code {

// The file that stands for a picture or sound of the content.
struct AssetFile
{
    QString Source{};
    FileKind Kind = FileKind::Picture;
    QString Name{};
    JobFolder* Folder = nullptr;
    QString Whose{}; // who names it first
    bool IsSpare = false;
};

// What a job fetches, and which file stands for which source: one for each, in the bundle that is needed first, whoever
// else names it. Nothing is fetched yet.
class AssetAddressableStorage
{
public:
    // `field` must stay where it is until ReplaceInRecords. An empty one is nothing to fetch. `whose` tells
    // the writer where to look for it. It is spare as long as nobody else needs it.
    void Add(QString& field, FileKind kind, JobFolder& folder, const QString& whose, bool isSpare = false);
    // Every field names its file from now on. Gives those that are left empty, since theirs is missing.
    using Gaps = std::set<const QString*>;
    Gaps ReplaceInRecords(const std::vector<WantedFile>& missing = {});

    // Without those that the switches leave out.
    std::vector<WantedFile> FilesFor(const JobFolders& folders) const;

private:
    static QString AddressOf(const AssetFile& file);

    struct Field
    {
        QString* Source;
        FileKind Kind;
    };
    // Whoever names a picture as music wants another file, which can't be had.
    static QString KeyOf(const QString& source, FileKind kind) { return QString::number(int(kind)) + source; }

    OrderedMap<QString, AssetFile> _files; // by kind and source
    std::vector<Field> _fields;
};

} // namespace Code
