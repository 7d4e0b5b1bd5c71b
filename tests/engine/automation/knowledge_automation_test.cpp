#include "AutoInit.h"
#include "KnownTable.h"
#include "QarBaseObject.h"
#include "QarError.h"
#include "QarFrmEditor.h"
#include "QarIAlias.h"
#include "QarIAllowUserInfo.h"
#include "QarIContainer.h"
#include "QarIGenTrac.h"
#include "QarIList.h"
#include "QarISpecAttrAccess.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarJournalItem.h"
#include "QarStartUps.h"
#include "QarZebList.h"
#include "QarZebParmServices.h"
#include "QarZebRelationKeys.h"
#include "QarosKnowledgeObject.h"
#include "QarosParameter.h"
#include "QarosRelations.h"
#include "ShownValue.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

namespace
{
short IsHidden(const QarosKnowledgeObject_var& object)
{
    short hidden = 1;
    EXPECT_EQ(object->get_Hidden(hidden), S_OK);
    return hidden;
}
short IsConstant(const QarosKnowledgeObject_var& object)
{
    short constant = 1;
    EXPECT_EQ(object->get_IsConst(constant), S_OK);
    return constant;
}

any Get(const any& object, const char* name)
{
    any value;
    EXPECT_EQ(object->pdispVal->InvokeByName(name, DISPATCH_PROPERTYGET, nullptr, 0, value.Out()), S_OK) << name;
    return value;
}
HRESULT Put(const any& object, const char* name, const any& value)
{
    return object->pdispVal->InvokeByName(name, DISPATCH_PROPERTYPUT, &*value, 1, nullptr);
}
HRESULT Do(const any& object, const char* name)
{
    return object->pdispVal->InvokeByName(name, DISPATCH_METHOD, nullptr, 0, nullptr);
}

// However scripts get it.
any Seen(const QarBaseUnknown_var& object)
{
    const QarosBase_var base = object;
    EXPECT_TRUE(base == QarBaseDispatch_var(object));
    return base;
}

// A feature that tells how scripts reach the relations in it.
class TestRelationOwner : public QarBaseObject, public virtual QarIGenTrac
{
    QAR_CLASS(TestRelationOwner, QarBaseObject, QarosBase, QarIGenTrac)
  public:
    QarICallTrac2* GiveTrace(QarBaseDispatch* object) override
    {
        const auto call = QarMake<QarJournalItem>();
        call->SetReturned(1, object);
        return QarGive(QarICallTrac2_var(call));
    }
};
QAR_EXTENSION(TestRelationOwner, "TestRelationOwner");
} // namespace

TEST(KnowledgeAutomation, HidesAndFixesWithoutTouchingOtherRights)
{
    KnownDocument document;
    const QarIZebRelation_var check = document.AddCheck("1 < 2");
    const QarosKnowledgeObject_var object = check;
    const QarISpecAttrAccess_var attributes = check;
    EXPECT_EQ(object->put_Hidden(VARIANT_FALSE), S_OK);
    EXPECT_FALSE(attributes->HasAttribute(QARZEB_SPECKEY_Rrights)) << "it is like a new one";
    EXPECT_EQ(object->put_Hidden(1), S_OK);
    EXPECT_EQ(attributes->GetInteger(QARZEB_SPECKEY_Rrights), 23);

    check->SetUserAccess(QarIZebNaming::AccessRead);
    EXPECT_EQ(object->put_IsConst(VARIANT_TRUE), S_OK);
    EXPECT_EQ(object->put_Hidden(VARIANT_FALSE), S_OK);
    EXPECT_EQ(IsHidden(object), VARIANT_FALSE);
    EXPECT_EQ(IsConstant(object), VARIANT_TRUE);
    EXPECT_EQ(check->UserAccess(), QarIZebNaming::AccessRead);
}

TEST(KnowledgeAutomation, FixesATableWithItsConfiguration)
{
    KnownDocument document;
    const KnownTable table(document, {{"width"}, {"3"}});
    const QarosKnowledgeObject_var object = table.Relation();
    for (const short constant : {VARIANT_TRUE, VARIANT_FALSE}) {
        EXPECT_EQ(object->put_IsConst(constant), S_OK);
        EXPECT_EQ(table->ConfigurationParameter()->IsConst(), constant != 0);
    }
}

