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

    // Copies the slide's texts into the tables. The slide then has the name of the table in place of each text; only
    // answers keep theirs.
    void Download(SlideDto& slide);
    // Only the tables that were asked for, by their file names.
    std::map<QString, QByteArray> Finish() const;
    // The writer's mistakes, in words.
    QStringList Remarks() const;

    // Makes the list of slides fit the tables when a job has written only one of them: slides name the tables that
    // have their lines, and bring the Russian texts of their answers themselves. `files` are all that the chapter's
    // bundle of texts has now.
    static void FitListToTables(std::map<QString, QByteArray>& files, const DownloadParam& param);

private:
    void Copy(const QString& table, const QString& key, const QString& text);

    DownloadParam _param;
    std::map<QString, XmlCreator> _tables;
};

} // namespace Code
