/*
 * Checks that a relation which reads a detail of a parameter, such as its range, tolerance or
 * comment, follows changes of that detail. A table gives the text to evaluate, the change and the
 * result before and after it. A Reader sets up the scene: a wing document with a Width, and a
 * relation that writes the detail into a parameter "Read", in the wing itself or in a second
 * document. The tests then change the Width, undo, close and open documents in different orders,
 * and compare what "Read" shows.
 */
#include "DrivingText.h"
#include "KnownDocument.h"
#include "QarDocumentServices.h"
#include "QarIAllowUserInfo.h"
#include "QarIParmManipulator.h"
#include "QarIParmPublisher.h"
#include "QarIParmTolerance.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

// What texts read of a parameter besides its value, mostly one of another document.

namespace
{
const struct {
    const char* text; // "%1" is a length
    const char* type;
    // Touches nothing but the wing's Width, so a new result in the reader must have been followed
    // and can't have been set there.
    void (*change)(const QarIZebParm_var& width);
    // Texts as Show() gives them, with units. Without a range the upper limit reads -1e+15mm, so
    // the filter "x.SuperiorRange > 0mm" of the last row drops the Width and the size is 0; after
    // SetRange(10, 1, 50, 1) the limit is 50mm and the size is 1.
    const char *before, *after;
} details[] = {
    {"%1.Constant", "Boolean", [](const auto& width) { width->SetConst(QarZeb::True); }, "false", "true"},
    {"%1.Show", "Boolean", [](const auto& width) { width->SetHidden(QarZeb::True); }, "true", "false"},
    {"%1.UserInfoComment", "String", [](const auto& width) { QarIAllowUserInfo_var(width)->SetComment("Of the wing"); },
     "", "Of the wing"},
    {"%1.InferiorRange", "Length", [](const auto& width) { width->CreateManipulator()->SetRange(10, 1, 50, 1); },
     "-1e+15mm", "10mm"},
    {"%1.SuperiorRange", "Length", [](const auto& width) { width->CreateManipulator()->SetRange(10, 1, 50, 1); },
     "-1e+15mm", "50mm"},
    {"%1.ToleranceMin", "Length", [](const auto& width) { QarIParmTolerance_var(width)->SetMinimumTolerance(-0.1); },
     "0mm", "-0.1mm"},
    {"%1.ToleranceMax", "Length", [](const auto& width) { QarIParmTolerance_var(width)->SetMaximumTolerance(0.1); },
     "0mm", "0.1mm"},
    {"%1.AuthorizedValues.Size()", "Integer",
     [](const auto& width) {
         width->CreateManipulator()->SetAuthorizedValues(QarRawColldouble{10, 20});
     },
     "0", "2"},
    {R"(List(%1).Filter("Length", "x.SuperiorRange > 0mm").Size())", "Integer",
     [](const auto& width) { width->CreateManipulator()->SetRange(10, 1, 50, 1); }, "0", "1"},
};

// Reads a detail of the Width of a wing into its own parameter.
class Reader : protected TestFolder
{
  public:
    // Null: the wing itself.
    Reader(const char* documentType, const char* text, const char* resultType)
        : document_(documentType ? QarDocumentServices::New(documentType) : nullptr)
    {
        const QarIZebParmFactory_var factory = Place().Containers().front();
        Place().GetLiteralsRoot()->Append(factory->CreateParm(QarParmDictionary::FindType(resultType), "Read"));
        // The result parameter must be in the document by now, as Result() looks it up there by
        // its name.
        Drive(Place(), Result(), text, false, {Width()}, "Reading");
        // Ends the step in which the relation was made; a later Undo() then takes back only the
        // change under test.
        EndStep();
    }
    // A closed document is null here and is skipped. The folder is a base class, so it goes only
    // after the documents.
    ~Reader()
    {
        for (QarDocument* document : {wing_, document_})
            if (document) QarDocumentServices::Remove(document);
    }

    QarIZebParm_var Width() const { return QarZebFindChildParameter(wing_->GetLiteralsRoot(), "Width"); }
    QarIZebRelation_var Relation() { return QarZebFindChild(Place().Root(), "Reading", IID_QarIZebRelation); }
    std::string Shown() { return Result()->Show().CastToCharPtr(); }

