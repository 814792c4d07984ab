#pragma once

#include "platform/Bundle.h"
#include "platform/Task.h"

#include <QHash>

#include <optional>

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
    // The bundle's table of that name, read on a worker; nothing when it has none.
    static Task<std::optional<Texts>> LoadAsync(
        std::shared_ptr<const Bundle> bundle, QString assetName, std::stop_token ct = {});
};

} // namespace Code
