#pragma once

#include "platform/Behaviour.h"

namespace Code {

// The words on the poster in the middle.
class ChapterInfoView : public Behaviour
{
    Q_OBJECT
    QML_NAMED_ELEMENT(ChapterInfoViewBehaviour)
    Q_PROPERTY(QString storyProgress MEMBER _storyProgress NOTIFY infoChanged)
    Q_PROPERTY(QString storyLabel MEMBER _storyLabel NOTIFY infoChanged)
public:
    void SetInfo(const QString& storyProgress, const QString& storyLabel)
    {
        if (storyProgress == _storyProgress && storyLabel == _storyLabel)
            return;
        _storyProgress = storyProgress;
        _storyLabel = storyLabel;
        emit infoChanged();
    }

signals:
    void infoChanged();

private:
    QString _storyProgress;
    QString _storyLabel;
};

} // namespace Code
