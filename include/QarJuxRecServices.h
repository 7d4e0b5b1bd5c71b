#pragma once

// What the engine asks of the record of user actions. Its version says how the engine behaved when the actions were
// captured: from 1 on, messages of relations are shown at once.
class QarJuxRecServices
{
  public:
    static int IsRecording();
    static int IsReplaying();
    // Either of both.
    static int RecordContext() { return IsRecording() || IsReplaying(); }
    // 0 while nothing is captured or replayed.
    static int GetRecordVersion();
    // Only while actions are captured, and never back to a lower version.
    static void SetRecordVersion(int version);

  private:
    static int highestVersion_; // set in this process
};
