/*
 * Streams through an XML text table and collects its Key and Value pairs in a hash. Parse decodes
 * the bytes, checks the whole text for attributes and document types, then walks the elements with
 * one half-filled Entry that is stored as soon as both halves are there. LoadAsync does the same
 * on a worker.
 */
#include "core/BundleXmlParser.h"

#include "platform/ContentBudget.h"
#include "platform/FrameLoop.h"
#include "platform/LoggedGaps.h"

#include <QXmlStreamReader>

namespace Code {

namespace {

struct Entry
{
    QString key, value; // null when absent
};

QString ReadText(QXmlStreamReader& reader)
{
    // A child element inside the text is an error to the reader, which Parse throws once its loop
    // has ended.
    const auto text = reader.readElementText();
    // Null means absent in Entry, so an empty element must give an empty text to count as present.
    return text.isNull() ? QString("") : text;
}

// No "<" stands within an element's own brackets, so each begins anew.
bool HasTooManyAttributes(QStringView text)
{
    int values = 0;
    QChar quote;
    bool isWithin = false;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar c = text[i];
        if (c == '<')
            isWithin = !text.sliced(i).startsWith(u"<!"), quote = {}, values = 0; // nor are there any in plain text
        else if (!isWithin)
            continue;
        else if (!quote.isNull())
            quote = c == quote ? QChar() : quote;
        else if (c == '>')
            isWithin = false;
        else if (c == '"' || c == '\'') {
            // An opening quote counts as one attribute; until the same quote closes it, ">" and
            // the other kind of quote mean nothing.
            quote = c;
            if (++values > ContentBudget::TableAttributes)
                return true;
        }
    }
    return false;
}

} // namespace

BundleXmlParser::Texts BundleXmlParser::Parse(const QByteArray& document, const QString& debugName)
{
    Texts texts;
    Entry entry;
    LoggedGaps duplicates(LogLevel::Warning), halves(LogLevel::Warning);
    // The first text for a key wins. A repeat of the same text passes silently, a different one is
    // logged.
    const auto move = [&] {
        if (const auto known = texts.find(entry.key); known == texts.end())
            texts.insert(entry.key, entry.value);
        else if (*known != entry.value)
            duplicates.Add(QString("Key dup '%1' in '%2'").arg(entry.key, debugName));
        entry = {};
    };
    // Runs at each root and at the end, so that a lone Key can't pair with a Value from the next
    // root.
    const auto drop = [&] {
        if (!entry.key.isNull() || !entry.value.isNull())
            halves.Add(
                QString("Incomplete entry in '%1': Key='%2', Value='%3'").arg(debugName, entry.key, entry.value));
        entry = {};
    };
    // Judged by a byte order mark or by how the expected first "<" is encoded, otherwise UTF-8.
    const auto encoding = QStringConverter::encodingForData(document, u'<').value_or(QStringConverter::Utf8);
    const QString text = QStringDecoder(encoding)(document);
    QXmlStreamReader reader(text);
    reader.setNamespaceProcessing(false);
    // An error raised before the first readNext puts the reader at its end: the loop is skipped
    // and the throw after it reports the reason.
    if (HasTooManyAttributes(text))
        reader.raiseError("an element has too many attributes");
    if (text.contains("<!DOCTYPE")) // Qt would tell of it once it has multiplied the texts that it declares
        reader.raiseError("document types are not allowed");
    // Counts open elements other than Key and Value, whose end tags ReadText has already consumed.
    int levels = 0;
    while (!reader.atEnd()) {
        const auto token = reader.readNext();
        if (token == QXmlStreamReader::EndElement)
            --levels;
        if (token != QXmlStreamReader::StartElement)
            continue;
        if (reader.name() == QLatin1String("root"))
            drop();
        if (reader.name() == QLatin1String("Key"))
            entry.key = ReadText(reader);
        else if (reader.name() == QLatin1String("Value"))
            entry.value = ReadText(reader);
        else
            ++levels;
        if (levels > ContentBudget::TableLevels)
            reader.raiseError("elements lie too deep");
        // Either half may come first; the pair is stored when the second arrives.
        if (!entry.key.isNull() && !entry.value.isNull())
            move();
    }
    if (reader.hasError())
        throw std::runtime_error((debugName + ": " + reader.errorString()).toStdString());
    drop();
    return texts;
}

Task<std::optional<BundleXmlParser::Texts>> BundleXmlParser::LoadAsync(
    std::shared_ptr<const Bundle> bundle, QString assetName, std::stop_token ct)
{
    // Owns the bundle and the name, so both last until the worker is done.
    const auto read = [bundle = std::move(bundle), name = std::move(assetName)]() -> std::optional<Texts> {
        const auto document = bundle->Read(name, AssetKind::Text);
        return document.isNull() ? std::nullopt : std::optional(Parse(document, name));
    };
    return OnWorker(read, ct);
}

} // namespace Code
