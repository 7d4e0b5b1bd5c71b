#include "QarZebKnowledgeInstances.h"

#include "QarISpecAttrAccess.h"
#include "QarParmDictionary.h"
#include "QarZebSpecKeys.h"

namespace
{
// The instance of the features of one late type.
#define QAR_KNOWLEDGE_INSTANCE(Class, lateType, typeName)                                                              \
    QAR_KNOWLEDGE_INSTANCE_OF(QarEZebGenericInstance, Class, lateType, typeName)
#define QAR_KNOWLEDGE_INSTANCE_OF(Base, Class, lateType, typeName)                                                     \
    class Class : public Base                                                                                          \
    {                                                                                                                  \
        QAR_CLASS(Class, Base, QarIInstance, QarIDynamicAttributes, QarIAttributesDescription, QarIZebFeature)         \
      protected:                                                                                                       \
        const char* TypeName() const override { return typeName; }                                                     \
    };                                                                                                                 \
    QAR_EXTENSION(Class, lateType)

QAR_KNOWLEDGE_INSTANCE(QarZebRelationInstance, "Relation", "OrvelRootRelation");
QAR_KNOWLEDGE_INSTANCE(QarZebRelationExpInstance, "RelationExp", "OrvelRelation");
QAR_KNOWLEDGE_INSTANCE(QarZebFormulaInstance, "RelationExpFct", "OrvelFormula");
QAR_KNOWLEDGE_INSTANCE(QarZebRuleInstance, "RelationExpPg", "OrvelRule");
QAR_KNOWLEDGE_INSTANCE(QarZebCheckInstance, "RelationExpCtr", "OrvelCheck");
QAR_KNOWLEDGE_INSTANCE(QarZebLawInstance, "ZebLaw", "OrvelLaw");
QAR_KNOWLEDGE_INSTANCE(QarZebDesignTableInstance, "DesignTable", "DesignTableType");
QAR_KNOWLEDGE_INSTANCE(QarZebEquivalentDimensionsInstance, "EquivalentDimensions", "OrvelEquivalentDimensions");
QAR_KNOWLEDGE_INSTANCE(QarZebJuxReactionInstance, "juxReaction", "OrvelReaction");
QAR_KNOWLEDGE_INSTANCE(QarZebMacrosSetInstance, "JuxMacrosSet", "OrvelMacrosSet");
QAR_KNOWLEDGE_INSTANCE(QarZebDocTemplateInstance, "dteDocTemplate", "DocumentTemplate");

QAR_EXTENSION(QarZebJuxActionInstance, "juxAction");

QAR_EXTENSION(QarZebDTSheetInstance, "DTSheet");
QAR_KNOWLEDGE_INSTANCE_OF(QarZebDTSheetInstance, QarZebDTLotusSheetInstance, "DTLotusSheet", "DTLotusSheetType");
QAR_KNOWLEDGE_INSTANCE_OF(QarZebDTSheetInstance, QarZebDTModelSheetInstance, "DTModelSheet", "DTModelSheetType");
QAR_KNOWLEDGE_INSTANCE_OF(QarZebDTSheetInstance, QarZebDTTextSheetInstance, "DTTextSheet", "DTTextSheetType");

// Doesn't offer QarIZebFeature, which tells the type: the script does so itself.
class QarZebVBScriptInstance : public QarEZebGenericInstance
{
    QAR_CLASS(QarZebVBScriptInstance, QarEZebGenericInstance, QarIInstance, QarIDynamicAttributes,
              QarIAttributesDescription)
  protected:
    const char* TypeName() const override { return "VBScript"; }
};
QAR_EXTENSION(QarZebVBScriptInstance, "juxVBScript");

// A placeholder, which has the type of the deleted object for which it stands.
class QarZebDeletedFeatureInstance : public QarZebInstanceAdapter
{
    QAR_CLASS(QarZebDeletedFeatureInstance, QarZebInstanceAdapter, QarIInstance)
  public:
    QarIType* Type() const override
    {
        const QarISpecAttrAccess_var access = GetImpl(0);
        if (!access) return nullptr;
        return QarGive(QarIType_var(QarParmDictionary::FindType(access->GetString(QARZEB_SPECKEY_deletedType))));
    }
};
QAR_EXTENSION(QarZebDeletedFeatureInstance, "DeletedFeature");
} // namespace
