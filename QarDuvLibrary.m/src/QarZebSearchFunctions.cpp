/*
 * Finds objects by type and condition or by path, and declares the functions that do so. Find,
 * Query and QarZebFilter first have Wanted::Read turn the type name and the condition into a type
 * and a compiled check; when that fails they still return a result, without objects. The check
 * then goes to a QarJuxQueryVisitor, which either collects matches below a start or is asked about
 * one object at a time. Access follows a path with PathAccess, and AccessResource fetches a
 * resource by name.
 */
#include "QarZebSearchFunctions.h"

#include "QarDuvEvaluationError.h"
#include "QarIInstance.h"
#include "QarIParmPublisher.h"
#include "QarIZebParmFactory.h"
#include "QarJuxPathVisitor.h"
#include "QarJuxQueryVisitor.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebArguments.h"
#include "QarZebBuiltins.h"
#include "QarZebCompiledText.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebFoundObjects.h"
#include "QarZebInnerEvaluation.h"
#include "QarZebStopEvaluationError.h"

#include <memory>
#include <optional>

namespace
{
// Type and condition

struct Messages {
    const char* function;
    const QarString& catalog;
    const char *unknownType, *badCondition;
};

// What a search looks for: its second and third argument.
struct Wanted {
    QarIType_var type;
    std::unique_ptr<QarZebCompiledText> condition; // null: any object of the type

    // Wanted owns the compiled text behind this evaluator, so it should live as long as a visitor
    // that uses it.
    QarIZebEvaluator_var Check() const { return condition ? condition->Evaluator() : QarIZebEvaluator_var(); }

    static std::optional<Wanted> Read(QarListValQarBaseUnknown_var* list, const Messages& messages,
                                      const QarZebEvalContext* context)
    {
        // A condition without value would select everything.
        if (QarDuvEvalUnsetError::Generate(list, context, messages.function)) return std::nullopt;
        const QarZebArguments arguments(list);
        const QarUnicodeString text = arguments.Text(3);
        // FindTypeByName gets the message and the context for an unknown name, so a null type just
        // ends the reading here.
        Wanted wanted{FindTypeByName(arguments.Text(2), messages.unknownType, context, messages.catalog), nullptr};
        if (!wanted.type) return std::nullopt;
        // An empty condition, unlike one without value, is allowed and accepts each object of the
        // type.
        if (!text.GetLengthInChar()) return wanted;
        wanted.condition =
            std::make_unique<QarZebCompiledText>(QarZebCompiledText::Condition, wanted.type, NULL_var, text);
        // A text that doesn't compile has no evaluator. The compiler's own words then go into the
        // message, below the condition.
        if (wanted.condition->Evaluator()) return wanted;
        QarDuvEvaluationError::RaiseInContext(messages.catalog, messages.badCondition,
                                              {text + "\n" + wanted.condition->Error()}, context);
        return std::nullopt;
    }
};

QarListValQarBaseUnknown_var AllBelow(const QarIParmPublisher_var& start, const Wanted& wanted,
                                      const QarZebEvalContext* context)
{
    // This and the search below are kept in variables so that they last during the whole visit.
    const QarZebInnerEvaluation inner(context);
    const QarZebFoundObjects::Search search(start, wanted.type->Name());
    QarListValQarBaseUnknown_var found;
    // The visitor appends its matches to this list. The two callers that test single objects pass
    // null instead and use MatchObject.
    QarJuxQueryVisitor visitor(wanted.type, wanted.Check(), context, &found);
    // A null start, as from a first argument that is no publisher, gives an empty list and no
    // error.
    if (start) start->VisitChildren(&visitor, 1);
    return found;
}

QarBaseUnknown_var FirstBelow(const QarIParmPublisher_var& start, const Wanted& wanted,
                              const QarZebEvalContext* context)
{
    QarListValQarBaseUnknown_var found;
    // The list is assigned only when the visit comes to its end, so one that breaks off leaves no
    // partial result behind.
    if (!QarZebSucceeds([&] { found = AllBelow(start, wanted, context); }))
        QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarJuxEvaluationErrors_CatalogName, "FindError",
                                              {}, context);
    // The whole tree is searched even for a single object. Lists count from 1.
    return found.Size() ? found[1] : QarBaseUnknown_var();
}

QarBaseUnknown_var NearestOwner(QarIInstance_var instance, const Wanted& wanted, const QarZebEvalContext* context)
{
    const QarZebInnerEvaluation inner(context);
    const QarJuxQueryVisitor visitor(wanted.type, wanted.Check(), context, nullptr);
    while (instance) {
        // Going up before testing means that the start itself is never the answer. After the
        // topmost owner, MatchObject is asked about null once before the loop ends.
        instance = QarTake(instance->GetOwner());
        if (visitor.MatchObject(instance)) return instance;
    }
    return NULL_var;
}

// The instance that stands for the object as one of that type; the object itself when there is none.
QarBaseUnknown_var InstanceOf(const QarIType_var& type, const QarBaseUnknown_var& object)
{
    const QarIInstance_var instance = object;
    // An object that is no instance can't be asked and comes back unchanged.
    const QarBaseUnknown_var ofType = instance ? QarTake(instance->IsSupporting(type)) : QarIInstance_var();
    return ofType ? ofType : object;
}

// Bodies

