#pragma once

#include "builder/JobLog.h"

#include <QAbstractListModel>

namespace Code {

// The lines of the log, the newest last.
class JobLogModel : public QAbstractListModel
{
public:
    void Listen(JobLog& log)
    {
        _lines = log.Written.Subscribe([this](const JobLog::Line& line) {
            const int count = int(_all.size());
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
