/*
 * Goes through the C++ sources in chosen folders below a root and collects each text literal with
 * its place: the file, the name before the innermost open bracket, and the commas passed there.
 * The constructor fills literals_ and errorClasses_ by way of Read, and the queries work on these
 * alone. BesideCatalog needs the literals in the order in which they stand in a file.
 */
#include "KeysInCode.h"

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>

// The cast is needed since isalnum is undefined for negative values, which bytes beyond ASCII can
// be as char.
static bool IsOfWord(char sign) { return std::isalnum(static_cast<unsigned char>(sign)) || sign == '_'; }

KeysInCode::KeysInCode(const std::filesystem::path& root)
{
    for (const auto& part : std::filesystem::directory_iterator(root)) {
        const std::string name = part.path().filename();
        if (!name.starts_with("Qar") && name != "include" && name != "platform" && name != "host") continue;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(part)) {
            const std::string path = entry.path();
            if (!path.ends_with(".cpp") && !path.ends_with(".h")) continue;
            std::ifstream file(path);
            Read(path, {std::istreambuf_iterator<char>(file), {}});
        }
    }
}

// A bracket is named after the word before it. So all rows of a table have its name.
void KeysInCode::Read(const std::string& file, const std::string& code)
{
    // The lowest entry stands for the file outside of all brackets. It is never popped, so
    // open.back() exists even after a closing bracket too many.
    std::vector<Place> open = {{file, "", 0}};
    std::string word;
    for (std::size_t i = 0; i < code.size();) {
        const std::size_t begin = i++;
        const char sign = code[begin];
        auto& [_, within, position] = open.back();
        if (code.compare(begin, 2, "//") == 0) {
            i = code.find('\n', i);
        } else if (code.compare(begin, 2, "/*") == 0) {
            i = code.find("*/", i) + 2;
        } else if (sign == '"' || sign == '\'') {
            while (code[i] != sign) i += code[i] == '\\' ? 2 : 1;
            // Escapes stay as the source has them: \n is kept as two signs.
            if (sign == '"') literals_.emplace_back(open.back(), code.substr(begin + 1, i - begin - 1));
            ++i;
        } else if (IsOfWord(sign)) {
            // The ' in 1'000 belongs to the number. Else it would begin a character literal and
            // swallow the code behind it.
            const bool isNumber = std::isdigit(static_cast<unsigned char>(sign));
            while (IsOfWord(code[i]) || (isNumber && code[i] == '\'')) ++i;
            word = code.substr(begin, i - begin);
            if (within == "QAR_ERROR(" && position == 0) errorClasses_.insert(word);
        } else if (sign == '(' || sign == '[' || sign == '{') {
            open.emplace_back(file, word + sign, 0);
        } else if ((sign == ')' || sign == ']' || sign == '}') && open.size() > 1) {
            // Must come before pop_back, which destroys what `within` refers to. With the name
            // back in `word`, the brace in table[] = { is called "table{" and not after something
            // inside the brackets.
            word = within.substr(0, within.size() - 1);
            open.pop_back();
        } else if (sign == ',') {
            ++position;
        } else if (sign == ';') {
            position = 0;
        }
    }
}

bool KeysInCode::Has(const std::string& text) const
{
    const auto isText = [&](const auto& literal) { return literal.second == text; };
    return errorClasses_.contains(text) || errorClasses_.contains("QarZeb" + text) ||
           std::ranges::any_of(literals_, isText);
}

std::set<std::pair<std::string, std::string>> KeysInCode::BesideCatalog() const
{
    std::set<std::pair<std::string, std::string>> found;
    // Catalog and key must be neighbours: QarGetNlsString("A", "B") gives the pair A, B. When the
    // catalog is a variable, there is no literal at place 0 and the call is left out.
    for (std::size_t i = 1; i < literals_.size(); ++i) {
        const auto& [catalog, key] = std::tie(literals_[i - 1], literals_[i]);
        const std::string& file = std::get<0>(key.first);
        if (catalog.first == Place(file, "QarGetNlsString(", 0) && key.first == Place(file, "QarGetNlsString(", 1))
            found.emplace(catalog.second, key.second);
    }
    return found;
}

std::set<std::string> KeysInCode::Unknown(const std::set<std::string>& known) const
{
    const auto looksLikeKey = [](const std::string& text) {
        const auto fits = [](char sign) { return IsOfWord(sign) || sign == '.'; };
        return text.size() > 3 && std::isupper(static_cast<unsigned char>(text[0])) && std::ranges::all_of(text, fits);
    };
    // For each place the keys less the others. Calls of one name most often mean the same in all files.
    std::map<Place, int> keys;
    const auto everywhere = [](Place place) {
        std::get<0>(place) = "";
        return place;
    };
    for (const auto& [place, text] : literals_) {
        if (!looksLikeKey(text)) continue;
        // Three known keys and a strange one give 2, so the strange one is reported. One of each
        // gives 0, and it is not.
        const int vote = known.contains(text) ? 1 : -1;
        keys[place] += vote;
        if (std::get<1>(place).ends_with('(')) keys[everywhere(place)] += vote;
    }
    std::set<std::string> unknown;
    // A second pass, as the votes of a place are complete only after all literals have been
    // counted.
    for (const auto& [place, text] : literals_)
        if (looksLikeKey(text) && !known.contains(text) && (keys[place] > 0 || keys[everywhere(place)] > 0))
            unknown.insert(text);
    return unknown;
}