void Find(QarListValQarBaseUnknown_var* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    const QarZebArguments arguments(list);
    const QarBaseUnknown_var start = arguments.Object(1);
    // Without a fourth argument the search goes down; false makes it go up through the owners.
    const bool isDown = !arguments.Parameter(4) || arguments.Boolean(4);
    const auto wanted = Wanted::Read(
        list, {"Find", QarDuvEvaluationError::QarJuxEvaluationErrors_CatalogName, "FindError1", "FindError2"}, context);
    QarBaseUnknown_var found;
    if (wanted) found = isDown ? FirstBelow(start, *wanted, context) : NearestOwner(start, *wanted, context);
    // Reached in every case that doesn't leave earlier, so a failed search gives a null object as
    // its result.
    QarZebReturnObject(found, result, context);
}

void Query(QarListValQarBaseUnknown_var* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    const auto wanted = Wanted::Read(
        list, {"Query", QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "QueryError1", "QueryError2"},
        context);
    QarListValQarBaseUnknown_var found;
    // Called without the guard of FirstBelow, so an error during the visit is not turned into a
    // FindError here.
    if (wanted) found = AllBelow(QarZebArguments(list).Object(1), *wanted, context);
    QarZebReturnList(found, result);
}

void Access(QarListValQarBaseUnknown_var* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    const QarZebArguments arguments(list);
    QarBaseUnknown_var found;
    if (!QarDuvEvalUnsetError::Generate(list, context, "Access")) {
        const QarZebFoundObjects::Search search(arguments.Object(1), arguments.Text(3));
        // The last argument allows a second try with the whole path as one name.
        found = PathAccess(arguments.Object(1), arguments.Text(2), arguments.Text(3), true);
    }
    QarZebReturnObject(found, result, context);
}

void AccessResource(QarListValQarBaseUnknown_var* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    QarUnicodeString message;
    const QarBaseUnknown_var resource =
        QarZebExprServices::GetResource(QarZebArguments(list).Text(1), "AccessResource", message, NULL_var);
    // GetResource fills the message when it finds nothing.
    if (!resource) QarDuvEvaluationError::RaiseInContext(message, context);
    QarZebReturnObject(resource, result, context);
}
} // namespace

void QarZebAddSearchFunctions()
{
    constexpr auto Function = QarIZebSignature::FunctionMode, Method = QarIZebSignature::MethodMode;
    constexpr auto Object = ObjectQuality;
    // A search also runs the text of its condition, so it carries both traits.
    constexpr int Hidden = QarZebTrait::Hidden, ReadsByName = QarZebTrait::ReadsByName,
                  Searches = QarZebTrait::Searches | QarZebTrait::RunsText;
    const QarIZebType_var &text = QarParmDictionary::StringType, &list = QarParmDictionary::ListType,
                          &any = QarZebContext::UndefinedType;
    const QarZebBuiltinArgument start{"Feature", QarParmDictionary::FeatureType}, type{"Type", text},
        condition{"Condition", text}, down{"Down", QarParmDictionary::BooleanType}, path{"Path", text};

    QarZebAddBuiltins(
        "QarPackageMethodFind",
        {
            {"AccessResource", Function, {{"ARMpath", text}, {"type", text}}, any, &AccessResource, Object, Hidden},
            {"Query", Method, {start, type, condition}, list, &Query, Object, Searches},
            {"Find", Method, {start, type, condition, down}, any, &Find, Object, Searches},
            {"Access", Method, {start, path, type}, any, &Access, Object, ReadsByName},
        });
}

void QarZebFilter(QarListValQarBaseUnknown_var* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    const auto wanted = Wanted::Read(
        list, {"Filter", QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "FilterError1", "FilterError2"},
        context);
    QarListValQarBaseUnknown_var found;
    if (wanted) {
        const QarZebInnerEvaluation inner(context);
        const QarJuxQueryVisitor visitor(wanted->type, wanted->Check(), context, nullptr);
        for (const QarBaseUnknown_var& item : QarZebArguments(list).Items(1)) {
            // The match is tested on the instance of the wanted type, and that instance, not the
            // item of the given list, goes into the result. The order of the list is kept.
            const QarBaseUnknown_var candidate = InstanceOf(wanted->type, item);
            if (visitor.MatchObject(candidate)) found.Append(candidate);
        }
    }
    QarZebReturnList(found, result);
}

QarBaseUnknown_var PathAccess(const QarBaseUnknown_var& start, const QarUnicodeString& path,
                              const QarUnicodeString& typeName, bool asOneName)
{
    // An empty path means the start itself, whatever type is asked for. It also makes sure that
    // path[0] exists below.
    if (!path.GetLengthInChar()) return start;
    const QarIType_var type = QarParmDictionary::FindType(typeName);
    const auto find = [&](const QarUnicodeString& names) {
        QarBaseUnknown_var found;
        // Each try needs a visitor of its own, since the names are given when it is built.
        QarJuxPathVisitor(type, names, start).Find(found);
        return found;
    };
    const QarUnicodeString quote("`");
    const QarBaseUnknown_var found = find(path);
    // The plain reading wins. Only when it finds nothing is Part 1 tried again as `Part 1`, and a
    // path that already begins with a backquote is not quoted twice.
    return found || !asOneName || path[0] == u'`' ? found : find(quote + path + quote);
}
