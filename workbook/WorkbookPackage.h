#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <pugixml.hpp>
#include <string>
#include <string_view>
#include <vector>

struct zip;

// The file of a workbook: XML documents, its parts, in a zip archive. Relations link them: each has an id, a kind and
// the name of a part. A part is read when it is first asked for; saving writes changed parts anew and copies all else.
//
// The whole file is kept in memory, so that another program may replace it at any time.
class WorkbookPackage
{
  public:
    struct Part {
        std::string text; // `xml` points into it
        pugi::xml_document xml;
        bool isChanged = false;
    };

    // Without any part.
    WorkbookPackage();
    // Raises a WorkbookError, as all that reads or writes.
    explicit WorkbookPackage(const std::string& path);
    ~WorkbookPackage();

    // Null when there is none.
    Part* Find(const std::string& name);
    Part& Get(const std::string& name);
    // `type` is the end of its content type.
    Part& Add(const std::string& name, const std::string& type, std::string text);
    void Remove(const std::string& name);
    void SetContentType(const std::string& name, const std::string& type);

    // The part that another one is linked to; empty when there is none. `kind` is the end of the relation's type.
    std::string LinkedByKind(const std::string& from, std::string_view kind);
    std::vector<std::string> AllLinkedByKind(const std::string& from, std::string_view kind);
    std::string LinkedById(const std::string& from, std::string_view id);
    // Gives the new relation's id.
    std::string Link(const std::string& from, const std::string& to, const std::string& kind);
    void Unlink(const std::string& from, const std::string& to);

    void Save(const std::string& path);

  private:
    struct Archive;

    std::string ReadText(zip* archive, std::uint64_t index);
    Part& Parse(const std::string& name, std::string text);
    Part& Relations(const std::string& from);

    std::string bytes_; // of the archive
    std::unique_ptr<Archive> archive_;
    std::map<std::string, std::unique_ptr<Part>> parts_; // null: removed, or none
    std::int64_t memory_ = 0;                            // at most taken by all parts
};
