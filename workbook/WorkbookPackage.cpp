/*
 * Unpacks the parts of a zipped workbook on demand, keeps them as parsed XML, and writes the
 * changed ones back. Find looks in the table of parts first, then has ReadText unpack a part and
 * Parse enter it there. The table overrules the archive: a null entry hides a part that the
 * archive still has. Relations and content types are parts too, so their methods edit XML and must
 * set isChanged, or Save leaves the edit out. Save builds the new archive in memory, replaces the
 * file, and only then takes over the new bytes.
 */
#include "WorkbookPackage.h"

#include "FileFormat.h"
#include "QarFiles.h"
#include "QarReplaceFile.h"
#include "WorkbookError.h"
#include "XmlElements.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <new>
#include <zip.h>

namespace
{
// A small file may unpack to any size. This is enough for some five million cells.
constexpr std::int64_t mostMemory = std::int64_t(2) << 30, mostText = mostMemory / 4;
// Rough costs of what pugixml allocates besides the text; Parse charges them for each "<" and each
// "=".
constexpr std::int64_t elementMemory = 64, attributeMemory = 40;

constexpr const char* contentTypes = "[Content_Types].xml";
constexpr const char* contentType = "application/vnd.openxmlformats-officedocument.spreadsheetml.";
constexpr const char* relationType = "http://schemas.openxmlformats.org/officeDocument/2006/relationships";

[[noreturn]] void FailAsDamaged(const std::string& what)
{
    throw WorkbookError("The workbook is damaged: " + what + ". Open it in a spreadsheet program, and save it again.");
}

std::string ReadFile(const std::string& path)
{
    std::error_code error;
    const std::uintmax_t size = std::filesystem::file_size(path, error); // fails for folders and pipes, too
    if (error) throw WorkbookError("The workbook can't be read: " + error.message() + ".");
    if (size > std::uintmax_t(mostText)) throw WorkbookError("The workbook is too large.");
    std::string bytes; // of another size, perhaps, if somebody replaces the file now
    if (QarReadFile(path.c_str(), bytes) != 0)
        throw WorkbookError(std::string("The workbook can't be read: ") + std::strerror(errno) + ".");
    return bytes;
}

// Keeps the final slash: "xl/workbook.xml" gives "xl/". Without a slash, rfind gives npos, which
// wraps to 0 when 1 is added, so the folder is empty.
std::string FolderOf(const std::string& part) { return part.substr(0, part.rfind('/') + 1); }

// Relations name parts as seen from the folder of the one that they start from.
std::string Resolved(const std::string& from, const std::string& target)
{
    // A target that begins with "/" replaces the folder.
    const std::filesystem::path path = std::filesystem::path("/") / FolderOf(from) / target;
    // From "xl/worksheets/sheet1.xml", the target "../tables/table1.xml" becomes
    // "/xl/worksheets/../tables/table1.xml", then "xl/tables/table1.xml". The "/" in front goes
    // again because names in the archive have none.
    return path.lexically_normal().string().substr(1);
}

// Appends what pugixml writes, but carriage returns as "&#13;": a reader takes plain ones for line ends.
struct TextWriter : pugi::xml_writer {
    void write(const void* data, std::size_t size) override
    {
        std::string_view rest(static_cast<const char*>(data), size);
        for (std::size_t end; (end = rest.find('\r')) != rest.npos; rest.remove_prefix(end + 1))
            text.append(rest.substr(0, end)).append("&#13;");
        text.append(rest);
    }
    std::string text;
};

std::string Written(const pugi::xml_document& xml)
{
    // The declaration is kept by the parser and may name the encoding of the former file, but save
    // writes UTF-8.
    if (pugi::xml_attribute encoding = xml.first_child().attribute("encoding")) encoding.set_value("UTF-8");
    TextWriter writer;
    xml.save(writer, "", pugi::format_raw);
    return std::move(writer.text);
}
} // namespace

