/*
 * Answers the automation calls meant for a spreadsheet program by working on a WorkbookFile
 * instead. Callers start at Application and go on through Workbooks, Workbook, Sheets and
 * Worksheet to Range, each object making the next. Each call enters through ProgramObject::Invoke,
 * which wraps the arguments, lets the object's Call choose by member number, and turns exceptions
 * into results. The lower objects hold no data of cells, just the shared Workbook and a place in
 * it, so they see each other's changes at once, and fail once it is closed.
 */
#include "WorkbookProgram.h"

#include "QarError.h"
#include "WorkbookError.h"
#include "WorkbookFile.h"

#include <algorithm>
#include <memory>
#include <span>
#include <vector>

namespace
{
// Thrown for member numbers that an object doesn't handle. It is apart from WorkbookError so that
// Invoke can answer with the code for an unknown member instead of a message.
struct UnknownMember {
};

// Those left out at the end count as not given.
class Arguments
{
  public:
    Arguments(const VARIANT* values, int count) : values_(values, values ? count : 0) {}

    // Empty and null values count as left out too, so a caller can skip an argument in the middle.
    bool IsGiven(std::size_t i) const
    {
        return i < values_.size() && values_[i].vt != VT_EMPTY && values_[i].vt != VT_NULL;
    }
    template <class Value>
    Value Get(std::size_t i, Value value = {}) const
    {
        // `value` comes in as the default and is overwritten only by an argument that is given.
        // One that is given but doesn't convert is an error and never falls back to the default.
        // The message counts from 1, the index from 0.
        if (IsGiven(i) && FAILED(ReadVariant(values_[i], value)))
            throw WorkbookError("Argument " + std::to_string(i + 1) + " of the call can't be read.");
        return value;
    }

  private:
    // Only a view of the caller's values, so it must not be kept beyond the call.
    std::span<const VARIANT> values_;
};

// As many as users of such programs can ask for at once.
int CountOfNewSheets(int wanted) { return std::clamp(wanted, 1, 255); }

// Base of the program's objects. Their members have the numbers of the program that they stand in for.
class ProgramObject : public virtual QarBaseDispatch
{
    QAR_CLASS(ProgramObject, QarBaseUnknown, QarBaseDispatch)
  public:
    // No exception may leave this method, since the caller is beyond a COM boundary. `result` is
    // written only on success and may be null; `error` is filled only along with DISP_E_EXCEPTION.
    HRESULT Invoke(DISPID id, int, const VARIANT* arguments, int count, VARIANT* result, QarUnicodeString& error) final
    {
        try {
            any value = Call(id, Arguments(arguments, count));
            if (result) *result = value.Detach();
            return S_OK;
        } catch (const UnknownMember&) {
            return DISP_E_MEMBERNOTFOUND;
        } catch (const WorkbookError& reason) {
            error = reason.what();
        } catch (...) {
            error = QarError::Caught()->GetNLSMessage();
        }
        return DISP_E_EXCEPTION;
    }

  protected:
    virtual any Call(DISPID, const Arguments&) { throw UnknownMember(); }
};

// The objects below a workbook hold it, but can't be used once it is closed.
class Workbook : public ProgramObject
{
    QAR_CLASS(Workbook, ProgramObject)
  public:
    Workbook() = default;
    explicit Workbook(std::unique_ptr<WorkbookFile> file) : file_(std::move(file)) {}

    // The way to the file for all objects. The reference is valid only until Close, so they fetch
    // it in each call and don't store it.
    WorkbookFile& File() const
    {
        if (!file_) throw WorkbookError("The workbook is closed.");
        return *file_;
    }
    // Frees the file at once, although other objects may still hold this workbook. Nothing is
    // saved, and closing twice does no harm.
    void Close() { file_.reset(); }

  protected:
    any Call(DISPID id, const Arguments& arguments) override;

  private:
    std::unique_ptr<WorkbookFile> file_;
};

// All cells of a worksheet, a column or one of them.
class Range : public ProgramObject
{
    QAR_CLASS(Range, ProgramObject)
  public:
    Range() = default;
    // A row of 0 stands for a whole column. The width counts cells to the right, beginning with
    // the place itself.
    Range(const QarVar<Workbook>& workbook, int sheet, CellPlace place = {}, int width = 1)
        : workbook_(workbook), sheet_(sheet), place_(place), width_(width)
    {
    }

