/*
 * Takes a document's text apart into its head, attributes and features, and puts it together again
 * after a test has changed the features. Features refer to their type by name while in memory, and
 * Text gives types new numbers and features new ids from their order. Attributes keep their
 * numbers, because the values are stored under these.
 */
#include "WrittenDocument.h"

#include <algorithm>
#include <cctype>
#include <gtest/gtest.h>
#include <sstream>

namespace
{
WrittenDocument::Feature ReadFeature(const std::string& line, const std::vector<std::string>& types)
{
    // The line has a type number, two words kept as the mark, and an id that is dropped, since
    // Text makes a new one. A type must be declared above its first use, or at() throws.
    std::istringstream words(line.substr(1)); // behind the "*"
    std::size_t type = 0;
    std::string state, stamp;
    words >> type >> state >> stamp;
    return {types.at(type), state + " " + stamp, "", {}};
}

std::vector<std::string> ReadEntries(const std::string& value)
{
    std::vector<std::string> entries;
    std::istringstream rest(value);
    for (std::string entry; std::getline(rest, entry, '\t');) entries.push_back(entry);
    return entries;
}
} // namespace

WrittenDocument::WrittenDocument(const std::string& text, char id) : id_(id)
{
    std::vector<std::string> types;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        // Without a space, find gives npos, and npos + 1 is 0: `rest` is then the whole line. That
        // is why a value line with only its number is handled separately below.
        const std::string rest = line.substr(std::min(line.size(), line.find(' ') + 1));
        if (line.starts_with("startup "))
            types.push_back(rest);
        else if (line.starts_with("attribute "))
            attributes_.push_back(rest);
        else if (line[0] == '*')
            features.push_back(ReadFeature(line, types));
        else if (features.empty())
            head_ += line + "\n";
        else if (std::isdigit(line[0]))
            features.back().values[std::stoi(line)] = ReadEntries(line.find(' ') == line.npos ? "" : rest);
        else
            features.back().names += line + "\n";
    }
}

std::string WrittenDocument::Text() const
{
    std::ostringstream text;
    text << head_;
    std::map<std::string, std::size_t> types;
    // Types are numbered by their first use. One that no feature has any more gets no line, and a
    // new one needs no other preparation.
    for (const Feature& feature : features)
        if (types.try_emplace(feature.type, types.size()).second) text << "startup " << feature.type << "\n";
    for (const std::string& attribute : attributes_) text << "attribute " << attribute << "\n";
    for (std::size_t i = 0; i < features.size(); ++i) {
        const auto& [type, mark, names, values] = features[i];
        text << "*" << types[type] << " " << mark << " " << IdOf(i) << "\n" << names;
        for (const auto& [attribute, entries] : values) {
            text << attribute;
            // A space parts the number from the first entry, and tabs part the entries. Without
            // entries, the number stands alone.
            const char* before = " ";
            for (const std::string& entry : entries) text << std::exchange(before, "\t") << entry;
            text << "\n";
        }
    }
    return text.str();
}

std::string WrittenDocument::IdOf(std::size_t feature) const
{
    const std::string number = std::to_string(feature);
    // Ids have 32 signs: feature 12 gets the sign, 29 zeros and "12". Inserting or removing a
    // feature shifts the ids of those behind it.
    return id_ + std::string(31 - number.size(), '0') + number;
}

std::size_t WrittenDocument::Find(const std::string& typeOrName) const
{
    const auto found = std::ranges::find_if(
        features, [&](const Feature& feature) { return feature.type == typeOrName || feature.Name() == typeOrName; });
    // If nothing is found, the test fails and the result is features.size(), which is no valid
    // index.
    EXPECT_NE(found, features.end()) << typeOrName;
    return found - features.begin();
}

int WrittenDocument::NumberOf(const std::string& attribute)
{
    const auto found = std::ranges::find(attributes_, attribute);
    // Taken before push_back, which can invalidate `found`. For a new attribute it is the former
    // size, and so the index it is about to get.
    const auto number = found - attributes_.begin();
    if (found == attributes_.end()) attributes_.push_back(attribute);
    return static_cast<int>(number);
}
