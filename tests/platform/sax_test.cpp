/*
 * Feeds texts to a parser whose events a recorder writes down, and compares the record, the line
 * of the fault and the returned status. Parse makes the input source and a parser for every text,
 * and hands the recorder over as document handler and error handler alike. Further tests send
 * deeply nested elements and an error thrown from within a callback.
 */
#include "QarError.h"
#include "QarIXMLSAXFactory.h"
#include "QarSAXHandlerBase.h"

#include <gtest/gtest.h>

#include <string>

namespace
{
class Recorder : public QarSAXHandlerBase
{
    QAR_CLASS(Recorder, QarSAXHandlerBase)
  public:
    void StartDocument() override { text = "> "; }
    void StartElement(const QarUnicodeString& name, const QarISAXAttributes& attributes) override
    {
        // The name is written before the check for "raise", so the record shows the element whose
        // callback throws.
        text += name + " ";
        for (int i = 0; i < attributes.GetLength(); ++i)
            text += attributes.GetName(i) + "=" + attributes.GetValue(i) + " ";
        if (name == "raise") QarError::Throw(new QarError);
    }
    // Only the line is kept, as the wording of the message is no concern of these tests; 0 remains
    // if no fault is reported.
    void FatalError(const QarUnicodeString&, int line) override { errorLine = line; }

    QarUnicodeString text;
    int errorLine = 0;
};

// Features go in as parallel arrays of names and values with their count, here the single pair
// that turns validation off.
QarISAXParser_var MakeParser()
{
    QarIXMLSAXFactory* factory = nullptr;
    EXPECT_EQ(CreateQarIXMLSAXFactory(CLSID_XML4C_SAX, factory), S_OK);
    const QarIXMLSAXFactory_var held = QarTake(factory);
    const char *feature = "QarDoValidation", *value = "false";
    QarISAXParser* parser = nullptr;
    EXPECT_EQ(held->CreateParser(&feature, &value, 1, parser), S_OK);
    return QarTake(parser);
}

HRESULT Parse(const QarUnicodeString& text, const QarVar<Recorder>& recorder)
{
    QarIXMLSAXFactory* factory = nullptr;
    CreateQarIXMLSAXFactory(CLSID_XML4C_SAX, factory);
    QarISAXInputSource* source = nullptr;
    QarTake(factory)->CreateInputSource(text, "Buffer", source);
    const QarISAXInputSource_var held = QarTake(source);
    const QarISAXParser_var parser = MakeParser();
    parser->SetDocumentHandler(recorder);
    parser->SetErrorHandler(recorder);
    return parser->Parse(held);
}
} // namespace

TEST(Sax, HandlerHearsElementsAndFaults)
{
    const struct {
        const char *text, *heard;
        int errorLine; // 0: well formed
    } cases[] = {
        {"<a N=\"M\" VA='Y'><b/>text<b N=\"&lt;\xC3\xA9&#x20AC;\"/></a>", "> a N=M VA=Y b b N=<\xC3\xA9\xE2\x82\xAC ",
         0},
        {"<?xml version=\"1.0\" encoding=\"UTF-16\"?><a/>", "> a ", 0},
        {"<a>\n<b>\n</a>", "> a b ", 3},
        {"<a b=\"1\" b=\"2\"/>", "> ", 1},
        {"<a/><a/>", "> a ", 1},
        {"<a>\xC3</a>", "> a ", 1},
        {"", "> ", 1},
        {"<!DOCTYPE a><a/>", "> ", 1},
        {"<!DOCTYPE a [<!ENTITY x \"xx\"><!ENTITY y \"&x;&x;\">]><a>&y;</a>", "> ", 1},
        {"<!DOCTYPE a SYSTEM \"file:///etc/passwd\"><a/>", "> ", 1},
    };
    for (const auto& expected : cases) {
        const QarVar<Recorder> recorder = QarMake<Recorder>();
        EXPECT_EQ(Parse(expected.text, recorder), expected.errorLine ? E_FAIL : S_OK) << expected.text;
        EXPECT_EQ(recorder->text, expected.heard) << expected.text;
        EXPECT_EQ(recorder->errorLine, expected.errorLine) << expected.text;
    }
}

TEST(Sax, DeepAndLongTextsAreRead)
{
    QarUnicodeString text, end;
    for (int i = 0; i < 100000; ++i) {
        text += "<a>";
        end += "</a>";
    }
    const QarVar<Recorder> recorder = QarMake<Recorder>();
    EXPECT_EQ(Parse(text + end, recorder), S_OK);
    // "> " gives 2 characters and each of the 100000 elements adds "a ", so 2 + 200000.
    EXPECT_EQ(recorder->text.GetLengthInChar(), 200002);
}

TEST(Sax, ErrorOfTheHandlerReachesTheCaller)
{
    const QarVar<Recorder> recorder = QarMake<Recorder>();
    EXPECT_THROW(Parse("<a><raise/><b/></a>", recorder), QarError::ThrowSmartPtr);
    // The missing "b " shows that parsing ended at the exception.
    EXPECT_EQ(recorder->text, "> a raise ");
}
