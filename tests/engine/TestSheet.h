#pragma once

#include "KnownDocument.h"
#include "QarZebSheet.h"
#include "TestFolder.h"

// Its cells, with ";" between them and "/" between rows.
QarUnicodeString CellsOf(QarIZebSheet& sheet);

// The smallest sheet with a file, which it reads cell by cell: a line for each line, with ";" between the cells.
class TestSheet : public QarZebSheet
{
    QAR_CLASS(TestSheet, QarZebSheet, QarIZebSheet, QarIBreak)
  public:
    // A new feature without father.
    static QarVar<TestSheet> Make(const QarDocument& document, const QarUnicodeString& path = {});

    // Of all sheets, since the last look.
    static int TakeReadings() { return std::exchange(readings_, 0); }
    // Another program has it for this many attempts to open it.
    void LockFile(int attempts) { locked_ = attempts; }

    QarSpecObject& Feature() const { return *feature_; }
    QarUnicodeString Texts() { return CellsOf(*this); }

    void SetSourceFilePath(const QarUnicodeString& path) override { SetSourcePath(path); }
    QarUnicodeString GetSourceFilePath() override { return sourcePath_; }
    QarZeb::Boolean ChangeSourceFile(const QarUnicodeString& path) override
    {
        SetSourcePath(path);
        return QarZeb::True;
    }
    QarZeb::Boolean CreateSourceFile(const QarUnicodeString&) override { return QarZeb::False; }
    SourceFormat GetSourceFormat() override { return TextFormat; }
    QarZeb::Boolean SetCell(int, int, const QarUnicodeString&, QarZeb::Boolean, QarZeb::Boolean) override
    {
        return QarZeb::False;
    }
    HRESULT LaunchEditor() override { return E_FAIL; }
    QarZeb::Boolean ForceClose() override { return QarZeb::True; }

  protected:
    QarZeb::Boolean InitSource(unsigned char mode) override;
    void UnInitSource() override { lines_.clear(); }
    QarUnicodeString SourceCell(int line, int cell) override;

  private:
    static inline int readings_ = 0;

    std::vector<std::vector<std::string>> lines_;
    int locked_ = 0;
};

void WriteFile(const QarUnicodeString& path, std::string_view content);
std::string ContentOf(const QarUnicodeString& path);
// As if it had been written at that time.
void SetFileDate(const QarUnicodeString& path, std::int64_t seconds);
