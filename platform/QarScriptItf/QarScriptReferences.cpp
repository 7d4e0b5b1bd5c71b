/*
 * Makes the references through which programs are found by name, from texts in memory, the scripts
 * of a document, a folder or one project file. Behind each reference stands a store: the one in
 * memory keeps track of the programs that it makes, while the others override Read to fetch a text
 * by its name. The stores for files are handed out only when their path exists. QarIsScriptFile
 * shares the reading of files with them, but parses the text at once.
 */
#include "QarScriptReferences.h"

#include "QarDocument.h"
#include "QarFiles.h"
#include "QarIAlias.h"
#include "QarIZebMacrosSet.h"
#include "QarIsUtf8.h"
#include "QarNameForms.h"
#include "QarScriptCode.h"
#include "QarScriptError.h"
#include "QarScriptProgram.h"
#include "QarScriptStore.h"
#include "QarSysWeakRef.h"

#include <map>

// Memory

namespace
{
class QarScriptMemory : public QarScriptStore
{
    QAR_CLASS(QarScriptMemory, QarScriptStore)
  public:
    HRESULT FindProgram(const QarUnicodeString& name, QarIScriptProgram_var& program) override;
    HRESULT MakeProgram(const QarUnicodeString& name, int kind, QarIScriptProgram_var& program) override;
    HRESULT GetNumber(const QarUnicodeString& name, int& number) override;
    HRESULT Load(int number, const QarUnicodeString& text) override;

  private:
    bool Read(const QarUnicodeString&, QarUnicodeString&) const override { return false; }
    static QarScriptProgram* Of(const QarBaseUnknown_WR& program)
    {
        return QarCast<QarScriptProgram>(program.GetComponent());
    }

    // Weak references: an entry doesn't keep its program alive, and Of gives null once the program
    // is gone.
    std::map<int, QarBaseUnknown_WR> programs_; // by number
    int lastNumber_ = 0;
};

HRESULT QarScriptMemory::FindProgram(const QarUnicodeString& name, QarIScriptProgram_var& program)
{
    int number = 0;
    const HRESULT status = GetNumber(name, number);
    // The number comes from GetNumber, so it is a key of the map and the brackets add no entry.
    program = SUCCEEDED(status) ? Of(programs_[number]) : nullptr;
    return status;
}

HRESULT QarScriptMemory::MakeProgram(const QarUnicodeString& name, int, QarIScriptProgram_var& program)
{
    // Without this the map would grow with each program made. Numbers aren't used again, so an old
    // number fails in Load instead of reaching a newer program.
    std::erase_if(programs_, [](const auto& entry) { return !Of(entry.second); });
    program = QarMake<QarScriptProgram>(name);
    programs_[++lastNumber_] = QarBaseUnknown_var(program);
    return S_OK;
}

HRESULT QarScriptMemory::GetNumber(const QarUnicodeString& name, int& number)
{
    // The map is ordered by number, so of two living programs with the same name the older one is
    // found. `number` stays as it is on failure.
    for (const auto& [key, entry] : programs_) {
        const QarScriptProgram* program = Of(entry);
        if (!program || !(program->Name() == name)) continue;
        number = key;
        return S_OK;
    }
    return E_FAIL;
}

HRESULT QarScriptMemory::Load(int number, const QarUnicodeString& text)
{
    const auto found = programs_.find(number);
    QarScriptProgram* program = found == programs_.end() ? nullptr : Of(found->second);
    if (!program) return E_FAIL;
    program->SetText(text);
    return S_OK;
}
} // namespace

HRESULT QarScriptMemoryRef::CreateReference(const char*, QarIScriptReference_var& reference)
{
    // One store for all callers, whatever name they pass: a program made through one reference is
    // found through the next.
    static const auto memory = QarMake<QarScriptMemory>();
    reference = memory;
    return S_OK;
}

// Documents

namespace
{
class QarDocumentScripts : public QarScriptStore
{
    QAR_CLASS(QarDocumentScripts, QarScriptStore)
  public:
    explicit QarDocumentScripts(QarDocument* document) : document_(QarBaseUnknown_var(document)) {}

    bool Exists() const override { return Scripts().Size() > 0; }

  private:
    bool Read(const QarUnicodeString& name, QarUnicodeString& text) const override;
    // None when the document is closed.
    QarListValQarISpecObject_var Scripts() const;