    void EndStep() const
    {
        // Closes the steps of both documents, as a change of the wing can also alter the reader.
        // Redo() must still work when this has followed an Undo().
        for (QarDocument* document : {wing_, document_})
            if (document) document->CloseUndoStep();
    }
    void Undo() const
    {
        // Only the wing takes its step back; a reader in another document has to follow by itself.
        wing_->Undo();
        EndStep();
    }
    void Redo() const
    {
        wing_->Redo();
        EndStep();
    }

    void CloseWing() { Close(wing_, "wing"); }
    void OpenWing() { Open(wing_, "wing"); }
    void CloseReader() { Close(document_, "reader"); }
    void OpenReader() { Open(document_, "reader"); }

  private:
    // Null means the wing, and document_ is null after CloseReader() too. Until OpenReader() is
    // called, Result(), Shown() and Relation() would therefore look in the wrong document.
    QarDocument& Place() const { return document_ ? *document_ : *wing_; }
    QarIZebParm_var Result() const { return QarZebFindChildParameter(Place().GetLiteralsRoot(), "Read"); }
    void Close(QarDocument*& document, const char* file) const
    {
        EXPECT_EQ(QarDocumentServices::SaveAs(document, Path(file)), S_OK);
        // Null is stored before the removal, so neither EndStep() nor the destructor touches the
        // document again.
        QarDocumentServices::Remove(std::exchange(document, nullptr));
    }
    void Open(QarDocument*& document, const char* file) const
    {
        document = QarDocumentServices::Open(Path(file));
        document->EnableUndo(1);
        EndStep();
    }

    QarDocument* wing_ = [] {
        QarDocument* wing = QarDocumentServices::New("QarPart");
        MakeLength(*wing, "Width", 0.02);
        // Only now, so that making the Width is no step that could be undone.
        wing->EnableUndo(1);
        return wing;
    }();
    QarDocument* document_;
};
} // namespace

TEST(ParameterDetail, IsFollowedFromAllDocuments)
{
    // The cast gives the braced list a single element type; a bare nullptr beside string literals
    // would not compile.
    for (const auto& [text, type, change, before, after] : details)
        for (const char* place : {static_cast<const char*>(nullptr), "QarPart", "QarProduct"}) {
            SCOPED_TRACE(std::string(text) + " in " + (place ? place : "the same document"));
            Reader reader(place, text, type);
            EXPECT_EQ(reader.Shown(), before);
            change(reader.Width());
            reader.EndStep();
            EXPECT_EQ(reader.Shown(), after);
            reader.Undo();
            EXPECT_EQ(reader.Shown(), before);
            reader.Redo();
            EXPECT_EQ(reader.Shown(), after);
        }
}

TEST(ParameterDetail, IsKnownInProductsWhileItsDocumentIsClosed)
{
    for (const auto& [text, type, change, before, after] : details) {
        SCOPED_TRACE(text);
        Reader reader("QarProduct", text, type);
        // Switched off, the relation misses the change, so the old value must still show although
        // the wing has the new one.
        reader.Relation()->Desactivate();
        change(reader.Width());
        reader.EndStep();
        EXPECT_EQ(reader.Shown(), before);
        reader.CloseWing();
        // The first evaluation after the change happens with the wing closed.
        reader.Relation()->Activate();
        EXPECT_EQ(reader.Shown(), after);
        reader.CloseReader();
        reader.OpenReader();
        // Off and on again makes the relation evaluate anew, so the result isn't just the value
        // that was saved with the product.
        reader.Relation()->Desactivate();
        reader.Relation()->Activate();
        EXPECT_EQ(reader.Shown(), after);
    }
}

TEST(ParameterDetail, IsFollowedWhenBothDocumentsAreOpenAgain)
{
    for (const auto& [text, type, change, before, after] : details)
        for (const char* place : {"QarPart", "QarProduct"})
            for (const bool isWingLast : {false, true}) {
                SCOPED_TRACE(std::string(text) + " in " + place + (isWingLast ? ", the wing last" : ""));
                Reader reader(place, text, type);
                reader.CloseReader();
                // The reader is closed and can't hear of this; it has to catch up when it is
                // opened. With isWingLast it is even opened before the wing is there to be asked.
                change(reader.Width());
                reader.EndStep();
                if (isWingLast) reader.CloseWing();
                reader.OpenReader();
                if (isWingLast) reader.OpenWing();
                EXPECT_EQ(reader.Shown(), after);
            }
}