TEST(KnowledgeAutomation, KnowsListsWhoseTypeIsLocked)
{
    KnownDocument document;
    const QarIList_var list = QarIZebParmFactory_var(document.Get().Containers().front())->CreateList("Holes");
    list->SetListType("Length");
    list->LockListType();
    EXPECT_EQ(IsHidden(list), VARIANT_FALSE);
    EXPECT_EQ(IsConstant(list), VARIANT_FALSE);
    EXPECT_EQ(QarosKnowledgeObject_var(list)->put_Hidden(VARIANT_TRUE), S_OK);
    EXPECT_EQ(IsHidden(list), VARIANT_TRUE);
    EXPECT_EQ(QarosKnowledgeObject_var(list)->put_IsConst(VARIANT_TRUE), S_OK);
    EXPECT_EQ(IsConstant(list), VARIANT_TRUE);
    EXPECT_TRUE(QarIZebParm_var(list)->IsReadOnly());
    EXPECT_TRUE(list->IsListTypeLocked());
}

TEST(KnowledgeAutomation, LeadsToWhatIsAbove)
{
    KnownDocument document;
    const QarIZebRelation_var check = document.AddCheck("1 < 2");
    const QarIParmPublisher_var root = document.Get().GetLiteralsRoot();
    QarZebParmServices::AddToCurrentRelationSet(check, root);
    QarBaseDispatch* found = nullptr;
    EXPECT_EQ(QarosBase_var(check)->get_Parent(found), S_OK);
    EXPECT_TRUE(QarosRelations_var(QarTake(found))) << "where scripts find it";
    check->SetUserAccess(QarIZebNaming::AccessRead);
    EXPECT_EQ(QarosBase_var(check)->get_Parent(found), S_OK);
    EXPECT_TRUE(QarosRelations_var(QarTake(found))) << "the set can't tell how they reach it";
    EXPECT_FALSE(QarIGenTrac_var(check)->GiveTrace(nullptr));
    const QarosBase_var set = QarZebParmServices::GetCurrentRelationSet(root);
    EXPECT_EQ(set->get_Parent(found), S_OK);
    EXPECT_TRUE(QarTake(found) == QarBaseUnknown_var(&document.Get())) << "the root stands for it";

    EXPECT_EQ(set->get_Application(found), S_OK);
    EXPECT_TRUE(QarTake(found) == QarTake(AutoInit::GetApplication()));
}

TEST(KnowledgeAutomation, LeadsToTheOwnerOfARelationThatIsntTheUsers)
{
    const QarISpecObject_var owner = MakeStored("TestRelationOwner", nullptr, "Owner");
    const QarIZebRelation_var check = AddChild(owner, "checks", MakeStored("RelationExpCtr", nullptr, "Check"));
    const auto parent = [&] {
        QarBaseDispatch* found = nullptr;
        EXPECT_EQ(QarosBase_var(check)->get_Parent(found), S_OK);
        return QarBaseUnknown_var(QarTake(found));
    };
    EXPECT_TRUE(QarosRelations_var(parent()));
    check->SetUserAccess(QarIZebNaming::AccessRead);
    EXPECT_EQ(parent(), owner);
    const QarosBase_var seen = check;
    const QarICallTrac2_var call = QarTake(QarIGenTrac_var(check)->GiveTrace(seen));
    ASSERT_TRUE(call);
    EXPECT_EQ(QarCast<QarJournalItem>(call)->returnedObjects.at(1).object, check);
}

TEST(KnowledgeAutomation, ScriptsReachEveryKindByName)
{
    KnownDocument document;
    const KnownTable table(document, {{"width"}, {"3"}});
    const QarIZebParm_var real = document.AddReal("x", 1);
    const auto make = [&](const char* lateType) {
        const QarISpecObject_var feature =
            QarStartUps::Find(lateType)->Instanciate(lateType, document.Get().Containers().front());
        document.Get().GetLiteralsRoot()->Append(feature);
        return feature;
    };
    const struct {
        QarBaseUnknown_var object;
        bool isActivable = false;
    } kinds[] = {
        {document.AddFormula(real, "2"), true},
        {document.AddRule("x = 3"), true},
        {document.AddCheck("1 < 2"), true},
        {table.Relation(), true},
        {table->Sheet()},
        {make("ZebLaw"), true},
        {make("ParameterSet")},
        {make("RelationSet")},
        {make("JuxMacrosSet")},
        {make("juxVBScript")},
        {make("ListType")},
        {QarMake<QarZebList>("Holes")},
    };
    for (const auto& [object, isActivable] : kinds) {
        SCOPED_TRACE(object->IsA());
        const any seen = Seen(object);
        const QarIZebParm_var list = object;
        const QarUnicodeString name = list ? list->Name() : QarAliasOf(object);
        EXPECT_EQ(Shown(Get(seen, "Name")), std::string("text ") + name.CastToCharPtr());
        EXPECT_EQ(Put(seen, "Hidden", true), S_OK);
        EXPECT_EQ(Shown(Get(seen, "hidden")), "short -1");
        EXPECT_EQ(Do(seen, "Deactivate"), isActivable ? S_OK : DISP_E_MEMBERNOTFOUND);
        if (isActivable) {
            EXPECT_EQ(Shown(Get(seen, "Activated")), "short 0");
        }
    }
}

