#pragma once

#include "ui/scroll/RecycleScroll.h"

#include <QColor>

namespace Code {

// A row of the log: what was said, or a panel with what could be answered.
class SlideChronicleItem : public RecycleScrollItem
{
    Q_OBJECT
    Q_PROPERTY(QColor speakerColour MEMBER _speakerColour)
    Q_PROPERTY(QStringList options MEMBER _options NOTIFY optionsChanged)
    Q_PROPERTY(int taken MEMBER _taken NOTIFY optionsChanged)
    QML_NAMED_ELEMENT(SlideChronicleItemBehaviour)
public:
    QColor SpeakerColour() const { return _speakerColour; }
    void SetOptions(const QStringList& options, int taken);

signals:
    void optionsChanged();

private:
    QColor _speakerColour;
    QStringList _options;
    int _taken = -1;
};

} // namespace Code
