/*
 * Hands out the expat parser and its input behind interfaces. A caller gets the factory by class
 * id, makes a source and a parser from it, and passes the source to Parse. The source keeps its
 * own text.
 */
#include "QarIXMLSAXFactory.h"

#include "QarExpatParser.h"

#include <string_view>

namespace
{
class QarSAXTextSource : public virtual QarISAXInputSource
{
    QAR_CLASS(QarSAXTextSource, QarBaseUnknown, QarISAXInputSource)
  public:
    explicit QarSAXTextSource(const QarUnicodeString& text) : text_(text) {}
    const QarUnicodeString& GetText() const override { return text_; }

  private:
    QarUnicodeString text_;
};

class QarExpatFactory : public virtual QarIXMLSAXFactory
{
    QAR_CLASS(QarExpatFactory, QarBaseUnknown, QarIXMLSAXFactory)
  public:
    HRESULT CreateInputSource(const QarUnicodeString& text, const char*, QarISAXInputSource*& source) override
    {
        source = new QarSAXTextSource(text);
        return S_OK;
    }

    HRESULT CreateParser(const char** features, const char** values, int count, QarISAXParser*& parser) override
    {
        // Set first, so that a refused feature leaves null with E_NOTIMPL.
        parser = nullptr;
        // Compares characters, not addresses. A count of 0 reads neither array and succeeds.
        for (int i = 0; i < count; ++i)
            if (features[i] != std::string_view("QarDoValidation") || values[i] != std::string_view("false"))
                return E_NOTIMPL;
        parser = new QarExpatParser;
        return S_OK;
    }
};
} // namespace

HRESULT CreateQarIXMLSAXFactory(const CLSID& id, QarIXMLSAXFactory*& factory)
{
    // An unknown id gives null and E_FAIL.
    factory = id == CLSID_XML4C_SAX ? new QarExpatFactory : nullptr;
    return factory ? S_OK : E_FAIL;
}
