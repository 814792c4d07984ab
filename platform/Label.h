#pragma once

#include <QtQml/qqmlregistration.h>
#include <QtQuick/private/qquicktext_p.h>

namespace Code {

// A text whose words come from C++: plain, so that nobody's name can bring markup along.
class Label : public QQuickText
{
    Q_OBJECT
    QML_ELEMENT
public:
    explicit Label(QQuickItem* parent = nullptr) : QQuickText(parent) { setTextFormat(PlainText); }

    QString Text() const { return text(); }
    void SetText(const QString& text) { setText(text); }
};

} // namespace Code
