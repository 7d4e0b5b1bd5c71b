#pragma once

#include <map>
#include <string>
#include <vector>

// The text of a document, to be changed by hand. Each of its features can have each type and each attribute.
class WrittenDocument
{
  public:
    struct Feature {
        std::string type, mark, names;
        std::map<int, std::vector<std::string>> values; // by the numbers of the attributes

        std::string Name() const { return names.substr(0, names.find('\n')); }
    };

    // Without its sum. All ids get that sign as their first one, which tells documents apart.
    WrittenDocument(const std::string& text, char id);

    std::string Text() const;
    std::string IdOf(std::size_t feature) const;
    // The number of the first feature with that type, or with that name, such as ".Width" or ":Formula.1".
    std::size_t Find(const std::string& typeOrName) const;
    // The number of the attribute, such as "23 0 0 result", which is declared when it isn't yet.
    int NumberOf(const std::string& attribute);

    std::vector<Feature> features;

  private:
    char id_;
    std::string head_;
    std::vector<std::string> attributes_;
};
