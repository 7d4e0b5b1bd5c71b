#pragma once

#include <filesystem>
#include <set>
#include <string>
#include <tuple>
#include <vector>

// The keys of messages that the code asks for. They are text literals: in calls that read catalogs or pass the key on,
// and in tables.
class KeysInCode
{
  public:
    explicit KeysInCode(const std::filesystem::path& root);

    // As a literal, or as an error class, with or without "QarZeb".
    bool Has(const std::string& text) const;
    // Catalogs and keys of the calls that name both.
    std::set<std::pair<std::string, std::string>> BesideCatalog() const;
    // Literals that look like a key and are none of the known ones, but stand where most are: at the same place of a
    // call, or of the rows of a table.
    std::set<std::string> Unknown(const std::set<std::string>& known) const;

  private:
    // File, call or table, and the number of commas before it there.
    using Place = std::tuple<std::string, std::string, int>;

    void Read(const std::string& file, const std::string& code);

    std::vector<std::pair<Place, std::string>> literals_;
    std::set<std::string> errorClasses_;
};
