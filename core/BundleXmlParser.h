#pragma once

#include "platform/Task.h"

#include <QByteArray>
#include <QHash>

namespace Code {

// Reads the text tables that travel with bundled content: <root><Key>…</Key><Value>…</Value></root>, any number of them
// at any depth.
class BundleXmlParser
{
public:
    using Texts = QHash<QString, QString>;

    // Throws std::runtime_error when the document is malformed or declares a type. Half an entry and a second text for
    // a key are left out and logged under the table's name.
    static Texts Parse(const QByteArray& document, const QString& debugName);
    // The same on a worker.
    static Task<Texts> LoadAsync(QByteArray document, QString debugName, std::stop_token stop = {});
};

} // namespace Code
