#pragma once

// Switches that the environment sets for the suite's libraries: 1 or 0. Each is on when its variable is set, even to
// nothing, and stays as it was at the first call. The variable has the name of the switch, unless told otherwise.
class QarJuxEnvVarServices
{
  public:
    static int QARHUX_CUT_PASTE_AS_DRAG_DROP();
    static int QARHUX_DISPLAY_BLOCK_ERRORS();
    // Reads XWinCAE.
    static int TORVEN_PROJECT();
    static int KNOWLEDGE_DEBUG_TOOLBAR();
    // Whether the naming manager looks after lists and sets, too. On unless OldJuxNaming is set.
    static int NEW_JUX_NAMING();
    // Also on by the user's setting, which is read anew at each call.
    static int PART_BODIES_HYBRID_FOR_KNOWLEDGE();
    // Reads USERFEATURE_DEBUGVIEW.
    static int USERFEATURE_DEBUG_VIEWER();
    // Reads USERFEATURE_LINKWITHREFERENCE.
    static int USERFEATURE_LINK_REFERENCE();
};
