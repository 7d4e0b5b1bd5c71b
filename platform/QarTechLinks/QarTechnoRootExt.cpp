#include "QarTechnoRootExt.h"

#include "QarosNameOf.h"
#include "QarosProductStructure.h"

#include <string_view>

namespace
{
constexpr std::u16string_view productKind = u"Product", publicationKind = u"Publication";

struct Step {
    std::u16string_view kind, name;
};

// Takes the next step from the front of a path.
Step NextStep(std::u16string_view& path)
{
    const std::u16string_view step = path.substr(0, path.find(u'!'));
    path.remove_prefix(std::min(step.size() + 1, path.size()));
    const std::size_t colon = step.find(u':');
    if (colon == step.npos) return {};
    return {step.substr(0, colon), step.substr(colon + 1)};
}

// False for a name that would not be found again.
bool AppendStep(std::u16string_view kind, const QarUnicodeString& name, QarUnicodeString& path)
{
    if (!name.GetLengthInChar() || name.SearchSubString("!") >= 0) return false;
    if (path.GetLengthInChar()) path += "!";
    path += QarUnicodeString(kind) + ":" + name;
    return true;
}

HRESULT Query(const QarosPublication_var& publication, const IID& interfaceId, void** object)
{
    if (SUCCEEDED(publication->QueryInterface(interfaceId, object))) return S_OK;
    QarBaseUnknown* shown = nullptr;
    publication->get_ValuedObject(shown);
    const QarBaseUnknown_var valued = QarTake(shown);
    return valued ? valued->QueryInterface(interfaceId, object) : E_FAIL;
}
} // namespace

wchar_t* QarTechnoRootExt::Give(const QarUnicodeString& text)
{
    auto* given = new wchar_t[text.GetLengthInChar() + 1];
    text.ConvertToWideChar(given);
    return given;
}

HRESULT QarTechnoRootExt::GetPathName(const QarListPtrQarITechnoLinkable& products, QarBaseUnknown* object,
                                      wchar_t*& path)
{
    path = nullptr;
    QarUnicodeString text;
    for (QarITechnoLinkable* product : products)
        if (!AppendStep(productKind, QarosNameOf(QarosProduct_var(product)), text)) return E_FAIL;
    const QarosPublication_var publication = object;
    if (!products.Size() || !AppendStep(publicationKind, QarosNameOf(publication), text)) return E_FAIL;
    path = Give(text);
    return S_OK;
}

HRESULT QarTechnoRootExt::GetObject(const wchar_t* path, const IID& interfaceId, void** object)
{
    return GetPathObject(path, interfaceId, nullptr, object);
}

// The first product is the one to which the object belongs now, whatever its name was when the path was made.
HRESULT QarTechnoRootExt::GetPathObject(const wchar_t* path, const IID& interfaceId,
                                        QarListPtrQarITechnoLinkable* products, void** object)
{
    *object = nullptr;
    const QarUnicodeString text = path;
    std::u16string_view rest = text.Units();
    if (NextStep(rest).kind != productKind) return E_FAIL;
    void* first = nullptr;
    GetNamedObject(L"Product", IID_QarosProduct, &first);
    QarosProduct_var product = QarTake(static_cast<QarosProduct*>(first));
    while (product) {
        if (const QarITechnoLinkable_var passed = product; products && passed) products->Append(QarGive(passed));
        const Step step = NextStep(rest);
        const QarUnicodeString name(step.name);
        if (step.kind == publicationKind && rest.empty()) {
            const QarosPublication_var publication = QarosFindPublication(product, name);
            return publication ? Query(publication, interfaceId, object) : E_FAIL;
        }
        product = step.kind == productKind ? QarosFindProduct(product, name) : QarosProduct_var();
    }
    return E_FAIL;
}
