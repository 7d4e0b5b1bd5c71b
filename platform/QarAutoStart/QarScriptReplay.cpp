/*
 * A plain flag for the whole process, not a count of nested replays.
 */
#include "QarScriptReplay.h"

static int replaying = 0;

int QarScriptIsReplaying() { return replaying; }
void QarSetScriptReplaying(int isReplaying) { replaying = isReplaying; }
