#pragma once

#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// What came of bringing purchases back.
class RestoreTransactionsWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(QString header MEMBER _header NOTIFY textsChanged)
    Q_PROPERTY(QString description MEMBER _description NOTIFY textsChanged)
    QML_NAMED_ELEMENT(RestoreTransactionsWidgetBehaviour)
public:
    struct Factory : OverlayUIFactory<RestoreTransactionsWidget>
    {
    };

    void Init(const QString& header, const QString& description)
    {
        _header = header;
        _description = description;
        emit textsChanged();
    }

signals:
    void textsChanged();

private:
    QString _header, _description;
};

} // namespace Code
