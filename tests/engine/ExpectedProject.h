#pragma once

#include <array>
#include <filesystem>
#include <list>
#include <map>
#include <set>
#include <string>
#include <vector>

// What designers expect of documents that read each other's parameters and have their sizes in sheets, while their
// files are saved, copied and moved: where each file is found again, and from that the value of each parameter.
class ExpectedProject
{
  public:
    using Path = std::filesystem::path;
    using Rows = std::vector<int>; // of a sheet: a size each

    // All documents have the same parameters. The user sets the first one and a design table the second one. The others
    // are computed, each from two that stand before it here, in any documents.
    enum Parameter { Own, Size, Total, Second, Third };
    static constexpr int parameters = 5;

    static constexpr int sameFile = -1;
    struct Source {
        int file; // number of a document's file
        int parameter;

        friend auto operator<=>(const Source&, const Source&) = default;
    };
    struct Relation {
        double (*compute)(double, double);
        Source inputs[2];
    };
    // What undo takes back.
    struct Content {
        std::array<double, parameters> values;
        std::array<Relation, parameters> relations; // the first two aren't used
        std::set<Source> used;                      // parameters elsewhere that relations read, or did
        Rows rows;                                  // of the sheet, as the table has read them
        int row = 0;                                // the chosen one, from 1
    };
    // Where a stored document says that another file is: seen from its folder, and whole.
    struct Place {
        Path near, whole;
    };
    struct Document {
        char letter; // those with the same one are copies of each other
        // Knows what parameters of closed documents were. Others compute nothing from these.
        bool isProduct;
        Path file;  // without a folder until it is saved for the first time
        Path sheet; // where it was found or given
        Content content;
        std::map<Source, double> known = {}; // values of parameters elsewhere
        std::map<Path, Place> missing = {};  // files that weren't found when it was opened
    };

    // Documents. Open ones keep their addresses.

    std::list<Document>& Documents() { return documents_; }
    Document& Make(char letter, bool isProduct, const Path& sheet);
    Document& Open(const Path& file);
    void Save(Document& document, const Path& file);
    void Close(const Document& document);

    Source Refer(Document& document, const Document& other, int parameter);
    // All relations, as far as their inputs are there.
    void Compute();
    // The table reads its sheet, stays with that file from now on, and gives the chosen row.
    void ReadSheet(Document& document);
    // A missing one may lie beside the document now.
    Path SheetOf(const Document& document) const;
    bool HasSheet(const Document& document) const { return sheets_.contains(SheetOf(document)); }

    // Files

    std::vector<Path> Files() const;
    std::map<Path, Rows>& Sheets() { return sheets_; }
    // A file, or a folder with all that is in it.
    void Copy(const Path& from, const Path& to);
    void Remove(const Path& path);

  private:
    struct File {
        char letter; // of the document
        Path path;
    };
    struct Stored {
        Document document;
        Place sheet;
        std::map<int, Place> files; // by the numbers that the document uses
    };

    // Stands for a file that isn't there yet.
    static Path Nameless(char letter) { return std::string(1, letter); }
    Path FirstOf(char letter) const;
    bool IsThere(const Path& file) const { return stored_.contains(file) || sheets_.contains(file); }
    const Document* FindOpen(const Path& file) const;
    // Null while that document is closed.
    const double* FindValue(const Document& document, const Source& source) const;
    Place PlaceOf(const Path& file, const Document& document, const Path& folder) const;
    Path Find(const Place& place, Document& document) const;
    int NumberOf(char letter, const Path& file);

    std::list<Document> documents_; // in the order in which they were opened
    std::vector<File> files_;       // of documents to which others refer
    std::map<Path, Stored> stored_;
    std::map<Path, Rows> sheets_;
};
