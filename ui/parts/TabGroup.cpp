/*
 * Pressing a tab's button hands its id to the group, which goes through its tabs and shows the
 * form and highlight where the id matches, hiding the others.
 */
#include "ui/parts/TabGroup.h"

namespace Code {

void Tab::Awake()
{
    _clicks = _button->Clicked.Subscribe([this] { _tabGroup->SelectById(_id); });
}

void Tab::SetSelected(bool isSelected)
{
    if (_selected)
        _selected->setVisible(isSelected);
    if (_form)
        _form->setVisible(isSelected);
}

void TabGroup::SelectById(const QString& id)
{
    for (auto* tab : std::as_const(_tabs))
        tab->SetSelected(tab->Id() == id);
}

void TabGroup::SelectFirst()
{
    for (auto* tab : std::as_const(_tabs))
        tab->SetSelected(tab == _tabs.first());
}

} // namespace Code
