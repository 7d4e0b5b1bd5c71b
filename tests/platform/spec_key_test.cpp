/*
 * Gathers the key constants in a set and compares it with the keys that the attributes of many
 * start-ups really use. Identity of the key object counts, not its name, because the constants are
 * used in place of a lookup.
 */
#include "QarISpecAttribute.h"
#include "QarStartUps.h"
#include "QarZebSpecKeys.h"

#include <gtest/gtest.h>

#include <memory>
#include <set>
#include <string>

// A key of another kind would read and write nothing, quietly.
TEST(SpecKeys, ServeTheAttributesOfTheStartUps)
{
    std::set<QarISpecAttrKey*> keys{QARZEB_SPECKEY_cstprecision};
// Each entry of the attribute list becomes one insert; only its name matters here.
#define KEY(name, ...) keys.insert(QARZEB_SPECKEY_##name);
    QARZEB_SPEC_ATTRIBUTES(KEY)
#undef KEY
    const std::set<std::string> withoutConstant{
        "Name",    "Method",         "Values",          "ListType", "Duplication",
        "Comment", "SortExpression", "OperationResult", "IsSorted", "integratedToUpdate"};
    for (const char* lateType :
         {"ZebLaw", "RelationExpCtr", "OptimizationConstraint", "juxAction", "RelationSymetric", "EquivalentDimensions",
          "DesignTable", "juxMethod", "ParameterSet", "RelationSet", "OptOptimizationSet", "JuxMacrosSet",
          "juxVBScript", "juxReaction", "Behaviour", "DTTextSheet", "ListType"}) {
        const std::unique_ptr<QarListValQarBaseUnknown_var> attributes(QarStartUps::Find(lateType)->ListAttributes());
        for (const QarISpecAttribute_var attribute : *attributes) {
            const QarISpecAttrKey_var key = attribute->GetKey();
            const std::string name = key->GetName().CastToCharPtr();
            // Exactly one of the two must hold. An attribute without a constant has to be listed
            // as an exception, and an exception that has got a constant fails as well.
            EXPECT_NE(keys.contains(key), withoutConstant.contains(name)) << lateType << " " << name;
        }
    }
}
