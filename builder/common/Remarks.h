#pragma once

#include "platform/Json.h"

#include <QStringList>

namespace Code {

// What a writer may want to correct. It holds nothing up.
class Remarks
{
public:
    void Add(const QString& what) { _slides.try_emplace(what); }
    void AddOnSlide(int slide, const QString& what)
    {
        if (auto& known = _slides[what]; std::ranges::find(known, slide) == known.end())
            known.push_back(slide);
    }
    void Add(const Remarks& others)
    {
        for (const auto& [what, slides] : others._slides) {
            Add(what);
            for (const int slide : slides)
                AddOnSlide(slide, what);
        }
    }
    // What is the same on several slides is one line.
    QStringList Lines() const
    {
        constexpr int told = 5;
        QStringList lines;
        for (const auto& [what, slides] : _slides) {
            QStringList ids;
            for (const int id : slides)
                ids += QString::number(id);
            const auto rest = ids.size() - told;
            const auto place = (ids.size() > 1 ? "слайды " : "слайд ") + ids.mid(0, told).join(", ") +
                               (rest > 0 ? QString(" и ещё %1").arg(rest) : QString()) + ", ";
            lines += (ids.isEmpty() ? QString() : place) + what;
        }
        return lines;
    }

private:
    OrderedMap<QString, std::vector<int>> _slides; // by what is wrong there
};

} // namespace Code