TEST(KnowledgeAutomation, ScriptsChangeStoredParameters)
{
    KnownDocument document;
    const QarIZebParm_var width = document.AddLength("Width", 0.01), height = document.AddLength("Height", 0);
    document.AddFormula(height, "Width/2");
    const any seen = Seen(width);
    document.Get().CloseUndoStep();
    EXPECT_EQ(Put(seen, "Value", "30mm"), S_OK);
    EXPECT_EQ(height->Show(), "15mm") << "formulas follow";
    document.Get().CloseUndoStep();
    document.Get().Undo();
    EXPECT_EQ(Shown(Get(seen, "Value")), "real 0.010000");

    EXPECT_EQ(Put(seen, "Name", "Breadth"), S_OK);
    EXPECT_EQ(width->Name(), "Breadth");
    EXPECT_EQ(Put(seen, "Comment", "of the plate"), S_OK);
    EXPECT_EQ(QarIAllowUserInfo_var(width)->GetComment(), "of the plate");
    EXPECT_EQ(Put(seen, "Hidden", 1), S_OK);
    EXPECT_TRUE(width->IsHidden());
    EXPECT_TRUE(QarIZebParm_var(QarosParameter_var(width)) == width);

    QarDelete(width);
    EXPECT_EQ(Put(seen, "Value", 1), DISP_E_EXCEPTION);
    EXPECT_EQ(QarTake(QarError::QarGetLastError(DISP_E_EXCEPTION))->GetNLSDiagnostic(), "The object was deleted.");
}

TEST(KnowledgeAutomation, ScriptsStartFromTheApplication)
{
    const any application = QarTake(AutoInit::GetApplication());
    EXPECT_EQ(Shown(Get(application, "Name")), "text Qaros");
    EXPECT_EQ(Get(application, "CurrentDocument")->pdispVal, nullptr);

    KnownDocument document;
    document.SaveAndReopen();
    QarFrmEditor editor;
    editor.SetDocument(&document.Get());
    const any current = Get(application, "CurrentDocument");
    EXPECT_TRUE(QarBaseDispatch_var(current->pdispVal) == QarBaseUnknown_var(&document.Get()));
    EXPECT_EQ(Shown(Get(current, "Name")), "text known.part");
    EXPECT_EQ(Get(current, "Application")->pdispVal, application->pdispVal);

    document.SaveAndReopen();
    EXPECT_EQ(Get(application, "CurrentDocument")->pdispVal, nullptr) << "the editor's is closed";
}

TEST(KnowledgeAutomation, LeavesToARelationWhatItComputes)
{
    KnownDocument document;
    const QarIZebParm_var x = document.AddReal("x", 1);
    const QarIZebRelation_var formula = document.AddFormula(x, "2");
    EXPECT_EQ(Put(Seen(x), "Value", 3), DISP_E_EXCEPTION);
    EXPECT_EQ(x->Value()->AsReal(), 2);
    formula->Desactivate();
    EXPECT_EQ(Put(Seen(x), "Value", 3), S_OK);
    EXPECT_EQ(x->Value()->AsReal(), 3);

    const QarIZebParm_var width = document.AddReal("width", 1);
    const KnownTable table(document, {{"width"}, {"5"}, {""}});
    table.Bind();
    EXPECT_EQ(Put(Seen(width), "Value", 3), DISP_E_EXCEPTION);
    table->ConfigurationParameter()->Valuate(2);
    EXPECT_EQ(Put(Seen(width), "Value", 3), S_OK) << "the cell is empty";
}
