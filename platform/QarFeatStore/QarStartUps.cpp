/*
 * Makes one feature for each late type in a built-in table, with its attributes and their initial
 * values, and looks these features up by type and catalog. The first call that needs the map
 * builds it from Table(), row by row, through Make, which takes attributes over from features that
 * are already in the map. So a row may only refer to types that stand above it. Declare adds
 * further types to the same map later, and the Find functions then see them, too.
 */
#include "QarStartUps.h"

#include "QarMetaClass.h"
#include "QarSpecAttrKey.h"
#include "QarSpecUpdate.h"

#include <algorithm>
#include <unordered_map>

namespace
{
// An attribute with the value that features have until they are given another.
struct AttributeRow {
    const char* name;
    int kind;
    // Kind of the entries when the attribute is a TCList, otherwise 0.
    int elementKind = 0;
    int quality = 0;
    // An empty entry means that there is no value at first, as for references.
    QarSpecEntry initial = {};
};

AttributeRow Text(const char* name, const char* initial = "")
{
    return {name, TCText, 0, 0, QarUnicodeString(initial)};
}
// 0.0 selects the double in QarSpecEntry. With 0 the entry would hold an int, and
// QarSpecValue::FindReal would answer null.
AttributeRow Real(const char* name) { return {name, TCReal, 0, 0, 0.0}; }
AttributeRow Integer(const char* name, int initial = 0) { return {name, TCInteger, 0, 0, initial}; }
// QarSpecEntry has no alternative for bool: the value is kept as an int, which agrees with
// QarSpecContent::Of.
AttributeRow Boolean(const char* name, int initial = 0) { return {name, TCBoolean, 0, 0, initial}; }
AttributeRow Reference(const char* name) { return {name, TCReference}; }
AttributeRow Link(const char* name, int quality) { return {name, TCLink, 0, quality}; }
AttributeRow Component(const char* name) { return {name, TCComponent}; }
AttributeRow Texts(const char* name) { return {name, TCList, TCText}; }
AttributeRow References(const char* name, int quality = 0) { return {name, TCList, TCReference, quality}; }
AttributeRow Components(const char* name) { return {name, TCList, TCComponent}; }
// No value until one is written.
AttributeRow Unset(const char* name, int kind) { return {name, kind}; }

// Output turns the dependency around: a relation depends on what its relparamin holds, but what
// its relparamout holds depends on the relation.
constexpr int Input = QarSpecUpdate::Input, Output = QarSpecUpdate::Output;
const char* const literals = "Literals.feat";
const char* const knowledge = "Knowledge.feat";

struct StartUpRow {
    const char* lateType;
    // Null for a type that derives from no other.
    const char* base;
    std::vector<AttributeRow> attributes = {};
    // Not taken over from the base: juxPattern names its own, though its base RelationExpPg is in
    // the default one.
    const char* catalog = literals;
    const char* alsoLike = nullptr; // has the attributes of that one, too
};

// A base stands before what derives from it, which has its attributes, too.
const std::vector<StartUpRow>& Table()
{
    // A row lists only what its type adds. ZebLaw has relformalparam here; relexpr and relparamin
    // reach it through RelationExpPg, RelationExp and Relation. What alsoLike names must stand
    // above as well, as juxAction does for juxMethod.
    static const std::vector<StartUpRow> table = {
        {"Relation",
         nullptr,
         {References("relparamin", Input), References("relparamout", Output), Components("relcomp"),
          Reference("relactive"), Boolean("relsynchrone", 1), Text("relcomment"),
          Unset("integratedToUpdate", TCBoolean)}},
        {"RelationExp", "Relation", {Component("relexpr"), References("intermede")}},
        {"RelationExpFct", "RelationExp"},
        {"RelationExpPg", "RelationExp"},
        {"ZebLaw", "RelationExpPg", {References("relformalparam")}},
        {"juxPattern", "RelationExpPg", {}, knowledge},
        {"RelationExpCtr", "RelationExp", {Reference("result"), Reference("sever")}},
        {"OptimizationConstraint",
         "RelationExp",
         {Reference("satisfaction"), Reference("distance"), Real("Precision"), Integer("cstpriority")}},
        {"juxAction", "RelationExp", {Text("signature")}},
        {"RelationExpEqu", "RelationExp"},
        {"RelationSymetric", "Relation", {Real("rsyma"), Real("rsymb")}},
        {"EquivalentDimensions", "Relation", {Reference("eqdimvalue")}},
        {"DesignTable",
         "Relation",
         {Texts("associations"), Integer("configrow"), Reference("request"), Component("sheet")}},
        {"QarJUXRuleBase", "Relation", {}, "JUXRuleBase.feat"},
        {"ConstraintSatisfaction", nullptr},
        {"Expression", nullptr, {Text("comment"), Text("param"), Text("body"), Integer("opened")}},
        {"Check", "Expression"},
        {"Program", "Expression"},
        {"OptimizationConstraintExp", "Expression"},
        {"juxMethod", "Program", {Text("Name"), Boolean("Method")}, knowledge, "juxAction"},
        {"ParameterSet", nullptr, {Components("paramcomp"), Text("relcomment")}},
        {"RelationSet", nullptr, {Components("comp"), Text("relcomment")}},
        {"OptOptimizationSet", nullptr, {Components("OptSetComponents")}},
        {"JuxMacrosSet", nullptr, {Components("comp")}},
        {"juxVBScript", nullptr, {Text("scriptText"), Text("entryPoint"), Text("scriptArguments")}},
        {"juxReaction",
         nullptr,
         {References("sourceList"), Texts("event"), Texts("typeSource"), Component("reactionAction"),
          Integer("reactionType"), Reference("relactive"), Components("relcomp"), Text("relcomment")}},
        {"BehaviourBase", nullptr, {Text("bhvmyEvent"), Text("bhvAction")}},
        {"Behaviour", "BehaviourBase"},
        {"DTSheet",
         nullptr,
         {Integer("copymode"), Texts("sheetcopy"), Integer("rowsnb"), Integer("columnsnb"),
          Integer("verticalColumns", 1), Text("filedate"), Reference("excelsheet"), Integer("sheetIndex", 1)}},
        {"DTTextSheet", "DTSheet", {Unset("filepath", TCOctets)}},
        {"DTLotusSheet", "DTSheet"},
        {"DTModelSheet", "DTSheet"},
        {"ListType",
         nullptr,
         {References("Values"), Text("ListType"), Integer("Duplication", 1), Text("SortExpression"),
          Text("Operation", " "), Reference("OperationResult"), Integer("IsSorted"), Text("Comment"),
          Reference("ListSize")}},
        {"Literal",
         nullptr,
         {Unset("type", TCText), Unset("value", TCReal), Unset("text", TCText), Unset("rights", TCInteger)}},
        {"Enumere", "Literal"},
        {"DeletedFeature", "Literal", {Text("deletedType")}},
        {"RelativeParameter", nullptr, {Text("path")}},
        {"ParameterProxy", "Literal", {Link("target", Input), Unset("object", TCLink), Unset("unit", TCText)}},
        {"QarOleSite", nullptr, {Text("path")}},
        {"UdfFeature", nullptr},
        {"MechanicalPart", nullptr},
        {"AssemblyProduct", nullptr},
        {"DrwDrawing", nullptr},
        {"AnalysisManager", nullptr},
    };
    return table;
}

struct StartUp {
    QarVar<QarSpecObject> feature;
    // Only the pointer is kept, so a text that is passed to Declare has to live as long as the
    // map.
    const char* catalog;
};

using StartUpMap = std::unordered_map<QarUnicodeString, StartUp>;

QarVar<QarSpecObject> Make(const StartUpRow& row, const StartUpMap& others)
{
    // Only the base enters the class: juxMethod derives from Program, and merely shares the
    // attributes of juxAction.
    const auto feature = QarMake<QarSpecObject>(QarMetaClass::Declare(row.lateType, row.base));
    feature->SetName(row.lateType);
    // at() throws std::out_of_range when the other type isn't in the map yet. One step up is
    // enough, since the base has already taken over what its own base has.
    for (const char* other : {row.base, row.alsoLike})
        if (other) feature->DeclareLike(*others.at(other).feature);
    for (const AttributeRow& attribute : row.attributes)
        feature->Declare(QarSpecAttrKey::Get(attribute.name, attribute.kind, attribute.elementKind), attribute.quality,
                         attribute.initial);
    return feature;
}

StartUpMap& StartUps()
{
    // Made at the first call and never deleted, so the map can still be used while other static
    // objects are destroyed.
    static auto& made = *[] {
        auto* all = new StartUpMap;
        // Make gets the unfinished map as an argument. If it called StartUps() instead, it would
        // enter the initialisation of this static again, which is undefined behaviour.
        for (const StartUpRow& row : Table()) all->emplace(row.lateType, StartUp{Make(row, *all), row.catalog});
        return all;
    }();
    return made;
}
} // namespace

