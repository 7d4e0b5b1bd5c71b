#pragma once

#include "QarIParmPublisher.h"
#include "QarIType.h"
#include "QarNameForms.h"
#include "QarVisitorAdapter.h"

#include <algorithm>

// Follows a path of names, written "Wing\Rib\Length", from a publisher down through what each object publishes. Serves
// one search.
class QarJuxPathVisitor : public QarVisitorAdapter
{
    QAR_CLASS(QarJuxPathVisitor, QarVisitorAdapter)
  public:
    // With the type of a plain value the last name is that of a parameter, else that of an object of the type. Null
    // takes any object.
    QarJuxPathVisitor(const QarIType_var& type, const QarUnicodeString& path, const QarIParmPublisher_var& start);

    // E_FAIL and null when nothing is there.
    HRESULT Find(QarBaseUnknown_var& result);
    // After a search that found nothing: the path with one more name, when it leads to the target then. Else E_FAIL,
    // and the path stays.
    HRESULT CorrectPath(QarUnicodeString& path, const QarBaseUnknown_var& target);

    // Of the products on the way, the last but one, or the only one. Null when there was none.
    QarBaseUnknown_var GetPrd() const { return previousProduct_ ? previousProduct_ : lastProduct_; }
    // The first name that was not found, else the last one.
    QarUnicodeString GetCurrentName() const { return names_[std::min(next_, names_.Size())]; }

    // Takes the first child of that name.
    HRESULT Visit(QarBaseUnknown* child) override;

  private:
    bool Seek(const QarIParmPublisher_var& publisher, const QarUnicodeString& name, const QarIType_var& type);
    bool SeekNext();
    bool EnterProduct();
    bool InsertMissingName();
    QarBaseUnknown_var FindValue(const QarUnicodeString& name) const;

    QarIType_var type_;
    bool endsAtValue_;
    QarListValQarUnicodeString names_;
    int next_ = 1; // position of the name to be sought
    QarIParmPublisher_var start_;
    QarBaseUnknown_var reached_;
    QarBaseUnknown_var previousProduct_, lastProduct_;

    // The search among the children of one publisher.
    QarUnicodeString name_;
    QarNameForm form_ = QarNameForm::AsWritten;
    QarIType_var soughtType_;
    bool found_ = false;
};
