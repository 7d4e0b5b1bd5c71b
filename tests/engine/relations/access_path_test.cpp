/*
 * Checks the access paths that features build from the document's root, or from a father that
 * knows its own path, down to themselves. Two test extensions play such fathers: one keeps a path,
 * the other has none to build. The helpers make features with a name and a father, build a path
 * for them and turn it into text such as "Part/Set/Width", which the tests compare.
 */
#include "QarIBuildPath.h"
#include "QarIPathAccess.h"
#include "QarZebParmServices.h"
#include "QarZebSetting.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

#include <vector>

namespace
{
using Path = QarVar<QarPathElement>;

// A feature that keeps its own path.
class TestKnownPlace : public virtual QarIPathAccess
{
    QAR_CLASS(TestKnownPlace, QarBaseUnknown, QarIPathAccess)
  public:
    QarPathElement* GetPath() override
    {
        // The path is made once and each caller shares it. A builder has to extend a copy: had
        // Width been added to this one, the next path would read "Wing/Width/Set/Height".
        if (!path_) path_ = QarMake<QarPathElement>(GetImpl(0));
        return QarGive(path_);
    }

  private:
    Path path_;
};
QAR_EXTENSION(TestKnownPlace, "TestKnownPlace");

// A feature that has no path to build, whether it calls that a success or not.
class TestPathlessPlace : public virtual QarIBuildPath
{
    QAR_CLASS(TestPathlessPlace, QarBaseUnknown, QarIBuildPath)
  public:
    HRESULT BuildAccessPath(QarPathElement*, QarPathElement*& path) override
    {
        path = nullptr;
        // The path is null in either case, so the status alone tells "there is none" from
        // "couldn't tell".
        return answer;
    }
    static inline HRESULT answer = S_OK;
};
QAR_EXTENSION(TestPathlessPlace, "TestPathlessPlace");

QarISpecObject_var Put(const char* lateType, const char* name, const QarISpecObject_var& father = NULL_var)
{
    const QarISpecObject_var made = MakeStored(lateType, nullptr, name);
    return father ? AddChild(father, "paramcomp", made) : made;
}

QarISpecObject_var Root()
{
    const QarISpecObject_var root = QarZebParmServices::GetLocalLiteralsRoot(NULL_var, TestContainer());
    root->SetName("Part");
    return root;
}

Path PathOf(const std::vector<QarISpecObject_var>& objects)
{
    const Path path = QarMake<QarPathElement>(objects.front());
    for (std::size_t i = 1; i < objects.size(); ++i) path->AddChildElement(objects[i]);
    return path;
}

// "Part/Set/Width"
std::string Shown(const Path& path)
{
    if (!path) return "none";
    // Works on a copy, because the walk needs an extra element at the end. Fathers are given from
    // the one before the starting element upwards, so starting at the extra one includes the last
    // real object: "Width", then "Set/Width", then "Part/Set/Width".
    const Path walk = QarTake(path->Clone());
    const QarBaseUnknown_var end = QarMake<QarBaseUnknown>();
    walk->AddChildElement(end);
    walk->InitToObject(end);
    std::string text;
    while (const QarISpecObject_var object = walk->NextFatherElement())
        text = object->GetName().CastToCharPtr() + (text.empty() ? "" : "/" + text);
    return text;
}

std::string PathTo(const QarISpecObject_var& object, QarPathElement* context = nullptr)
{
    QarPathElement* path = nullptr;
    EXPECT_EQ(QarIBuildPath_var(object)->BuildAccessPath(context, path), S_OK);
    // The builder hands over a reference, which QarTake adopts without adding another.
    return Shown(QarTake(path));
}
} // namespace

TEST(AccessPath, LeadsFromTheRootOfTheDocument)
{
    const QarISpecObject_var root = Root(), outer = Put("ParameterSet", "Outer", root),
                             inner = Put("ParameterSet", "Inner", outer);
    // Loose and Body have no father, yet their paths begin with the root of the document.
    const std::pair<QarISpecObject_var, const char*> cases[] = {
        {Put("Literal", "Width", root), "Part/Width"},
        {Put("Literal", "Height", inner), "Part/Outer/Inner/Height"},
        {Put("Literal", "Loose"), "Part/Loose"},
        {Put("Literal", "Depth", Put("TestShape", "Body")), "Part/Body/Depth"},
    };
    // A context that holds just the root must not make it appear twice.
    const Path context = PathOf({root});
    for (const auto& [object, path] : cases) {
        EXPECT_EQ(PathTo(object), path);
        EXPECT_EQ(PathTo(object, context), path);
        EXPECT_EQ(Shown(QarTake(QarIPathAccess_var(object)->GetPath())), path);
    }
}

TEST(AccessPath, GoesOnFromAFatherThatKnowsItsOwn)
{
    const QarISpecObject_var wing = Put("TestKnownPlace", "Wing", Root()), width = Put("Literal", "Width", wing),
                             height = Put("Literal", "Height", Put("ParameterSet", "Set", wing));
    EXPECT_EQ(PathTo(width), "Wing/Width");
    EXPECT_EQ(PathTo(height), "Wing/Set/Height") << "the father's own path is as before";

    const QarISpecObject_var plane = Put("TestShape", "Plane"), left = Put("TestShape", "Left"),
                             flap = Put("TestShape", "Flap");
    // The first context passes through Wing, so its way there is taken and Flap, which lies
    // beyond, is dropped. The second doesn't contain Wing and has no effect.
    const Path reached = PathOf({plane, left, wing, flap}), other = PathOf({plane, flap});
    EXPECT_EQ(PathTo(width, reached), "Plane/Left/Wing/Width");
    EXPECT_EQ(PathTo(height, reached), "Plane/Left/Wing/Set/Height");
    EXPECT_EQ(Shown(reached), "Plane/Left/Wing/Flap");
    EXPECT_EQ(PathTo(width, other), "Wing/Width");
}

TEST(AccessPath, IsNullWhereTheFatherHasNone)
{
    const QarISpecObject_var width = Put("Literal", "Width", Put("TestPathlessPlace", "Place", Root()));
    EXPECT_EQ(PathTo(width), "none");
    // Once the father fails instead of answering "none", the path is built from the names above it
    // as for an ordinary father.
    const QarZebSetting missing(TestPathlessPlace::answer, E_FAIL);
    EXPECT_EQ(PathTo(width), "Part/Place/Width");
}

TEST(AccessPath, OfADeletedObjectFails)
{
    const QarISpecObject_var width = Put("Literal", "Width", Root());
    // Taken while the object still has its father, so that the call below reaches a builder whose
    // object has been removed.
    const QarIBuildPath_var builder = width;
    width->GetFather()->Remove(width);
    QarPathElement* path = nullptr;
    EXPECT_EQ(builder->BuildAccessPath(nullptr, path), E_FAIL);
    EXPECT_FALSE(path);
}
