#pragma once

#include "platform/Behaviour.h"

namespace Code {

// One of the panels between which the restart of a story switches.
class RestartPanel : public Behaviour
{
    Q_OBJECT
    QML_ELEMENT
};

// Tells what will be forgotten, and asks whether to begin again there.
class RestartChaptersConfirm : public RestartPanel
{
    Q_OBJECT
    Q_PROPERTY(QString _confirmText MEMBER _confirmText NOTIFY textChanged)
    Q_PROPERTY(QString _labelText MEMBER _labelText NOTIFY textChanged) // its button's
    QML_ELEMENT
public:
    void SetText(const QString& confirm, const QString& button)
    {
        _confirmText = confirm;
        _labelText = button;
        emit textChanged();
    }

signals:
    void textChanged();

private:
    QString _confirmText;
    QString _labelText;
};

} // namespace Code
