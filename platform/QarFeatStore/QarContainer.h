#pragma once

#include "QarIContainer.h"
#include "QarICutAndPastable.h"
#include "QarILinkableObject.h"
#include "QarSpecObject.h"

#include <deque>

class QarFeatureNames;
class QarUndoHistory;

// A container of features: holds them in order of creation. Its late type is its name, so that extensions bound to that
// name, or to one above it, apply. Its document holds it.
class QarContainer : public virtual QarIContainer, public virtual QarILinkableObject, public virtual QarICutAndPastable
{
    QAR_CLASS(QarContainer, QarBaseUnknown, QarIContainer, QarILinkableObject, QarICutAndPastable)
  public:
    // The containers of a document share its names, and know together who is missing.
    QarContainer(QarDocument* document, const QarUnicodeString& name, QarFeatureNames& names,
                 QarAbsentFeatures& absent);

    // Makes it a type of containers. False when the name stands for something else.
    static bool DeclareType(const char* name);

    const char* IsA() const override;
    void ListMembers(const char* interfaceName, QarListValQarBaseUnknown_var& members) const override;
    QarDocument* GetDocument() override { return document_; }
    HRESULT ExtractBoundary(const QarListValQarBaseUnknown_var& objects,
                            QarListValQarBaseUnknown_var& boundary) override;
    HRESULT Remove(const QarListValQarBaseUnknown_var& boundary) override;

    // For the modeler

    // In order of creation. What a visitor adds is visited, too.
    template <class Visitor>
    void ForEach(Visitor visit) const
    {
        for (std::size_t i = 0; i < members_.size(); ++i)
            if (const QarVar<QarSpecObject> feature = members_[i]) visit(*feature);
    }
    // Null where one left: it may come back.
    const std::deque<QarVar<QarSpecObject>>& Members() const { return members_; }
    // A new feature comes last, one that left comes back to its place. Nobody is told.
    void Enter(QarSpecObject& feature);
    void Leave(QarSpecObject& feature);
    // Tells all features that their document closes.
    void Close();
    // Ends them. They stay empty in the hands of others.
    void Discard();

    QarFeatureNames& Names() { return names_; }
    QarAbsentFeatures& Absent() { return absent_; }
    // Null while nothing is recorded.
    QarUndoHistory* History() const { return history_; }
    void SetHistory(QarUndoHistory* history) { history_ = history; }

    // Features that may not be up to date, each once; and those of them that mostly follow their inputs by themselves.
    std::vector<QarVar<QarSpecObject>>& Marked() { return marked_; }
    std::vector<QarVar<QarSpecObject>>& LeftBehind() { return leftBehind_; }

  private:
    QarDocument* document_;
    QarFeatureNames& names_;
    QarAbsentFeatures& absent_;
    QarUndoHistory* history_ = nullptr;
    std::deque<QarVar<QarSpecObject>> members_; // grows all day, without ever needing a large piece of memory
    std::vector<QarVar<QarSpecObject>> marked_, leftBehind_;
};
