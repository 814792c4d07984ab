#pragma once

#include "core/ILocalizationManager.h"

#include <QQmlEngine>

#include <map>

namespace Code {

// The interface texts in every language: one file for each, core/localisation/Interfaces.ru.txt and so on, a text a
// line ("Login.Guest = Войти как гость", "\n" for a new line). What a language lacks is taken from English, then from
// Russian.
class StringTables : public QObject
{
    Q_OBJECT
    Q_PROPERTY(QString language READ Selected NOTIFY selectedChanged)
    QML_ELEMENT
    QML_SINGLETON
public:
    explicit StringTables(const QString& folder);
    // The game's own, which templates read too.
    static StringTables& Shared();
    static StringTables* create(QQmlEngine*, QJSEngine*) { return &Shared(); }

    const std::vector<Locale>& Locales() const { return _locales; }
    const QString& Selected() const { return _selected; }
    void Select(const QString& code);

    // A missing text reads "No translation found for 'Login.Guest' in Interfaces".
    Q_INVOKABLE QString find(const QString& key, const QString& table = "Interfaces") const;

signals:
    void selectedChanged();

private:
    using Table = std::map<QString, QString>;
    static Table Read(const QString& path);

    std::map<QString, Table> _tables; // by file name: "Interfaces.ru"
    std::vector<Locale> _locales;
    QString _selected = "ru";
};

} // namespace Code
