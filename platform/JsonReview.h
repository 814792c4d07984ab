#pragma once

#include <QByteArray>

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Code {

class JsonError;

// Collects all that doesn't fit its record in a JSON text, not only the first mistake, for whoever corrects the text.
// As long as one lives, reading on its thread goes on after such a value, and its member keeps its default.
class JsonReview
{
public:
    struct Misfit
    {
        std::string Place; // "[5].choices[0].price"
        std::string What;  // "not a whole number"
    };
    // A key that no record has, and the one that was probably meant.
    struct Misspelling
    {
        std::string Place;
        std::string Meant;
    };

    JsonReview();
    ~JsonReview();
    JsonReview(const JsonReview&) = delete;

    static JsonReview* Current();
    void Enter(const std::string& place);
    void Leave();
    void Add(const JsonError& error);
    void AddKey(std::string_view key, std::string_view meant);

    std::vector<Misfit> Misfits;
    std::vector<Misspelling> Misspellings;

private:
    std::string Way() const;

    std::vector<std::string> _way;
    JsonReview* _outer;
};

namespace Json {

constexpr std::string_view Blanks = " \t\r\n"; // between values

// Some editors mark a text with its encoding. Gives it as UTF-8 without the mark, and nothing when there is none.
std::optional<QByteArray> Unmark(QByteArrayView text);
// The text's first value, without what stands before and after it.
std::string_view FirstValue(std::string_view text);
// The value at "[5].choices[0].price", as it stands in a text that can be read; empty when it isn't there.
std::string_view FindValue(std::string_view text, std::string_view place);

} // namespace Json

} // namespace Code
