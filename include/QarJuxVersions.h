#pragma once

// Whether the parser may read old texts loosely.
class QarJuxVersions
{
  public:
    // Not 0: it may. Decided by ZEB_STRICT_PARSE_FORCED.
    static int GetLooseParser();
    // Not 0: strict parsing, whatever else is set.
    static void SetCleanerMode(int on) { cleanerMode_ = on != 0; }
    static int GetCleanerMode() { return cleanerMode_; }

  private:
    static inline int looseParser_ = -1; // not decided yet
    static inline int cleanerMode_ = 0;
};
