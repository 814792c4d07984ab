#pragma once

#include "menu/cards/StoryCardView.h"

#include <QAbstractListModel>

namespace Code {

// The stories of a list. A row that is seen stays and only shows another story, so that the list answers every letter
// of a search at once.
class StoryListModel : public QAbstractListModel
{
    Q_OBJECT
public:
    // The views must live as long as the list, or until the next call.
    void Show(std::vector<StoryCardView*> stories);
    const StoryCardView& Story(int place) const { return *_stories.at(place); }

    int rowCount(const QModelIndex& = {}) const override { return int(_stories.size()); }
    QVariant data(const QModelIndex& index, int) const override;
    QHash<int, QByteArray> roleNames() const override { return {{Qt::UserRole, "story"}}; }

private:
    std::vector<StoryCardView*> _stories;
};

} // namespace Code
