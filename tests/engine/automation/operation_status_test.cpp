/*
 * Makes operations of the automation objects fail on purpose and checks what the caller gets back:
 * a status instead of an exception, the reason kept with QarError, and cleared out-arguments. The
 * first test puts a throwing part in front of a document's components and then calls the
 * operations that QarAutomationTable finds, directly and with different mixes of arguments. The
 * part is armed anew before each call through a static flag, so the order of arming, calling and
 * asking whether it has thrown matters. The other tests turn a status back into an exception, and
 * see to it that an earlier reason isn't taken for that of a later failure.
 */
#include "AutoInit.h"
#include "KnownReaction.h"
#include "KnownTable.h"
#include "QarAutomationTable.h"
#include "QarDocumentServices.h"
#include "QarDropFeatureEvent.h"
#include "QarError.h"
#include "QarFrmEditor.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarMetaClass.h"
#include "QarParmDictionary.h"
#include "QarStatusOf.h"
#include "QarZebParmServices.h"
#include "QarosRelations.h"

#include <gtest/gtest.h>

namespace
{
// Stands before all other parts of some components. Once armed, it throws at whoever asks one of them for an interface
// next.
class BrokenPart : public virtual QarBaseUnknown
{
  public:
    static const QarClassInfo& ClassInfo()
    {
        static const QarClassInfo info{"BrokenPart", &QarBaseUnknown::ClassInfo(), nullptr, &IsAsked,
                                       &QarCreate<BrokenPart>};
        return info;
    }

    static void Arm()
    {
        QarMetaClass::NoteCondition(IID("BrokenPart")); // so that nobody remembers who has answered before
        isArmed_ = true;
    }
    // Whether it has thrown.
    static bool HasThrown() { return !std::exchange(isArmed_, false); }

  protected:
    const QarClassInfo& ObjectClass() const override { return ClassInfo(); }
    // The flag is cleared in the same step that reads it, so one Arm gives at most one throw, and
    // whoever asks for interfaces while the error is being handled just gets null. HasThrown works
    // on the same flag: a cleared flag means that the throw has happened.
    void* OwnInterface(const IID&) const override
    {
        if (std::exchange(isArmed_, false)) QarError::Throw((new QarError)->Setup("It is broken.", 0));
        return nullptr;
    }

  private:
    // Says yes to whatever IID comes, although OwnInterface has nothing to hand out; what counts
    // is that it gets asked.
    static bool IsAsked(const IID&) { return true; }

    // Static, so it doesn't matter which of the components is asked first after Arm: any of their
    // parts can throw, and then none of the others does.
    static inline bool isArmed_ = false;
};

// Changes the late type of each component for as long as this object lives. The broken part is
// bound to a new type name, "Breakable" and the old name, and not to the old type itself. The
// destructor puts the old types back.
class BreakableComponents
{
  public:
    explicit BreakableComponents(const std::vector<QarBaseUnknown_var>& components)
    {
        for (const QarBaseUnknown_var& component : components) {
            QarMetaClass* type = component->GetMetaObject();
            const std::string name = std::string("Breakable") + type->GetName();
            component->SetLateType(QarMetaClass::Declare(name.c_str(), type->GetName()));
            const QarExtensionRegistration binding(BrokenPart::ClassInfo(), {name.c_str()});
            // This is the type read before SetLateType, which is the one the destructor has to
            // restore.
            types_.emplace_back(component, type);
        }
    }
    // A copy would put the types back at its own end, while the original is still in use.
    BreakableComponents(const BreakableComponents&) = delete;
    ~BreakableComponents()
    {
        for (const auto& [component, type] : types_) component->SetLateType(type);
    }

