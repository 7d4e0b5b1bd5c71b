#pragma once

#include "QarIScriptServices.h"
#include "QarScriptCode.h"

// A subroutine with the text that it stands in.
struct QarScriptEntry {
    std::shared_ptr<const QarScriptCode> code;
    const QarScriptCode::Subroutine* subroutine = nullptr;
};

// A text with its name and the objects that it reaches. The reference to a program is the program itself.
class QarScriptProgram : public virtual QarIScriptProgram, public virtual QarIScriptReference
{
    QAR_CLASS(QarScriptProgram, QarBaseUnknown, QarIScriptProgram, QarIScriptReference)
  public:
    // The letters of a file may be in another encoding, with which it doesn't run.
    explicit QarScriptProgram(const QarUnicodeString& name, const QarUnicodeString& text = {}, bool isFile = false)
        : name_(name), isFile_(isFile), text_(text)
    {
    }

    const QarUnicodeString& Name() const { return name_; }
    void SetText(const QarUnicodeString& text) { text_ = text; }
    const std::vector<QarScriptPublished>& Published() const { return published_; }

    // Letter case is ignored. Leaves `function` as it is when it fails.
    HRESULT FindFunction(const QarUnicodeString& name, QarIScriptFunction_var& function) const;
    // Throws a QarScriptError when there is none, and for a mistake in the text.
    QarScriptEntry Main() const;

    HRESULT Publish(QarBaseDispatch* object, const QarUnicodeString& name) override;
    HRESULT GetText(QarUnicodeString& text) override { return text = text_, S_OK; }
    HRESULT GetReference(QarIScriptReference_var& reference) override { return reference = this, S_OK; }
    HRESULT CreateExecution(const QarIScriptFunction_var& function, const VARIANT* arguments, int count, int flag,
                            QarIScriptExecution_var& execution) override;

  private:
    std::shared_ptr<const QarScriptCode> Code() const;

    const QarUnicodeString name_;
    const bool isFile_;
    QarUnicodeString text_;
    std::vector<QarScriptPublished> published_;
};
