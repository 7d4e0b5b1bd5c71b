/*
 * Turns the elements of a dictionary index into function records. Each visit splits the element's
 * key into name, argument types and result, then reads the XML description with a SAX parser for
 * what the key doesn't say, and appends one record to functions_. A description that can't be
 * parsed doesn't stop this; the handler's defaults are used instead.
 */
#include "QarZebDictionaryIndexVisitorFunctions.h"

#include "QarIXMLSAXFactory.h"
#include "QarSAXHandlerBase.h"

#include <string_view>

namespace
{
// Hears the attributes of a function's description, whatever elements have them; the last one counts.
class monDocHandler : public QarSAXHandlerBase
{
    QAR_CLASS(monDocHandler, QarSAXHandlerBase)
  public:
    void StartElement(const QarUnicodeString&, const QarISAXAttributes& attributes) override
    {
        for (int i = 0; i < attributes.GetLength(); ++i) {
            const QarUnicodeString name = attributes.GetName(i), value = attributes.GetValue(i);
            if (name == "N") kind = value;
            // Only Y turns variable arguments on, while anything but N leaves the function
            // visible.
            if (name == "VA") hasVariableArgsNb = value == "Y";
            if (name == "Visible") isVisible = value != "N";
        }
    }

    int MethodType() const
    {
        constexpr std::string_view kinds = "FMAOES";
        // The place of the letter is the number: F gives 0 and A gives 2. The length is tested
        // because find would also accept MA, at place 1; longer or unknown texts give 0.
        const std::size_t type = kind.GetLengthInChar() == 1 ? kinds.find(kind.CastToCharPtr()) : kinds.npos;
        return type == kinds.npos ? 0 : static_cast<int>(type);
    }

    QarUnicodeString kind;
    bool hasVariableArgsNb = false, isVisible = true;
};

bool Parse(const char* description, const QarVar<monDocHandler>& handler)
{
    QarIXMLSAXFactory* made = nullptr;
    if (FAILED(CreateQarIXMLSAXFactory(CLSID_XML4C_SAX, made))) return false;
    const QarIXMLSAXFactory_var factory = QarTake(made);
    QarISAXInputSource* source = nullptr;
    factory->CreateInputSource(description, "Buffer", source);
    const QarISAXInputSource_var heldSource = QarTake(source);
    const char *feature = "QarDoValidation", *value = "false";
    QarISAXParser* parser = nullptr;
    factory->CreateParser(&feature, &value, 1, parser);
    const QarISAXParser_var heldParser = QarTake(parser);
    if (!heldSource || !heldParser) return false;
    heldParser->SetDocumentHandler(handler);
    heldParser->SetErrorHandler(handler);
    return SUCCEEDED(heldParser->Parse(heldSource));
}

// What a description says that can be read, else a plain function.
QarVar<monDocHandler> Read(const char* description)
{
    const QarVar<monDocHandler> handler = QarMake<monDocHandler>();
    // A new handler is made on failure, because the first may have heard some attributes before
    // the error.
    return Parse(description, handler) ? handler : QarMake<monDocHandler>();
}

QarListValQarUnicodeString Pieces(QarUnicodeString text)
{
    QarListValQarUnicodeString pieces;
    while (text.GetLengthInChar()) {
        // Without a further @ the end is negative; the rest of the text is then the last piece and
        // the loop stops.
        const int end = text.SearchSubString("@");
        pieces.Append(text.SubString(0, end));
        text = end < 0 ? QarUnicodeString() : text.SubString(end + 1, -1);
    }
    return pieces;
}
} // namespace

void QarZebDictionaryIndexVisitorFunctions::visit(QarZebDictionaryIndexElement& element)
{
    const QarUnicodeString key = element.getKey(); // name@type@type@@result
    const int end = key.SearchSubString("@@");
    // A key without @@ or with nothing before it is skipped, so there is at least one piece for
    // the name.
    if (end <= 0) return;
    // The key f@Real@Integer@@Real gives the pieces f, Real and Integer; the first is the name,
    // and the result starts 2 past end.
    QarListValQarUnicodeString types = Pieces(key.SubString(0, end));
    const QarUnicodeString name = types[1];
    types.RemovePosition(1);
    int length = 0;
    const QarVar<monDocHandler> said = Read(element.getDescription(length));
    functions_.Append(QarZebFunctionAsText(name, key.SubString(end + 2, -1), types, element.getRepositories(),
                                           said->MethodType(), said->hasVariableArgsNb, said->isVisible));
}
