#pragma once

#include "features/in_gallery_only/DailyBonusItem.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// Days with both their gifts: taken, blocked, to be had, and closed as they were before.
class GalleryDays : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(QList<Code::DailyBonusItem*> _days MEMBER _days)
    QML_NAMED_ELEMENT(GalleryDaysBehaviour)
public:
    struct Factory : UIFactory<GalleryDays, QString, QString>
    {
    };

    void Construct(const QString& freeLabel, const QString& premiumLabel)
    {
        _freeLabel = freeLabel;
        _premiumLabel = premiumLabel;
    }

protected:
    void Start() override;

private:
    QString _freeLabel, _premiumLabel;
    QList<DailyBonusItem*> _days;
};

} // namespace Code
