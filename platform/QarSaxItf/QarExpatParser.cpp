/*
 * Reads an XML text in one pass with expat and passes its start tags to the document handler.
 * Parse sets up a Reading, which expat hands back to the callbacks as user data. A callback ends
 * the pass through Stop, and Parse then tells an error of the handler from a fault in the text.
 */
#include "QarExpatParser.h"

#include "QarISAXAttributes.h"

#include <exception>
#include <expat.h>
#include <memory>

namespace
{
// Names and values take turns, and a null ends them.
class Attributes final : public QarISAXAttributes
{
  public:
    // The array must not be null. For a, 1, b, 2, null the loop looks at places 0, 2 and 4 and
    // leaves length_ at 2.
    explicit Attributes(const XML_Char** texts) : texts_(texts)
    {
        while (texts_[2 * length_]) ++length_;
    }

    int GetLength() const override { return length_; }
    QarUnicodeString GetName(int i) const override { return i >= 0 && i < length_ ? texts_[2 * i] : ""; }
    QarUnicodeString GetValue(int i) const override { return i >= 0 && i < length_ ? texts_[2 * i + 1] : ""; }

  private:
    const XML_Char** texts_;
    int length_ = 0;
};

// What the callbacks of one reading share. An error of the handler must not cross the C library: it stops the reading
// and is raised again behind it.
struct Reading {
    XML_Parser parser;
    QarISAXDocumentHandler* handler;
    std::exception_ptr error = {};

    void Stop() { XML_StopParser(parser, XML_FALSE); }
};

void XMLCALL StartElement(void* data, const XML_Char* name, const XML_Char** attributes)
{
    auto& reading = *static_cast<Reading*>(data);
    try {
        // Expat may still make some callbacks after a stop; the test keeps them from the handler
        // and preserves the first error.
        if (!reading.error) reading.handler->StartElement(name, Attributes(attributes));
    } catch (...) {
        reading.error = std::current_exception();
        reading.Stop();
    }
}

// Leaves reading.error empty, so Parse reports the stop to the error handler and returns E_FAIL.
void XMLCALL RefuseDoctype(void* data, const XML_Char*, const XML_Char*, const XML_Char*, int)
{
    static_cast<Reading*>(data)->Stop();
}

int LineOfError(XML_Parser parser)
{
#if XML_MAJOR_VERSION == 2 && XML_MINOR_VERSION < 9
    return static_cast<int>(XML_GetCurrentLineNumber(parser));
#else
    return static_cast<int>(XML_GetCurrentLineNumber64(parser));
#endif
}
} // namespace

HRESULT QarExpatParser::Parse(QarISAXInputSource* source)
{
    if (!source) return E_POINTER;
    const std::unique_ptr<XML_ParserStruct, decltype(&XML_ParserFree)> parser(XML_ParserCreate("UTF-8"),
                                                                              XML_ParserFree);
    Reading reading{parser.get(), documentHandler_};
    XML_SetUserData(parser.get(), &reading);
    XML_SetStartDoctypeDeclHandler(parser.get(), RefuseDoctype);
    if (documentHandler_) {
        XML_SetStartElementHandler(parser.get(), StartElement);
        // Runs outside expat, so an error thrown here may pass straight to the caller.
        documentHandler_->StartDocument();
    }

    const QarUnicodeString text = source->GetText();
    if (XML_Parse(parser.get(), text.CastToCharPtr(), text.GetLengthInByte(), XML_TRUE) == XML_STATUS_OK) return S_OK;
    // Must come before the report below, or an error of the handler would pass for a malformed
    // text.
    if (reading.error) std::rethrow_exception(reading.error);
    if (errorHandler_)
        errorHandler_->FatalError(XML_ErrorString(XML_GetErrorCode(parser.get())), LineOfError(parser.get()));
    return E_FAIL;
}
