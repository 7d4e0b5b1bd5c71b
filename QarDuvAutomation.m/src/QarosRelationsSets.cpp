#include "QarCheckNameIsFree.h"
#include "QarIAlias.h"
#include "QarIContainer.h"
#include "QarIParmRestore.h"
#include "QarIZebSetOfEquationsFactory.h"
#include "QarJournalCall.h"
#include "QarOsmSUHandler.h"
#include "QarParmDictionary.h"
#include "QarStatusOf.h"
#include "QarZebParmServices.h"
#include "QarosRelationsImpl.h"

// The collection's operations that make sets and rule bases. What fills most of them comes with other products.

// Relation sets

HRESULT QarosRelationsImpl::CreateSetOfRelations(QarosBase*& parent)
{
    return QarStatusOf([&] {
        QarJournalCall call(QarosRelations::ClassName(), this, "CreateSetOfRelations", parent);
        const QarIZebRelationFactory_var factory = Factory();
        const QarIParmPublisher_var publisher = PlaceIn(parent);
        if (!factory || !publisher) return E_FAIL;
        publisher->Append(factory->CreateRelationSet(""));
        return call.End(S_OK);
    });
}

// Rule bases

HRESULT QarosRelationsImpl::CreateRuleBase(BSTR name, QarosRelation*& ruleBase)
{
    return QarStatusOf(ruleBase, [&] {
        QarJournalCall call(QarosRelations::ClassName(), this, "CreateRuleBase", name);
        const QarIContainer_var container = Factory();
        QarUnicodeString alias;
        QarISpecObject_var made;
        if (!container || FAILED(alias.BuildFromBSTR(name)) ||
            FAILED(QarOsmSUHandler("QarJUXRuleBase", "", "JUXRuleBase.feat").Instanciate(made, container, "RuleBase")))
            return E_FAIL;
        QarTellIfNameIsTaken(alias, Root());
        made->SetAutoNameFather(Root()); // the name that stays if the alias is empty
        QarIAlias_var(made)->SetAlias(alias);
        QarIParmRestore_var(made)->Restore();
        Append(made, made->GetDisplayName());
        QarIZebRelation_var(made)->Activate();
        return call.Return(made, ruleBase);
    });
}

// Sets of equations

HRESULT QarosRelationsImpl::CreateSetOfEquations(BSTR name, BSTR comment, BSTR body, QarosSetOfEquation*& set)
{
    return QarStatusOf(set, [&] {
        QarJournalCall call(QarosRelations::ClassName(), this, "CreateSetOfEquations", name, comment, body);
        const QarIZebSetOfEquationsFactory_var factory = Factory();
        QarUnicodeString newName, remark, text;
        if (!factory || FAILED(newName.BuildFromBSTR(name)) || FAILED(remark.BuildFromBSTR(comment)) ||
            FAILED(text.BuildFromBSTR(body)))
            return E_FAIL;
        constexpr unsigned char isSynchronous = 0;
        const QarIZebRelationExp_var made = factory->CreateSetOfEquations(newName, "/*" + remark + "*/", {}, text,
                                                                          NULL_var, QarZeb::True, isSynchronous);
        if (!made) return E_FAIL;
        QarTellIfNameIsTaken(newName, Root());
        Append(made, newName);
        // The text is in the language of another product, which finds the names itself.
        constexpr int alsoOtherDocuments = 1;
        QarListValQarBaseUnknown_var visible;
        QarParmDictionary::VisibleParms(Root(), visible, QarZeb::True, alsoOtherDocuments);
        made->Modify(&visible, text, Root(), QarZeb::True);
        return call.Return(made, set);
    });
}

HRESULT QarosRelationsImpl::CreateConstraintsSatisfaction(BSTR, BSTR, BSTR, QarosSetOfEquation*&) { return E_FAIL; }

// Optimisations

HRESULT QarosRelationsImpl::get_Optimizations(QarosOptimizations*& optimizations)
{
    return QarStatusOf(optimizations, [&] {
        const QarIParmPublisher_var root = Root();
        const QarIZebRelationFactory_var factory = Factory();
        if (!root || !factory) return E_FAIL;
        QarBaseUnknown_var set = QarZebParmServices::GetCurrentOptimizationSet(root);
        if (!set) {
            set = factory->CreateOptimizationSet();
            QarZebParmServices::AddToCurrentRelationSet(set, root);
        }
        optimizations = QarGive(QarosOptimizations_var(set));
        return optimizations ? S_OK : E_FAIL;
    });
}
