#pragma once

#include "QarISpecObject.h"
#include "QarIZebInst.h"
#include "QarIZebParm.h"
#include "QarJUXInspectorHowAgent.h"
#include "QarJUXInspectorWhatIfAgent.h"
#include "QarJUXParamVersionKeeper.h"
#include "QarJUXWhatIfParmNoValue.h"

#include <deque>

// Tells the dialogs that inspect a document how its parameters got their values, and what changes with them. A dialog
// first prepares a question, then asks it and reads the results.
//
// The mediator remembers the values that the parameters had at its start and at each question about changes.
class QarSolversMediator : public QarEventSubscriber
{
    QAR_CLASS(QarSolversMediator, QarEventSubscriber)
  public:
    // Without document: it knows no parameters.
    QarSolversMediator() : QarSolversMediator(nullptr, nullptr) {}
    // Watches the visible parameters below the root.
    QarSolversMediator(QarDocument* document, const QarISpecObject_var& root);
    // Watches these parameters. With null none: it only answers from the relations.
    QarSolversMediator(QarDocument* document, const QarListValQarBaseUnknown_var* parameters);
    QarSolversMediator(const QarSolversMediator&) = delete;
    QarSolversMediator& operator=(const QarSolversMediator&) = delete;

    // Nothing is prepared, all results are gone, and the present parameters and values count.
    void SetStartingState();
    virtual void PrepareWhatIfOnly();
    void UnprepareWhatIf();
    // Ends a question about changes.
    virtual void PrepareHowOnly();
    void UnprepareHow();
    // Questions about relations need nothing more.
    virtual void PrepareWhatIfRelations() {}
    virtual void PrepareHowRelations() {}
    // Forgets the results.
    virtual void InitLists();

    // The inputs from which the parameter is computed.
    virtual void How(const QarIZebParm_var& parameter);
    virtual int GetHowResults(QarListValQarBaseUnknown_var* results);
    // If the parameter has another value than when it was last looked at: all that changed since the preparation, the
    // newest first. Else the parameter and what would change with it.
    virtual void WhatIf(const QarIZebParm_var& parameter);
    virtual int GetWhatIfResults(QarListValQarBaseUnknown_var* results);

    // Visible parameters below the publisher, its knowledge features as parameters that refer to them, and the inputs
    // of a relation. Null: all parameters of the document.
    virtual void GetFilteredParamList(const QarIParmPublisher_var& publisher, QarListValQarBaseUnknown_var* parameters);
    // Fills the list that GetParmList gives.
    void ApplyFilter(const QarISpecObject_var& publisher);
    virtual QarListValQarBaseUnknown_var* GetParmList() { return &filtered_; }

    enum Filter { ModifiableInputs = 1, ComputedParameters = 2 };
    // Appends the parameters that pass, each input once; any other filter lets all pass. Gives the size of `passed`.
    int FilterList(const QarListValQarBaseUnknown_var* parameters, QarListValQarBaseUnknown_var* passed, int filter);

    // Values are remembered several times, and each time has a number, from 1 for the oldest. Gives the newest one.

    int GetOldValueListIndex() const { return static_cast<int>(history_.size()); }
    // The value of the parameter at that time, or before if it wasn't remembered then. Null when nothing is known.
    QarIZebInst_var GetOldValue(const QarIZebParm_var& parameter, int index) const;
    // The parameters whose values were remembered then.
    int GetOldObjects(QarListValQarBaseUnknown_var* objects, int index) const;

  private:
    void GetAllParms();
    void SaveOldValues(const QarListValQarBaseUnknown_var& parameters);
    // False when nothing is known.
    bool FindOldValue(const QarIZebParm_var& parameter, int index, QarBaseUnknown_var& value) const;
    bool HasChanged(const QarIZebParm_var& parameter) const;

    QarListValQarBaseUnknown_var parameters_, relations_, modifiableInputs_, filtered_, whatIfResults_, howResults_;
    std::deque<QarJUXParamVersionKeeper> history_; // oldest first
    QarVar<QarJUXInspectorHowAgent> how_;
    QarVar<QarJUXInspectorWhatIfAgent> changes_; // null when nothing is watched
    QarVar<QarJUXWhatIfParmNoValue> dependents_;
};
