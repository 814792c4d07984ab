/*
 * Holds two texts and a flag that QML reads as properties, replaced together by one call and
 * announced by one signal, which is left out when nothing differs.
 */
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
    Q_PROPERTY(bool isReadable MEMBER _isReadable NOTIFY infoChanged)
public:
    void SetInfo(const QString& storyProgress, const QString& storyLabel, bool isReadable = true)
    {
        if (storyProgress == _storyProgress && storyLabel == _storyLabel && isReadable == _isReadable)
            return;
        // All three are stored before the signal, so a handler that reads them sees no mix of old
        // and new.
        _isReadable = isReadable;
        _storyProgress = storyProgress;
        _storyLabel = storyLabel;
        emit infoChanged();
    }

signals:
    void infoChanged();

private:
    QString _storyProgress;
    QString _storyLabel;
    bool _isReadable = true;
};

} // namespace Code
