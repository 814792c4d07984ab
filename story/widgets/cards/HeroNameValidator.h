#pragma once

#include <QValidator>
#include <QtQml/qqmlregistration.h>

namespace Code {

// What a hero can be called: letters of any script, digits, spaces, underscores and hyphens. Everything else falls out
// while it is being typed.
class HeroNameValidator : public QValidator
{
    Q_OBJECT
    Q_PROPERTY(int longest READ Longest CONSTANT)
    QML_ELEMENT
public:
    using QValidator::QValidator;

    State validate(QString& name, int& cursor) const override;
    // What is left of the typed text in the field.
    Q_INVOKABLE static QString Keep(const QString& typed);
    // As much of a name as a player could have typed: a story's own may be longer, or in bold.
    Q_INVOKABLE static QString Fit(const QString& name);
    Q_INVOKABLE static bool IsName(const QString& typed) { return Fit(typed).size() >= Shortest; }

private:
    static constexpr int Shortest = 2;
    static int Longest() { return 20; }
};

} // namespace Code