  protected:
    any Call(DISPID id, const Arguments& arguments) override
    {
        switch (id) {
        case 170: // Item
            // Row and column count from the corner of the sheet; the place of this range plays no
            // part.
            return QarMake<Range>(workbook_, sheet_, CellPlace{arguments.Get<int>(0), arguments.Get<int>(1)});
        case 410: // SpecialCells: the last one in use
            // Only the row tells something: the column is always 1. The row is 0 when none is in
            // use.
            return QarMake<Range>(workbook_, sheet_, CellPlace{workbook_->File().LastRow(sheet_), 1});
        case 256: // Resize: only to more cells of a row
            // The second argument is the number of columns, 1 if left out. The first one, for
            // rows, isn't read.
            return QarMake<Range>(workbook_, sheet_, place_, arguments.Get<int>(1, 1));
        case 257: // Row
            return place_.row;
        case 240: // Column
            return place_.column;
        case 236: // Address: never with "$"
            return place_.Text().c_str();
        case 208: // MergeCells: asked of all cells
            // Null means that some cells are merged and others may not be; callers then have to
            // ask for single cells. It is never true.
            return workbook_->File().HasMergedCells(sheet_) ? any::Null() : any(false);
        case 1385: // MergeArea: only its first cell
            return QarMake<Range>(workbook_, sheet_, workbook_->File().ShownCell(sheet_, place_));
        case 138: // Text
            return width_ == 1 ? workbook_->File().Text(sheet_, place_) : CommonText();
        case 6: // Value
            return workbook_->File().Value(sheet_, place_);
        case 264: // HasFormula
            return workbook_->File().HasFormula(sheet_, place_);
        case 193: // NumberFormat
            return NumberFormat(arguments);
        case 261: // Formula
            workbook_->File().Enter(sheet_, place_, arguments.Get<QarUnicodeString>(0));
            return {};
        case 241: // Columns
            return static_cast<QarBaseDispatch*>(this);
        case 246: // EntireColumn
            return QarMake<Range>(workbook_, sheet_, CellPlace{0, place_.column});
        case 237: // AutoFit: texts are never cut off
            return {};
        case 269: // asked only where columns can't be fitted
            return false;
        default:
            throw UnknownMember();
        }
    }

  private:
    // Gives the format, or sets it when there is an argument. Of the formats that callers set, only these two matter.
    any NumberFormat(const Arguments& arguments)
    {
        WorkbookFile& file = workbook_->File();
        // Without an argument this is a reading: of a cell if there is a row, otherwise of the
        // column, where null tells that the formats differ.
        if (!arguments.IsGiven(0) && place_.row) return file.NumberFormat(sheet_, place_);
        if (!arguments.IsGiven(0)) {
            const QarUnicodeString* common = file.NumberFormatOfColumn(sheet_, place_.column);
            return common ? any(*common) : any::Null();
        }
        const QarUnicodeString format = arguments.Get<QarUnicodeString>(0);
        // Any other format is accepted without effect and without an error.
        if (format == "@") file.SetTextFormat(sheet_, place_);
        if (format == "General") file.SetGeneralFormat(sheet_, place_);
        return {};
    }

    // Tells only of cells that aren't there.
    any CommonText() const
    {
        // Both ends count: from column 2 with width 3, the last one is 2 + 3 - 1 = 4.
        const CellPlace last{place_.row, place_.column + width_ - 1};
        // An empty text says for certain that there is nothing in these places. Null only says
        // that cells exist, even if all of them are empty, so the caller has to look at each.
        return workbook_->File().HasCells(sheet_, {place_, last}) ? any::Null() : any("");
    }

    QarVar<Workbook> workbook_;
    int sheet_ = 0;
    CellPlace place_;
    int width_ = 1;
};

class Worksheet : public ProgramObject
{
    QAR_CLASS(Worksheet, ProgramObject)
  public:
    Worksheet() = default;
    Worksheet(const QarVar<Workbook>& workbook, int sheet) : workbook_(workbook), sheet_(sheet) {}

  protected:
    any Call(DISPID id, const Arguments& arguments) override
    {
        switch (id) {
        case 238:                                // Cells
            workbook_->File().Value(sheet_, {}); // a damaged sheet is told now, not for each cell
            return QarMake<Range>(workbook_, sheet_);
        case 110: // Name
            return workbook_->File().NameOfSheet(sheet_).c_str();
        case 284: // SaveAs
            // Without a format it is .xlsx.
            SaveAs(arguments.Get<QarUnicodeString>(0), arguments.Get<int>(1, xlsx));
            return {};
        default:
            throw UnknownMember();
        }
    }

  private:
    static constexpr int xlsx = 51, xlsm = 52;

    void SaveAs(const QarUnicodeString& path, int format)
    {
        // Refused before the file is touched.
        if (format != xlsx && format != xlsm)
            throw WorkbookError("Workbooks can't be saved in this format, such as the former .xls: save it as .xlsx.");
        workbook_->File().SaveAs(path.CastToCharPtr(), format == xlsm);
    }

