#pragma once

#include <QImage>

#include <vector>

namespace Code {

// A picture that lies somewhere on a larger, otherwise transparent one.
struct PersonLayer
{
    QImage Image; // null: it can't be had
    QPoint Place;
    QSize Whole;

    bool IsThere() const { return !Image.isNull(); }
};

struct PersonDrawing
{
    QImage Picture;                 // null: nobody
    bool IsComplete = false;        // no layer is missing
    std::vector<QString> Late{};    // of the missing ones, those that may still come
    std::vector<QString> Awaited{}; // of these, those that are on their way
    QString Key{};                  // what it was made of: another one when a file has been corrected
};

// From any thread, both.

// Without its transparent margins: most layers are small, and many are kept while somebody is dressed.
PersonLayer Trim(const QImage& whole);
// One picture of that size, the first layer lowest.
QImage ComposePerson(const std::vector<PersonLayer>& layers, QSize size);

} // namespace Code
