/*
 * Serves a catalogue's items to QML as a list with a tick for each row. Items and ticks lie in two
 * parallel vectors under the same index, so SetItems replaces both together; afterwards only
 * Select changes ticks, and GetSelected copies out the ticked items in list order.
 */
#pragma once

#include "builder/catalogues/CatalogueItem.h"
#include "platform/Text.h"

#include <QAbstractListModel>

namespace Code {

// What a catalogue can hold, and what of it is to be made: at first all that players can see.
class BundlesScreenModel : public QAbstractListModel
{
    Q_OBJECT
    Q_PROPERTY(int count READ Count NOTIFY changed)
    Q_PROPERTY(int chosenCount READ ChosenCount NOTIFY changed)
public:
    void SetItems(std::vector<CatalogueItem> items)
    {
        beginResetModel();
        _items = std::move(items);
        _isSelected.clear();
        for (const auto& item : _items)
            _isSelected.push_back(item.IsEnabled);
        endResetModel();
        emit changed();
    }
    std::vector<CatalogueItem> GetSelected() const
    {
        std::vector<CatalogueItem> selected;
        for (size_t i = 0; i < _items.size(); ++i)
            if (_isSelected[i])
                selected.push_back(_items[i]);
        return selected;
    }

    // at() throws for a row outside the list before Select is entered.
    Q_INVOKABLE void toggle(int row) { Select(row, row, !_isSelected.at(row)); }
    // In an empty list Count() - 1 is -1, so Select gets 0 and -1 and returns at once.
    Q_INVOKABLE void selectAll(bool isSelected) { Select(0, Count() - 1, isSelected); }

    int rowCount(const QModelIndex&) const override { return Count(); }
    QVariant data(const QModelIndex& index, int role) const override
    {
        const auto& item = _items.at(index.row());
        // A role other than the first two gives the tick.
        return role == Qt::UserRole       ? QVariant(InOneLine(item.Name))
               : role == Qt::UserRole + 1 ? QVariant(item.Details)
                                          : QVariant(bool(_isSelected[index.row()]));
    }
    QHash<int, QByteArray> roleNames() const override
    {
        return {{Qt::UserRole, "name"}, {Qt::UserRole + 1, "details"}, {Qt::UserRole + 2, "isSelected"}};
    }

signals:
    void changed();

private:
    int Count() const { return int(_items.size()); }
    int ChosenCount() const { return int(std::ranges::count(_isSelected, true)); }
    void Select(int first, int last, bool isSelected)
    {
        if (last < first)
            return;
        // `last` is inclusive, hence the + 1: toggle(2) passes 2 and 2, which fills the third tick
        // alone.
        std::fill(_isSelected.begin() + first, _isSelected.begin() + last + 1, isSelected);
        emit dataChanged(index(first), index(last));
        emit changed();
    }

    std::vector<CatalogueItem> _items;
    std::vector<bool> _isSelected;
};

} // namespace Code
