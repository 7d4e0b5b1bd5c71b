/*
 * Calls the function that reads a sheet's cell by the name of its table, and checks the cell
 * together with the title of any message shown. The name counts within the document of the calling
 * relation, upper and lower case differ, and a name borne twice still gives a cell but also a
 * message.
 */
#include "KnownTable.h"
#include "QarDTEvaluators.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarUserHandler.h"
#include "QarZebEvalContextImpl.h"

#include <gtest/gtest.h>

// Other libraries call the functions on sheets with the name of a design table.

namespace
{
class LastTitle : public QarUserHandler
{
  public:
    // Takes the place of the present handler and keeps that one, to put it back at the end. A copy
    // would put it back twice, so there is none.
    LastTitle() : former_(QarUserHandler::Set(this)) {}
    LastTitle(const LastTitle&) = delete;
    ~LastTitle() override { QarUserHandler::Set(former_); }
    int Show(const QarShown& shown) override
    {
        text = shown.title.CastToCharPtr();
        return Yes;
    }
    std::string text;

  private:
    QarUserHandler* former_;
};
} // namespace

TEST(SheetCall, FindsTheTableByItsNameAsTheRelationSeesIt)
{
    KnownDocument document, elsewhere;
    const QarIZebRelation_var check = document.AddCheck("1 < 2"), other = elsewhere.AddCheck("1 < 2");
    const KnownTable first(document, {{"Width (mm)"}, {"10"}}), single(document, {{"Width (mm)"}, {"30"}});
    single.Relation()->Rename("Single");
    // Gives the cell's text, a space and the title of the last message, so "10mm " means a cell
    // and no message.
    const auto read = [](const QarIZebRelation_var& relation, const char* table) {
        const QarIZebParmFactory_var values = QarParmDictionary::GetVolatileFactory();
        QarListValQarBaseUnknown_var arguments = {values->CreateString("", table), values->CreateInteger("", 1),
                                                  values->CreateInteger("", 1)};
        // Has a text beforehand, so an empty result shows that the function has cleared it.
        const QarIZebParm_var result = values->CreateString("", "untouched");
        // Made anew for each call, so no title is left from the call before.
        const LastTitle title;
        const QarZebEvalContextImpl context(relation, QarZebEvalContext::SourceExpression);
        GetCellStringEv(&arguments, result, &context);
        return std::string(result->Show().CastToCharPtr()) + " " + title.text;
    };
    EXPECT_EQ(read(check, "Sizes"), "10mm ");
    EXPECT_EQ(read(check, "Single"), "30mm ");
    EXPECT_EQ(read(check, "single"), " Unknown design table");
    EXPECT_EQ(read(other, "Sizes"), " Unknown design table");
    // Now two tables bear the name "Sizes", and the first one's cell is taken.
    const KnownTable second(document, {{"Width (mm)"}, {"20"}});
    EXPECT_EQ(read(check, "Sizes"), "10mm Several design tables of one name");
}
