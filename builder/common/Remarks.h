#pragma once

#include "builder/common/Explain.h"
#include "platform/Json.h"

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
        QStringList lines;
        for (const auto& [what, slides] : _slides) {
            QStringList ids;
            for (const int id : slides)
                ids += QString::number(id);
            const auto place = (ids.size() > 1 ? "слайды " : "слайд ") + ListFirst(5, ids) + ", ";
            lines += (ids.isEmpty() ? QString() : place) + what;
        }
        return lines;
    }

private:
    OrderedMap<QString, std::vector<int>> _slides; // by what is wrong there
};

} // namespace Code
