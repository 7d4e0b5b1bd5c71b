/*
 * Fills a new part document with parameters, relations, a table, a script and a parameter set, so
 * that texts have objects to work on. The constructor does all of this through the private
 * methods: Add makes a parameter under root_, and Make creates an object that is known by its type
 * name. Parameters come before the relations that name them. Offer then hands the content to a
 * command line, and the destructor removes the document.
 */
#include "ObjectDocument.h"

#include "DocumentRelations.h"
#include "ParameterText.h"
#include "QarDocumentServices.h"
#include "QarIAlias.h"
#include "QarIDesignTable.h"
#include "QarIEquivalentDimensions.h"
#include "QarIParmRestore.h"
#include "QarIZebFeature.h"
#include "QarIZebFunction.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSheet.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"

// root_ is read from document_, so document_ has to stay the first of the two members in the
// class.
ObjectDocument::ObjectDocument() : document_(QarDocumentServices::New("QarPart")), root_(document_->GetLiteralsRoot())
{
    const DocumentRelations relations(root_);
    // Handles are kept for those that a relation takes as an object. The others are reached by
    // name, from within a text.
    const QarIZebParm_var width = Add("Width = 20mm"), height = Add("Height = 1mm"), near = Add("Near = 1mm"),
                          x = Add("x: Real"), y = Add("y: Real");
    Add("Count = 1");
    Add("Changes = 0");
    // Height starts at 1mm while the formula gives 2*20mm = 40mm, so its value tells whether the
    // formula has run.
    relations.AddFormula(height, "2*Width");
    relations.AddCheck("Width < 50mm");
    // At 20mm Width isn't above 1m, so the else branch counts and gives 3, a value other than the
    // 1 that Count starts with.
    relations.AddRule("if Width > 1m { Count = 2 } else { Count = 3 }");
    relations.AddLaw(x, y, "y = 2*x");
    relations.AddSymmetric(near, width, LinearLaw{"Width", 1, 0.001});
    AddTable();
    AddDimensions();
    AddScript();
    relations.AddAction("Grow", "by : #In Length", "Width = Width + by");
    relations.AddReaction(x, "Changes = Changes + 1");

    const QarIParmPublisher_var set = Make("ParameterSet");
    QarZebParmServices::AddToCurrentParameterSet(set, root_);
    // Add appends Load to root_ before the set appends the same parameter.
    set->Append(Add("Load = 5kg"));
}

QarISpecObject_var ObjectDocument::Make(const char* lateType) const
{
    const QarISpecObject_var made = QarStartUps::Find(lateType)->Instanciate("", root_->GetContainer());
    made->SetAutoNameFather(root_);
    return made;
}

ObjectDocument::~ObjectDocument() { QarDocumentServices::Remove(document_); }

QarIZebParm_var ObjectDocument::Add(const char* parameter) const
{
    // The text is read into a parameter of its own, which serves as the pattern for type, name and
    // value of the one in the document. A text such as "x: Real" gives no value, and then the new
    // parameter stays unset.
    const QarIZebParm_var read = ReadParameter(parameter);
    const QarIZebParm_var made = QarIZebParmFactory_var(root_->GetContainer())->CreateParm(read->Type(), read->Name());
    if (read->IsSet()) made->Valuate(read->Value());
    made->SetUserAccess(QarIZebParm::ParmUser);
    root_->Append(made);
    return made;
}

void ObjectDocument::AddTable() const
{
    const QarIZebRelationFactory_var factory = root_->GetContainer();
    const QarIDesignTable_var table = factory->CreateDesignTable("", "", "", 1, 1);
    const QarIZebModelSheet_var sheet = table->Sheet();
    for (const QarListValQarUnicodeString& row :
         {QarListValQarUnicodeString{"Pitch (mm)", "Head"}, {"1", "hex"}, {"1.5", "flat"}})
        sheet->PutRow(row, 0);
    table->ManageSheetModifications(QarZeb::False);
    // The column is named without its unit, and its rows must be in the sheet by now. 9mm is in
    // none of them, so a Pitch of 1mm or 1.5mm shows that the table has set it.
    table->AddAssociation("Pitch", Add("Pitch = 9mm"));
    QarJuxServices::AddToCurrentRelationSet(table, root_);
    QarIZebRelation_var(table)->Activate();
}

void ObjectDocument::AddDimensions() const
{
    const QarISpecObject_var made = Make("EquivalentDimensions");
    QarJuxServices::AddToCurrentRelationSet(made, root_);
    QarIParmRestore_var(made)->Restore();
    QarIEquivalentDimensions_var(made)->SetEqDimType(QarParmDictionary::LengthType);
    const QarIZebRelation_var dimensions = made;
    for (const char* side : {"Left = 1mm", "Right = 1mm"}) dimensions->Add(Add(side), QarIZebArg::Out);
    dimensions->Activate();
}

void ObjectDocument::AddScript() const
{
    const QarIZebRelationFactory_var factory = root_->GetContainer();
    // The argument's name is given apart from the body, which brings its own last line.
    const QarIZebFunction_var script = factory->CreateJuxMacro("p", "p = 2*p\nEnd Sub");
    QarIAlias_var(script)->SetAlias("Widen");
    QarZebParmServices::AddToCurrentMacrosSet(script, root_);
}

void ObjectDocument::Offer(CommandLine& line) const
{
    QarListValQarISpecObject_var features;
    root_->GetAllChildren(QarIZebParm::ClassName(), features);
    for (const QarIZebParm_var parameter : features) line.parameters.push_back(parameter);
    features.RemoveAll();
    root_->GetAllChildren(QarIZebFeature::ClassName(), features);
    for (const QarISpecObject_var& object : features)
        if (!QarIZebParm_var(object))
            line.parameters.push_back(QarParmDictionary::GetVolatileFactory()->CreateObjectReference(object));
}
