#pragma once

#include "builder/common/DownloadParam.h"
#include "builder/common/XmlCreator.h"
#include "story/model/SlideDto.h"

#include <map>

namespace Code {

// A chapter's texts in one language, moved from its slides into tables.
class SlideTextDownloadedIterator
{
public:
    explicit SlideTextDownloadedIterator(const DownloadParam& param);

    // What goes into a table leaves that table's name behind.
    void Download(SlideDto& slide);
    // Only the tables that were asked for, by their file names.
    std::map<QString, QByteArray> Finish() const;
    // On the content, in words.
    QStringList Remarks() const;

    // The list of slides names the tables that have its lines, and has the Russian choices in itself. So it follows
    // what a job wrote without it, and the other way round. `files` are all that the chapter has now.
    static void FitListToTables(std::map<QString, QByteArray>& files, const DownloadParam& param);

private:
    void Copy(const QString& table, const QString& key, const QString& text);

    DownloadParam _param;
    std::map<QString, XmlCreator> _tables;
};

} // namespace Code
