/*
 * Picks the attribute key under which the comment of an object is kept. For a parameter or a
 * relation it asks the object's attribute access for the key of that kind's own comment. Where
 * this yields no key, and for other objects, the base adapter answers.
 */
#include "QarISpecAttrAccess.h"
#include "QarISpecAttribute.h"
#include "QarISpecObject.h"
#include "QarIZebRelation.h"
#include "QarZebBasicAdapter.h"
#include "QarZebSpecKeys.h"

// Comment and links of the objects that a user makes. The comments of parameters and relations have attributes of their
// own, which others read, too.
class QarZebAllowUserInfo : public QarZebBasicAdapter
{
    QAR_CLASS(QarZebAllowUserInfo, QarZebBasicAdapter, QarIAllowUserInfo)
  protected:
    QarISpecAttrKey_var GetCommentKey(const int& create) override;
};

QAR_EXTENSION(QarZebAllowUserInfo, "Behaviour", "RelationExp", "DesignTable", "Literal", "juxVBScript", "JuxMacrosSet",
              "DTSheet", "ParameterSet", "RelationSet", "OptOptimization", "OptOptimizationSet", "ListType",
              "juxReaction", "juxAction", "ConstraintSatisfaction", "juxMethod", "ZebLaw", "OptimizationConstraint",
              "Loop", "EquivalentDimensions");

QarISpecAttrKey_var QarZebAllowUserInfo::GetCommentKey(const int& create)
{
    const QarISpecAttrAccess_var access = UserInfoPlace();
    // Without a place the base isn't asked either: the caller gets a null key.
    if (!access) return NULL_var;
    QarISpecAttrKey_var key;
    if (QarIZebParm_var(access)) {
        if (create) QarISpecObject_var(access)->AddAttribute(QARZEB_SPECATTR_paramcomment, TCText);
        key = access->GetKey(QARZEB_SPECATTR_paramcomment);
    } else if (QarIZebRelation_var(access)) {
        // Unlike for a parameter, `create` adds nothing here. It counts only when the key is null
        // and the base is asked.
        key = access->GetKey(QARZEB_SPECATTR_relcomment);
    }
    return key ? key : QarZebBasicAdapter::GetCommentKey(create);
}