  private:
    std::vector<std::pair<QarBaseUnknown_var, QarMetaClass*>> types_;
};

// With arguments of whatever types it takes: the object stands for itself or its text, and nothing for a number.
HRESULT CallBroken(const QarAutomationTable::Member& member, void* interface, const any& object)
{
    HRESULT status = DISP_E_TYPEMISMATCH;
    // Each bit says whether one argument is the object or stays empty. With two arguments the
    // masks are 3, 2, 1 and 0: both, the second, the first, none. The first status other than a
    // type mismatch ends the search. Without arguments the mask starts at 0, so there is exactly
    // one call.
    for (int areObjects = (1 << member.count) - 1; areObjects >= 0 && status == DISP_E_TYPEMISMATCH; --areObjects) {
        std::vector<any> arguments(member.count);
        for (int i = 0; i < member.count; ++i)
            if (areObjects >> i & 1) arguments[i] = object;
        any result;
        // Armed once the arguments stand and right before the call, so that filling them can't use
        // up the throw. A try that ended in a type mismatch may have used it up, hence once for
        // each try.
        BrokenPart::Arm();
        // The address of the first value stands for the whole array. An empty vector has no front
        // to take it from, so null is passed instead.
        status = member.call(interface, arguments.empty() ? nullptr : &*arguments.front(), result);
    }
    return status;
}

// Not by InvokeByName, which would catch it, too.
void ExpectStatusOfAll(const QarBaseDispatch& object, const any& argument)
{
    // Without this the test would also pass if no operation ever reached a broken part.
    bool hasThrown = false;
    for (const int kind : {DISPATCH_METHOD, DISPATCH_PROPERTYPUT}) {
        std::vector<QarUnicodeString> names = QarAutomationTable::FindNames(object, kind);
        // Looked up in addition to the names found. An object without it gives no member, and the
        // loop goes on.
        names.push_back("_NewEnum");
        for (const QarUnicodeString& name : names) {
            const auto [member, interface] = QarAutomationTable::Find(object, name, kind);
            if (!member) continue;
            SCOPED_TRACE(name.CastToCharPtr());
            HRESULT status = S_OK;
            EXPECT_NO_THROW(status = CallBroken(*member, interface, argument));
            // Asking also disarms the part, so that neither the checks below nor the next lookup
            // run into it.
            if (!BrokenPart::HasThrown()) continue; // it asks for nothing
            hasThrown = true;
            // The status tells that there was an exception; its text has to be obtainable
            // afterwards with that same status.
            EXPECT_EQ(status, DISP_E_EXCEPTION);
            EXPECT_EQ(QarTake(QarError::QarGetLastError(status))->GetNLSMessage(), "It is broken.");
        }
    }
    EXPECT_TRUE(hasThrown);
}
} // namespace

TEST(OperationStatus, NoOperationThrows)
{
    KnownDocument document;
    const QarBaseUnknown_var part(&document.Get());
    const QarISpecObject_var root = document.Get().Root();
    const QarosParameters_var parameters = QarJuxServices::GetParametersCollection(root, 1);
    const QarosRelations_var relations = QarJuxServices::GetRelationsCollection(root, 1);
    const QarIZebParm_var width = document.AddReal("Width", 1), height = document.AddReal("Height", 1);
    const QarIZebRelation_var formula = document.AddFormula(height, "2*Width"), check = document.AddCheck("Width > 0");
    const KnownTable table(document, {{"Width"}, {"5"}});
    const QarISpecObject_var reaction = AddReaction(document, "ValueChange", {width}, {});
    QarosParameter* list = nullptr;
    QarosLaw* law = nullptr;
    // Both calls hand out raw pointers that QarTake takes over below. ASSERT ends the test here if
    // one fails, before a null pointer gets into the list.
    ASSERT_EQ(parameters->CreateList(nullptr, list), S_OK);
    ASSERT_EQ(relations->CreateLaw(nullptr, nullptr, any("Height = Width")->bstrVal, law), S_OK);
    std::vector<QarBaseUnknown_var> objects = {part,
                                               width,
                                               QarTake(list),
                                               formula,
                                               check,
                                               QarTake(law),
                                               table.Relation(),
                                               reaction,
                                               QarZebParmServices::GetCurrentRelationSet(root)};
    // Copied before further objects are added below: what is in this list gets a broken part, what
    // is in `objects` gets called. The root is only in the former, since the two collections work
    // on it.
    std::vector<QarBaseUnknown_var> components = objects;
    components.push_back(root);
    // Comes after everything has been made, so that making it meets no broken part. It is also
    // destroyed before the document, whose components then have their old types again.
    const BreakableComponents broken(components);

    QarFrmEditor editor;
    editor.SetDocument(&document.Get());
    // These four get no broken part of their own. They come upon one through what they use, such
    // as the root or the width.
    objects.insert(objects.end(), {parameters, relations, QarTake(AutoInit::GetApplication()),
                                   QarMake<QarDropFeatureEvent>(width, width, nullptr)});
    // As an object it can stand where a parameter is wanted. As text it reads "Length", which is
    // also a magnitude that operations asking for one can find.
    const any argument = QarBaseDispatch_var(QarParmDictionary::GetVolatileFactory()->CreateString("", "Length"));
    for (const QarBaseDispatch_var object : objects) {
        SCOPED_TRACE(object->IsA());
        ExpectStatusOfAll(*object, argument);
    }
}