// Over a copy of the bytes: libzip frees what it has written over, also when told not to.
struct WorkbookPackage::Archive {
    Archive(const std::string& bytes, int flags)
    {
        zip_error_t error;
        zip_error_init(&error);
        void* copy = bytes.empty() ? nullptr : std::malloc(bytes.size());
        if (!copy && !bytes.empty()) throw std::bad_alloc();
        std::ranges::copy(bytes, static_cast<char*>(copy));
        // The 1 hands the copy over to the source, which frees it at its end. If no source comes
        // about, nobody has taken the copy, and it is freed here.
        source = zip_source_buffer_create(copy, bytes.size(), 1, &error);
        if (!source) std::free(copy);
        archive = source ? zip_open_from_source(source, flags, &error) : nullptr;
        // Copied because the message belongs to the error, which is torn down next.
        const std::string reason = zip_error_strerror(&error);
        zip_error_fini(&error);
        if (!archive) {
            // A failed opening leaves the source with the caller. The destructor doesn't run when
            // a constructor throws, so it has to be freed here.
            zip_source_free(source);
            FailAsDamaged(reason);
        }
        zip_source_keep(source); // Close reads from it when the archive has let it go
    }
    Archive(const Archive&) = delete;
    ~Archive()
    {
        // Null after Close. In all other cases this drops whatever was queued and gives back the
        // archive's own hold on the source; the next line gives back the one kept by the
        // constructor.
        if (archive) zip_discard(archive);
        zip_source_free(source);
    }
    void Check(bool succeeded)
    {
        if (!succeeded) throw WorkbookError(std::string("The workbook can't be written: ") + zip_strerror(archive));
    }
    // Ends the writing.
    std::string Close()
    {
        // When closing fails, the archive stays open: its message can still be read, and the
        // destructor discards it.
        Check(zip_close(archive) == 0);
        archive = nullptr;
        zip_stat_t status;
        std::string bytes;
        const bool isOpen = zip_source_stat(source, &status) == 0 && zip_source_open(source) == 0;
        if (isOpen) {
            bytes.resize(status.size);
            const std::int64_t read = zip_source_read(source, bytes.data(), bytes.size());
            zip_source_close(source);
            if (read == static_cast<std::int64_t>(bytes.size())) return bytes;
        }
        throw WorkbookError("The workbook can't be written: there isn't enough memory.");
    }

    zip_source_t* source = nullptr;
    zip_t* archive = nullptr;
};

WorkbookPackage::WorkbookPackage()
{
    // Marked as changed because there is no archive to copy it from: Save would leave it out
    // otherwise.
    Parse(contentTypes, "<Types xmlns=\"http://schemas.openxmlformats.org/package/2006/content-types\">"
                        "<Default Extension=\"rels\" "
                        "ContentType=\"application/vnd.openxmlformats-package.relationships+xml\"/>"
                        "<Default Extension=\"xml\" ContentType=\"application/xml\"/></Types>")
        .isChanged = true;
}

WorkbookPackage::WorkbookPackage(const std::string& path) : bytes_(ReadFile(path))
{
    CheckFileFormat(bytes_);
    archive_ = std::make_unique<Archive>(bytes_, ZIP_RDONLY);
}

WorkbookPackage::~WorkbookPackage() = default;

std::string WorkbookPackage::ReadText(zip* archive, std::uint64_t index)
{
    zip_stat_t status;
    if (zip_stat_index(archive, index, 0, &status) != 0 || !(status.valid & ZIP_STAT_SIZE))
        FailAsDamaged("a part is missing");
    if (status.size > std::uint64_t(std::min(mostText, mostMemory - memory_)))
        throw WorkbookError("The workbook holds too much to be read.");
    std::string text(status.size, '\0');
    zip_file_t* file = zip_fopen_index(archive, index, 0);
    std::uint64_t length = 0;
    // The last reading finds the end, and whether the sum is right.
    for (std::int64_t read = 1; file && read > 0; length += read) {
        char end;
        // Once the text is full, one more byte is asked for. With 5 bytes announced, the readings
        // may give 5 and then 0, which is the good end. A sixth byte makes the length exceed the
        // size, and a part that ends early leaves the loop with too short a length; both end in
        // the error below.
        read = length < text.size() ? zip_fread(file, text.data() + length, text.size() - length)
                                    : zip_fread(file, &end, 1);
        if (read < 0 || length + read > text.size()) break;
        if (read == 0 && length == text.size()) {
            zip_fclose(file);
            return text;
        }
    }
    const std::string reason = file ? zip_file_strerror(file) : zip_strerror(archive);
    if (file) zip_fclose(file);
    FailAsDamaged(reason);
}

