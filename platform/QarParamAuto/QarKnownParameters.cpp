/*
 * Keeps the list of visible parameters and the version of QarKnownPlaces for which it holds. Read
 * fills it again when the versions differ. Arrived tries to fit a new feature in and, if that
 * works, moves the version on, so that the next Read needn't start over.
 */
#include "QarKnownParameters.h"

#include "QarISpecObject.h"
#include "QarIZebParm.h"
#include "QarParmDictionary.h"
#include "QarZebChildParameter.h"

#include <utility>

static void ReadVisible(const QarIParmPublisher_var& publisher, QarListValQarBaseUnknown_var& parameters,
                        bool isRecursive)
{
    constexpr int onlyThisDocument = 0;
    QarParmDictionary::VisibleParms(publisher, parameters, QarZeb::Boolean(isRecursive), onlyThisDocument);
}

QarKnownParameters::QarKnownParameters(const QarIParmPublisher_var& root, bool isRecursive)
    : root_(root), isRecursive_(isRecursive)
{
}

const QarListValQarBaseUnknown_var& QarKnownParameters::Read()
{
    if (version_ == QarKnownPlaces::VersionWithParameters()) return parameters_;
    parameters_.RemoveAll();
    ReadVisible(root_, parameters_, isRecursive_);
    ofRoot_ = 0;
    // Arrived parameters are put in by this count, so it is taken anew with each full reading.
    for (const QarISpecObject_var parameter : std::as_const(parameters_))
        if (parameter->GetFather() == root_) ++ofRoot_;
    version_ = QarKnownPlaces::VersionWithParameters();
    return parameters_;
}

void QarKnownParameters::Arrived(QarBaseUnknown& feature, std::uint64_t before)
{
    // A list that was out of date before the arrival stays so, since adding one feature wouldn't
    // make up for the rest. When Add gives false the old version stays, too, and Read starts over.
    if (version_ == before && Add(&feature)) version_ = QarKnownPlaces::VersionWithParameters();
}

bool QarKnownParameters::Add(const QarISpecObject_var& feature)
{
    const QarISpecObject_var father = feature->GetFather();
    // What lies elsewhere doesn't touch this list, which therefore counts as up to date.
    if (!QarZebLiesBelow(father, root_)) return true;
    const QarIZebParm_var parameter = feature;
    const QarIParmPublisher_var publisher = feature;
    if (!parameter) return !isRecursive_ || AddThoseOf(publisher, father);
    if (publisher || !(father == root_)) return false;
    // Goes behind the direct ones and before those of publishers below: with ofRoot_ at 2 it
    // becomes entry 3. An invisible one is left out, yet counts as dealt with.
    if (parameter->UserAccess() != QarIZebParm::ParmInvisible) parameters_.InsertAt(++ofRoot_, parameter);
    return true;
}

bool QarKnownParameters::AddThoseOf(const QarIParmPublisher_var& publisher, const QarISpecObject_var& father)
{
    QarListValQarBaseUnknown_var added;
    ReadVisible(publisher, added, isRecursive_);
    int last = father == root_ ? parameters_.Size() : LastBelow(father);
    // With nothing to go by, the place is unknown and the list must be read again.
    if (!last) return false;
    for (const QarBaseUnknown_var& parameter : std::as_const(added)) parameters_.InsertAt(++last, parameter);
    return true;
}

int QarKnownParameters::LastBelow(const QarISpecObject_var& father) const
{
    // Goes backwards, so the first hit is the last parameter below the father.
    for (int i = parameters_.Size(); i; --i) {
        if (QarZebLiesBelow(parameters_[i], father)) return i;
        if (!QarZebLiesBelow(parameters_[i], root_)) return 0; // the size of a list, which lies nowhere
    }
    return 0;
}