// A type that is known already comes back as it is, and the given base and catalog are ignored. A
// new one gets only the attributes of its base, which must be null or known, or else at() throws
// in Make.
QarVar<QarSpecObject> QarStartUps::Declare(const char* lateType, const char* base, const char* catalog)
{
    if (QarVar<QarSpecObject> existing = Find(lateType)) return existing;
    // Make doesn't read the catalog of the row, which is the default one here; the argument is
    // what the map keeps.
    return StartUps().emplace(lateType, StartUp{Make({lateType, base}, StartUps()), catalog}).first->second.feature;
}

QarVar<QarSpecObject> QarStartUps::Find(const QarUnicodeString& lateType)
{
    const auto found = StartUps().find(lateType);
    return found == StartUps().end() ? QarVar<QarSpecObject>() : found->second.feature;
}

// Null also when the type is known, but in another catalog: juxPattern is found with
// Knowledge.feat, not with Literals.feat.
QarVar<QarSpecObject> QarStartUps::Find(const QarUnicodeString& lateType, const QarUnicodeString& catalog)
{
    const auto found = StartUps().find(lateType);
    return found == StartUps().end() || catalog != found->second.catalog ? NULL_var : found->second.feature;
}

// Goes through the entries until one has the catalog; null when none has. The map has no order, so
// callers can't rely on which of several types they get.
QarVar<QarSpecObject> QarStartUps::FindAny(const QarUnicodeString& catalog)
{
    const auto found =
        std::ranges::find_if(StartUps(), [&](const auto& entry) { return catalog == entry.second.catalog; });
    return found == StartUps().end() ? QarVar<QarSpecObject>() : found->second.feature;
}