TEST(OperationStatus, CanBeThrownAgain)
{
    KnownDocument document;
    const QarIZebParm_var width = document.AddReal("Width", 1);
    document.AddFormula(width, "2");
    // The formula computes the width, so a value given by hand is refused.
    const HRESULT status = QarosParameter_var(width)->put_Value(*any(3));
    EXPECT_EQ(status, DISP_E_EXCEPTION);
    try {
        // Turns the status back into the exception it came from. The next line is reached only if
        // nothing is thrown.
        QarRethrow(status);
        ADD_FAILURE();
    } catch (const QarError::ThrowSmartPtr& error) {
        EXPECT_NE(error->GetNLSMessage().SearchSubString("Width"), -1) << error->GetNLSMessage().CastToCharPtr();
    }
    // Any other status comes back as it is, even a failure such as E_FAIL.
    for (const HRESULT other : {S_OK, S_FALSE, E_FAIL}) EXPECT_EQ(QarRethrow(other), other);
}

TEST(OperationStatus, NothingIsHandedOutAfterAFailure)
{
    KnownDocument document;
    const QarosRelations_var relations = QarJuxServices::GetRelationsCollection(document.Get().Root(), 1);
    const KnownTable table(document, {{"Width"}, {"5"}});
    // Both out-arguments below start as pointers that aren't null, so finding null afterwards
    // proves that the operation has cleared them. The text still belongs to `unset`; clearing the
    // copied pointer frees nothing.
    any unset("whatever the caller left there");
    BSTR text = unset->bstrVal;
    EXPECT_TRUE(FAILED(QarosDesignTable_var(table.Relation())->GetCellText(7, 1, text)));
    EXPECT_EQ(text, nullptr);
    // Just some address other than null. There is no formula behind it, so it must not be used as
    // one.
    auto* formula = reinterpret_cast<QarosFormula*>(&unset);
    EXPECT_TRUE(FAILED(relations->CreateFormula(nullptr, nullptr, nullptr, unset->bstrVal, formula)));
    EXPECT_EQ(formula, nullptr);
}

TEST(OperationStatus, AFailureWithoutReasonIsNotGivenAnEarlierOne)
{
    KnownDocument document;
    const QarosRelations_var relations = QarJuxServices::GetRelationsCollection(document.Get().Root(), 1);
    EXPECT_EQ(QarDocumentServices::Open("missing.part"), nullptr);
    // Makes sure that there is an earlier reason at all which the failure below could wrongly be
    // given.
    EXPECT_TRUE(QarTake(QarError::QarGetLastError(E_FAIL)));
    QarosRelation* relation = nullptr;
    EXPECT_TRUE(FAILED(relations->Item(*any("missing"), relation)));
    EXPECT_FALSE(QarTake(QarError::QarGetLastError(E_FAIL)));
}
