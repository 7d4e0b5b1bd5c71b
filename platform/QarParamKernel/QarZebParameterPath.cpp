#include "QarZebParameterPath.h"

#include "QarContainer.h"
#include "QarFeatureNames.h"
#include "QarZebChildParameter.h"
#include "QarZebParmServices.h"
#include "QarZebValueServices.h"

namespace
{
// From father to child. Names may hold backslashes, too.
QarIZebParm_var Follow(const QarIParmPublisher_var& publisher, const QarUnicodeString& path)
{
    if (const QarIZebParm_var child = QarZebFindChild(publisher, path, IID_QarIZebParm)) return child;
    const std::u16string_view steps = path.Units();
    for (std::size_t end = steps.find(u'\\'); end != steps.npos; end = steps.find(u'\\', end + 1)) {
        const QarUnicodeString first(steps.substr(0, end)), rest(steps.substr(end + 1));
        const QarIParmPublisher_var next = QarZebFindChild(publisher, first, IID_QarIParmPublisher);
        if (const QarIZebParm_var found = next ? Follow(next, rest) : NULL_var) return found;
    }
    return NULL_var;
}

// Among those of the name with which the path ends.
QarIZebParm_var FindNamedByPath(const QarIParmPublisher_var& top, const QarUnicodeString& path)
{
    const std::u16string_view steps = path.Units();
    const QarSpecObject* feature = QarSpecObject::Of(top);
    if (!feature || !feature->Container()) return NULL_var;
    for (std::size_t begin = 0;; ++begin) {
        for (const QarIZebParm_var parameter :
             feature->Container()->Names().Find(QarUnicodeString(steps.substr(begin))))
            if (parameter && QarZebValueServices::SuppressBackQuote(parameter->RelativeName(top)) == path)
                return parameter;
        begin = steps.find(u'\\', begin);
        if (begin == steps.npos) return NULL_var;
    }
}
} // namespace

QarIZebParm_var QarZebFindByPath(const QarIParmPublisher_var& top, const QarUnicodeString& path)
{
    if (const QarIZebParm_var found = Follow(top, path)) return found;
    // These sets don't show in paths.
    const QarIParmPublisher_var sets[] = {QarZebParmServices::GetCurrentRelationSet(top),
                                          QarZebParmServices::GetCurrentParameterSet(top)};
    for (const QarIParmPublisher_var& set : sets)
        if (const QarIZebParm_var found = set ? Follow(set, path) : NULL_var) return found;
    return FindNamedByPath(top, path);
}
