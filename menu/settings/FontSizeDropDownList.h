#pragma once

#include "platform/Behaviour.h"
#include "platform/Event.h"

namespace Code {

// The size of the story's lines.
class FontSizeDropDownList : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QList<int> sizes READ Sizes CONSTANT)
    Q_PROPERTY(int index READ Index NOTIFY indexChanged)
    QML_ELEMENT
public:
    Event<int> ChangedFontSizeAction;

    static QList<int> Sizes() { return {35, 40, 45}; }
    int Index() const { return _index; }
    // An unknown size selects the smallest; nothing is told.
    void SetInitialState(int size);
    Q_INVOKABLE void choose(int index);

signals:
    void indexChanged();

private:
    void SetIndex(int index);

    int _index = 2;
};

} // namespace Code
