#pragma once

#include "platform/Behaviour.h"
#include "platform/Button.h"

namespace Code {

class TabGroup;

// One of several places of a screen: pressing its button shows its form, and its highlight, instead of the others'.
// Only the gallery uses it: the game's tabs are TabBar.
class Tab : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QString tabId MEMBER _id)
    Q_PROPERTY(Code::Button* _button MEMBER _button)
    Q_PROPERTY(QQuickItem* _selected MEMBER _selected)
    Q_PROPERTY(QQuickItem* form MEMBER _form)
    Q_PROPERTY(Code::TabGroup* _tabGroup MEMBER _tabGroup)
    QML_ELEMENT
public:
    const QString& Id() const { return _id; }
    void SetSelected(bool isSelected);

protected:
    void Awake() override;

private:
    QString _id;
    Button* _button = nullptr;
    QPointer<QQuickItem> _selected;
    QPointer<QQuickItem> _form;
    TabGroup* _tabGroup = nullptr;
    Subscription _clicks;
};

class TabGroup : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QList<Code::Tab*> tabs MEMBER _tabs)
    QML_ELEMENT
public:
    Q_INVOKABLE void SelectById(const QString& id);
    Q_INVOKABLE void SelectFirst();

private:
    QList<Tab*> _tabs;
};

} // namespace Code