    QarVar<Workbook> workbook_;
    int sheet_ = 0;
};

class Sheets : public ProgramObject
{
    QAR_CLASS(Sheets, ProgramObject)
  public:
    Sheets() = default;
    explicit Sheets(const QarVar<Workbook>& workbook) : workbook_(workbook) {}

  protected:
    any Call(DISPID id, const Arguments& arguments) override
    {
        switch (id) {
        case 170: { // Item
            const int sheet = arguments.Get<int>(0);
            // A wrong number is reported here, not later by some member of a worksheet that
            // doesn't exist.
            workbook_->File().CheckSheet(sheet);
            return QarMake<Worksheet>(workbook_, sheet);
        }
        case 118: // Count
            return workbook_->File().CountSheets();
        case 181: // Add
            // The count is the third argument, 1 if left out; the two before it aren't read.
            workbook_->File().AddSheets(CountOfNewSheets(arguments.Get<int>(2, 1)));
            // Sheets count from 1, so the count after adding is also the number of the last sheet.
            return QarMake<Worksheet>(workbook_, workbook_->File().CountSheets());
        default:
            throw UnknownMember();
        }
    }

  private:
    QarVar<Workbook> workbook_;
};

any Workbook::Call(DISPID id, const Arguments&)
{
    switch (id) {
    case 485: // Sheets
        // Works on a closed workbook as well; the error comes when the sheets are used.
        return QarMake<Sheets>(QarVar<Workbook>(this));
    case 296: // ReadOnly
        return File().IsReadOnly();
    case 283: // Save
        File().Save();
        return {};
    case 277: // Close
        Close();
        return {};
    default:
        throw UnknownMember();
    }
}

class Application : public ProgramObject
{
    QAR_CLASS(Application, ProgramObject)
  public:
    QarVar<Workbook> Add() { return Keep(std::make_unique<WorkbookFile>(newSheets_)); }
    QarVar<Workbook> Open(const QarUnicodeString& path, bool isReadOnly)
    {
        return Keep(std::make_unique<WorkbookFile>(path.CastToCharPtr(), isReadOnly));
    }

  protected:
    any Call(DISPID id, const Arguments& arguments) override;

  private:
    QarVar<Workbook> Keep(std::unique_ptr<WorkbookFile> file)
    {
        // The list holds each workbook besides the caller, so that Quit can reach them all. A
        // closed one stays in it, but without its file.
        return workbooks_.emplace_back(QarMake<Workbook>(std::move(file)));
    }

    int newSheets_ = 1;
    std::vector<QarVar<Workbook>> workbooks_; // closed ones, too
};

class Workbooks : public ProgramObject
{
    QAR_CLASS(Workbooks, ProgramObject)
  public:
    Workbooks() = default;
    explicit Workbooks(const QarVar<Application>& application) : application_(application) {}

  protected:
    any Call(DISPID id, const Arguments& arguments) override
    {
        switch (id) {
        case 181: // Add
            return application_->Add();
        case 682: // Open
            // The third argument asks for reading only; left out, it is false. The second one
            // isn't read.
            return application_->Open(arguments.Get<QarUnicodeString>(0), arguments.Get<bool>(2));
        default:
            throw UnknownMember();
        }
    }

  private:
    QarVar<Application> application_;
};

any Application::Call(DISPID id, const Arguments& arguments)
{
    switch (id) {
    // Accepted and ignored, so that callers which set these switches can go on.
    case 1212: // EnableEvents
    case 382:  // ScreenUpdating
    case 347:  // the third switch of this kind
        return {};
    case 993: // SheetsInNewWorkbook
        // Holds for workbooks added from now on. Values are brought into range: 0 or a missing one
        // becomes 1, and 300 becomes 255.
        newSheets_ = CountOfNewSheets(arguments.Get<int>(0));
        return {};
    case 392: // Version
        return "16.0";
    case 572: // Workbooks
        return QarMake<Workbooks>(QarVar<Application>(this));
    case 302: // Quit
        // Closed one by one, as clearing the list would leave open those that callers still hold.
        for (const QarVar<Workbook>& workbook : workbooks_) workbook->Close();
        workbooks_.clear();
        return {};
    default:
        throw UnknownMember();
    }
}
} // namespace

QarAutomationServer QarRegisterWorkbookProgram()
{
    // Each call of the function makes an application of its own, with its own workbooks and number
    // of new sheets.
    return {"Excel.Application", 16, [] { return QarBaseDispatch_var(QarMake<Application>()); }};
}
