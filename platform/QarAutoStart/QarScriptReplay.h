#pragma once

// Not 0 while a recorded script is replayed. Whoever replays it says so.
int QarScriptIsReplaying();
void QarSetScriptReplaying(int isReplaying);
