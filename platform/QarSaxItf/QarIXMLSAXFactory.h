#pragma once

#include "QarISAXParser.h"

QAR_INTERFACE(QarIXMLSAXFactory);

// Makes readers of XML texts and what they read. The results have one reference for the caller.
class QarIXMLSAXFactory : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIXMLSAXFactory)
    virtual HRESULT CreateInputSource(const QarUnicodeString& text, const char* name, QarISAXInputSource*& source) = 0;
    // The only feature is "QarDoValidation", and it can only be "false".
    virtual HRESULT CreateParser(const char** features, const char** values, int count, QarISAXParser*& parser) = 0;
};

inline constexpr CLSID CLSID_XML4C_SAX("XML4C_SAX");

HRESULT CreateQarIXMLSAXFactory(const CLSID& id, QarIXMLSAXFactory*& factory);
