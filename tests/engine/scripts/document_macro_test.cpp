/*
 * Tests how the scripting services see the scripts of a document: as programs in a store that is
 * reached through a reference to the document. Programs are looked up by the name the user sees,
 * so they follow a new alias and vanish with the script. The second test lets a macro delete
 * itself and close its document while it runs.
 */
#include "KnownDocument.h"
#include "QarIAlias.h"
#include "QarScriptReferences.h"
#include "QarSpecObject.h"
#include "TestButton.h"

#include <gtest/gtest.h>

#include <optional>

// The scripts of a document as macros, by the names that the user sees.
namespace
{
// Null when there is none.
QarIScriptProgram_var Find(const QarIScriptReference_var& place, const char* name)
{
    QarIScriptServices_var services;
    QarIScriptEngine_var engine;
    QarIScriptStore_var store;
    QarIScriptProgram_var program;
    GetScriptServices(services);
    services->GetEngine(engine);
    // A place without a store and a store without the name both leave the program null.
    if (SUCCEEDED(engine->FindStore(place, store))) store->FindProgram(name, program);
    return program;
}

HRESULT RunMacro(const QarIScriptProgram_var& program)
{
    QarIScriptExecution_var execution;
    // Only the creation is checked here; the result of the run goes to the caller, which may
    // expect a failure.
    EXPECT_EQ(program->CreateExecution(NULL_var, nullptr, 0, 1, execution), S_OK);
    return execution->Run();
}
} // namespace

TEST(DocumentMacro, IsAScriptOfTheDocument)
{
    KnownDocument document;
    QarIScriptReference_var place;
    ASSERT_EQ(QarScriptDocumentRef::CreateReference(&document.Get(), place), S_OK);
    EXPECT_FALSE(Find(place, "Widen"));

    const QarISpecObject_var macro = document.AddScript("Widen", "", "x = 1");
    document.AddScript("Other", "", "");
    QarUnicodeString text;
    ASSERT_TRUE(Find(place, "Widen"));
    Find(place, "Widen")->GetText(text);
    // The first line of the script joins the header with a colon, so line numbers count as in the
    // text that was typed.
    EXPECT_EQ(text, "Sub main (): x = 1\nEnd Sub");
    // Upper and lower case make different names.
    EXPECT_FALSE(Find(place, "widen"));

    QarIAlias_var(macro)->SetAlias("Narrow");
    EXPECT_FALSE(Find(place, "Widen"));
    EXPECT_TRUE(Find(place, "Narrow"));
    QarDelete(macro);
    EXPECT_FALSE(Find(place, "Narrow"));
}

TEST(DocumentMacro, RunsToItsEndWhenItsDocumentCloses)
{
    // An optional, so that a button can destroy the document in the middle of the run.
    std::optional<KnownDocument> document(std::in_place);
    const QarISpecObject_var macro =
        document->AddScript("Last", "", "Delete.Press\nClose.Press\nCount.Press\nx = 1 / 0");
    QarIScriptReference_var place;
    ASSERT_EQ(QarScriptDocumentRef::CreateReference(&document->Get(), place), S_OK);
    // Has to be fetched before the run, as the macro deletes its script and closes the document
    // that the lookup needs.
    const QarIScriptProgram_var program = Find(place, "Last");
    ASSERT_TRUE(program);
    const auto publish = [&](const char* name, std::function<void()> press) {
        const auto button = QarMake<TestButton>(std::move(press));
        // Makes the button known to the program under the name that the script text uses.
        program->Publish(button, name);
    };
    int presses = 0;
    publish("Delete", [&] { QarDelete(macro); });
    publish("Close", [&] { document.reset(); });
    publish("Count", [&] { ++presses; });
    // The division by zero stands last, so this failure together with the one counted press shows
    // that the run went on after both the deletion and the closing.
    EXPECT_EQ(RunMacro(program), E_FAIL) << "its last statement";
    EXPECT_EQ(presses, 1);
    EXPECT_FALSE(Find(place, "Last")) << "in a closed document";
}