WorkbookPackage::Part& WorkbookPackage::Parse(const std::string& name, std::string text)
{
    const auto count = [&](char c) { return static_cast<std::int64_t>(std::ranges::count(text, c)); };
    // An estimate on the high side, made before parsing: closing tags and "=" within texts count
    // as well. For <a b="c"/> it is 10 + 64 + 40 = 114 bytes. Nothing is subtracted when a part is
    // removed or replaced.
    memory_ += static_cast<std::int64_t>(text.size()) + count('<') * elementMemory + count('=') * attributeMemory;
    if (memory_ > mostMemory) throw WorkbookError("The workbook holds too much to be read.");

    auto part = std::make_unique<Part>();
    // The text has to be in its final place before it is parsed, since the XML points into it. The
    // part lives on the heap, so moving its pointer into the table leaves both where they are.
    part->text = std::move(text);
    // Comments, declarations and the like are kept so that they survive saving. A text of blanks
    // only is kept where it is the sole content of an element, as in <t> </t>. Embedding puts a
    // first text into its element instead of a node of its own, which saves memory.
    constexpr unsigned kept = pugi::parse_full | pugi::parse_ws_pcdata_single | pugi::parse_embed_pcdata;
    const pugi::xml_parse_result result = part->xml.load_buffer_inplace(part->text.data(), part->text.size(), kept);
    if (!result) FailAsDamaged(name + ": " + result.description());
    // Replaces a part of the same name, which makes references to the former one invalid. After an
    // error in the XML, the table is as before.
    return *(parts_[name] = std::move(part));
}

WorkbookPackage::Part* WorkbookPackage::Find(const std::string& name)
{
    // An entry counts even when it is null: a removed part must not come back from the archive.
    if (const auto known = parts_.find(name); known != parts_.end()) return known->second.get();
    // LinkedByKind and LinkedById give an empty name when there is no link, so their results can
    // be passed on unchecked.
    if (!archive_ || name.empty()) return nullptr;
    const std::int64_t index = zip_name_locate(archive_->archive, name.c_str(), ZIP_FL_NOCASE);
    return index < 0 ? nullptr : &Parse(name, ReadText(archive_->archive, index));
}

WorkbookPackage::Part& WorkbookPackage::Get(const std::string& name)
{
    if (Part* part = Find(name)) return *part;
    FailAsDamaged(name.empty() ? "a part is missing" : "its part " + name + " is missing");
}

WorkbookPackage::Part& WorkbookPackage::Add(const std::string& name, const std::string& type, std::string text)
{
    Part& part = Parse(name, std::move(text));
    part.isChanged = true;
    if (!type.empty()) SetContentType(name, contentType + type);
    return part;
}

void WorkbookPackage::Remove(const std::string& name)
{
    // The null entry tells Save to delete the part from the archive. References to the part end
    // here. Relations that lead to it stay until Unlink is called.
    parts_[name] = nullptr;
    Part& types = Get(contentTypes);
    pugi::xml_node list = types.xml.document_element();
    for (pugi::xml_node type = list.first_child(), next; type; type = next) {
        // Fetched before the element may be removed, as a removed one no longer leads to its
        // neighbour.
        next = type.next_sibling();
        // Entries for a file extension have no PartName, which reads as empty, so they never
        // match.
        if (type.attribute("PartName").value() != "/" + name) continue;
        RemoveElement(type);
        types.isChanged = true;
    }
}

void WorkbookPackage::SetContentType(const std::string& name, const std::string& type)
{
    Part& types = Get(contentTypes);
    pugi::xml_node entry = types.xml.document_element().first_child();
    while (entry && entry.attribute("PartName").value() != "/" + name) entry = entry.next_sibling();
    // An entry that the part already has is changed instead, so that no part gets two.
    if (!entry) entry = Append(types.xml.document_element(), "Override");
    SetAttribute(entry, "PartName", "/" + name);
    SetAttribute(entry, "ContentType", type);
    types.isChanged = true;
}

WorkbookPackage::Part& WorkbookPackage::Relations(const std::string& from)
{
    // "xl/workbook.xml" has its relations in "xl/_rels/workbook.xml.rels". An empty name gives
    // "_rels/.rels", those of the package itself.
    const std::string folder = FolderOf(from), name = folder + "_rels/" + from.substr(folder.size()) + ".rels";
    if (Part* part = Find(name)) return *part;
    // Not marked as changed: merely asking for links adds no part to the file. Link marks it when
    // there is something to write.
    return Parse(name, "<Relationships xmlns=\"http://schemas.openxmlformats.org/package/2006/relationships\"/>");
}

