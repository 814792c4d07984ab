#pragma once

#include "builder/JobLog.h"

#include <QAbstractListModel>

namespace Code {

// The lines of the log, the newest last. What is to be corrected would be lost among hundreds of files, so each of
// these gives way to the next line.
class JobLogModel : public QAbstractListModel
{
public:
    void Listen(JobLog& log)
    {
        _lines = log.Written.Subscribe([this](const JobLog::Line& line) {
            int count = int(_all.size());
            if (count > 0 && _all.back().LineKind == JobLog::Kind::Detail) {
                beginRemoveRows({}, count - 1, count - 1);
                _all.pop_back();
                endRemoveRows();
                --count;
            }
            beginInsertRows({}, count, count);
            _all.push_back(line);
            endInsertRows();
        });
    }
    int rowCount(const QModelIndex&) const override { return int(_all.size()); }
    QVariant data(const QModelIndex& index, int role) const override
    {
        const auto& line = _all.at(index.row());
        return role == Qt::UserRole       ? QVariant(line.Time.toString("HH:mm:ss"))
               : role == Qt::UserRole + 1 ? QVariant(line.Text)
                                          : QVariant(int(line.LineKind));
    }
    QHash<int, QByteArray> roleNames() const override
    {
        return {{Qt::UserRole, "time"}, {Qt::UserRole + 1, "text"}, {Qt::UserRole + 2, "kind"}};
    }

private:
    std::vector<JobLog::Line> _all;
    Subscription _lines;
};

} // namespace Code