    // Weak, so that a reference to the scripts doesn't hold the document.
    const QarBaseUnknown_WR document_;
};

QarListValQarISpecObject_var QarDocumentScripts::Scripts() const
{
    auto* document = QarCast<QarDocument>(document_.GetComponent());
    return QarScriptsBelow(document ? document->GetLiteralsRoot() : NULL_var);
}

bool QarDocumentScripts::Read(const QarUnicodeString& name, QarUnicodeString& text) const
{
    // Kept in a variable, since `script` points into this list.
    const QarListValQarISpecObject_var scripts = Scripts();
    const auto script = QarFindNamed(scripts, name, QarAliasOf);
    if (script == scripts.end()) return false;
    const HRESULT status = QarIJuxVBScript_var(*script)->GetCompleteScriptText(text);
    text.ReplaceSubString(")\n", "): "); // errors tell the line that the user wrote, who sees no heading
    return SUCCEEDED(status);
}
} // namespace

HRESULT QarScriptDocumentRef::CreateReference(QarDocument* document, QarIScriptReference_var& reference)
{
    reference = NULL_var;
    if (!document) return E_INVALIDARG;
    reference = QarMake<QarDocumentScripts>(document);
    return S_OK;
}

// Files

namespace
{
bool ReadScriptFile(const QarUnicodeString& path, QarUnicodeString& text)
{
    std::string content;
    if (QarReadFile(path, content) != 0) return false;
    text = QarUnicodeString(QarWithoutMark(content));
    return true;
}

// Every file of the folder is a program.
class QarScriptFolder : public QarScriptStore
{
    QAR_CLASS(QarScriptFolder, QarScriptStore)
  public:
    explicit QarScriptFolder(const QarUnicodeString& path) : path_(path) {}

    // With the separator behind it nothing but a folder is found.
    bool Exists() const override { return path_.GetLengthInChar() && QarFileAccess(path_ + "\\", 0) == 0; }

  private:
    bool HasFiles() const override { return true; }
    bool Read(const QarUnicodeString& name, QarUnicodeString& text) const override
    {
        // A name with a slash or backslash is refused, so "sub\a" isn't found even if the folder
        // has such a file below it.
        const bool leadsElsewhere = name.Units().find_first_of(u"/\\") != std::u16string_view::npos;
        QarUnicodeString path;
        QarMakePath(path_, name, path);
        return !leadsElsewhere && ReadScriptFile(path, text);
    }

    const QarUnicodeString path_;
};

class QarScriptProject : public QarScriptStore
{
    QAR_CLASS(QarScriptProject, QarScriptStore)
  public:
    explicit QarScriptProject(const QarUnicodeString& path) : path_(path) {}

    bool Exists() const override { return QarFileAccess(path_, 0) == 0; }

  private:
    bool HasFiles() const override { return true; }
    bool Read(const QarUnicodeString& name, QarUnicodeString& text) const override
    {
        return name == ProgramName() && ReadScriptFile(path_, text);
    }
    QarUnicodeString ProgramName() const
    {
        // The ending is cut by its length: "C:\work\Plan.qarvba" gives "Plan.qarvba", and 11 - 7
        // characters leave "Plan". Without a separator npos + 1 is 0 and nothing is cut in front.
        // The minimum keeps a name of fewer than 7 characters from wrapping below 0.
        constexpr std::u16string_view ending = u".qarvba"; // in any case
        std::u16string_view name = path_.Units();
        name.remove_prefix(name.find_last_of(u"/\\") + 1);
        return QarUnicodeString(name.substr(0, name.size() - std::min(name.size(), ending.size())));
    }

    const QarUnicodeString path_;
};

// The store is made first and then asked whether its path exists. If it doesn't, the reference
// becomes null and the store is dropped.
template <class Store>
HRESULT Refer(const QarUnicodeString& path, QarIScriptReference_var& reference)
{
    const auto store = QarMake<Store>(path);
    reference = store->Exists() ? store : NULL_var;
    return reference ? S_OK : E_FAIL;
}
} // namespace

HRESULT QarScriptDirectoryRef::CreateReference(const QarUnicodeString& folder, QarIScriptReference_var& reference)
{
    return Refer<QarScriptFolder>(folder, reference);
}

HRESULT QarScriptQarVBARef::CreateReference(const QarUnicodeString& path, QarIScriptReference_var& reference)
{
    return Refer<QarScriptProject>(path, reference);
}

// Parses the text without running it. A file that can't be read and a text with a mistake both
// give false, not an error.
bool QarIsScriptFile(const QarUnicodeString& path)
{
    QarUnicodeString text;
    if (!ReadScriptFile(path, text)) return false;
    try {
        return QarScriptCode(text).Main();
    } catch (const QarScriptError::ThrowSmartPtr&) {
        return false;
    }
}