std::string WorkbookPackage::LinkedByKind(const std::string& from, std::string_view kind)
{
    const std::vector<std::string> all = AllLinkedByKind(from, kind);
    return all.empty() ? std::string() : all.front();
}

std::vector<std::string> WorkbookPackage::AllLinkedByKind(const std::string& from, std::string_view kind)
{
    std::vector<std::string> found;
    for (const pugi::xml_node relation : Relations(from).xml.document_element().children())
        if (std::string_view(relation.attribute("Type").value()).ends_with(kind))
            found.push_back(Resolved(from, relation.attribute("Target").value()));
    return found;
}

std::string WorkbookPackage::LinkedById(const std::string& from, std::string_view id)
{
    for (const pugi::xml_node relation : Relations(from).xml.document_element().children())
        if (relation.attribute("Id").value() == id) return Resolved(from, relation.attribute("Target").value());
    return {};
}

std::string WorkbookPackage::Link(const std::string& from, const std::string& to, const std::string& kind)
{
    Part& relations = Relations(from);
    int number = 1;
    while (!LinkedById(from, "rId" + std::to_string(number)).empty()) ++number;
    const std::string id = "rId" + std::to_string(number);
    pugi::xml_node relation = Append(relations.xml.document_element(), "Relationship");
    SetAttribute(relation, "Id", id);
    SetAttribute(relation, "Type", relationType + kind);
    // With "/" in front the target doesn't depend on the folder of `from`, and Resolved gives back
    // `to` as it is.
    SetAttribute(relation, "Target", "/" + to);
    relations.isChanged = true;
    return id;
}

void WorkbookPackage::Unlink(const std::string& from, const std::string& to)
{
    Part& relations = Relations(from);
    pugi::xml_node list = relations.xml.document_element();
    for (pugi::xml_node relation = list.first_child(), next; relation; relation = next) {
        next = relation.next_sibling();
        // Compared after resolving, so that relative and absolute targets of the same part both
        // match.
        if (Resolved(from, relation.attribute("Target").value()) != to) continue;
        RemoveElement(relation);
        relations.isChanged = true;
    }
}

void WorkbookPackage::Save(const std::string& path)
{
    std::vector<std::string> written; // until the archive is complete
    // libzip reads these texts only when the archive is closed. Growing the vector would move the
    // strings, and with them the characters of short ones, while libzip still has their former
    // address.
    written.reserve(parts_.size());
    Archive archive(bytes_, bytes_.empty() ? ZIP_CREATE | ZIP_TRUNCATE : 0);
    zip_t* file = archive.archive;
    for (const auto& [name, part] : parts_) {
        // A null part goes on to the deletion below. An unchanged one is left to libzip, which
        // copies it from the former bytes.
        if (part && !part->isChanged) continue;
        // A part replaced in place would be compressed as strongly, and as slowly, as can be.
        const std::int64_t former = zip_name_locate(file, name.c_str(), ZIP_FL_NOCASE);
        if (former >= 0) archive.Check(zip_delete(file, former) == 0);
        if (!part) continue;
        const std::string& text = written.emplace_back(Written(part->xml));
        zip_source_t* source = zip_source_buffer(file, text.data(), text.size(), 0);
        archive.Check(source);
        const std::int64_t index = zip_file_add(file, name.c_str(), source, ZIP_FL_ENC_UTF_8);
        // The archive owns the source only if adding succeeded.
        if (index < 0) zip_source_free(source);
        archive.Check(index >= 0 && zip_set_file_compression(file, index, ZIP_CM_DEFLATE, 1) == 0);
    }
    std::string bytes = archive.Close();
    if (const int reason = QarReplaceFile(path, bytes))
        throw WorkbookError(std::string("The workbook can't be written: ") + std::strerror(reason) + ".");
    // Reached only when the file has been replaced. After an earlier failure the former bytes and
    // all marks of changes are still there, so saving can be tried again.
    archive_.reset();
    bytes_ = std::move(bytes);
    archive_ = std::make_unique<Archive>(bytes_, ZIP_RDONLY);
    for (const auto& [name, part] : parts_)
        if (part) part->isChanged = false;
}
