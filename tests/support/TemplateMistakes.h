#pragma once

#include <QString>

#include <functional>

namespace Code {

// Tells what goes wrong in templates as long as it lives. Qt only warns of that, and the game's log leaves warnings
// out.
class TemplateMistakes
{
public:
    explicit TemplateMistakes(std::function<void(const char*)> tell)
    {
        _tell = std::move(tell);
        _others = qInstallMessageHandler(Take);
    }
    TemplateMistakes(const TemplateMistakes&) = delete;
    TemplateMistakes& operator=(const TemplateMistakes&) = delete;
    ~TemplateMistakes() { qInstallMessageHandler(_others); }

private:
    static void Take(QtMsgType type, const QMessageLogContext& context, const QString& text)
    {
        if (text.startsWith("qrc:/"))
            _tell(qUtf8Printable(text));
        else if (_others)
            _others(type, context, text);
    }

    static inline std::function<void(const char*)> _tell;
    static inline QtMessageHandler _others = nullptr;
};

} // namespace Code
