/*
 * Adds and removes a list's rows only at its end, and has the kept ones read again.
 */
#include "menu/catalogue/StoryListModel.h"

namespace Code {

void StoryListModel::Show(std::vector<StoryCardView*> stories)
{
    // Going from 5 stories to 3 removes rows 3 and 4, then reports rows 0 to 2 as changed.
    const int before = rowCount(), now = int(stories.size());
    if (now < before)
        beginRemoveRows({}, now, before - 1);
    else if (now > before)
        beginInsertRows({}, before, now - 1);
    _stories = std::move(stories);
    if (now < before)
        endRemoveRows();
    else if (now > before)
        endInsertRows();
    if (const int kept = std::min(before, now))
        emit dataChanged(index(0), index(kept - 1));
}

QVariant StoryListModel::data(const QModelIndex& index, int) const
{
    return QVariant::fromValue<QObject*>(_stories.at(index.row()));
}

} // namespace Code
