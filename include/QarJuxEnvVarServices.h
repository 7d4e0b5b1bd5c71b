#pragma once

// Switches that the environment sets for the suite's libraries: 1 or 0. Each variable is read once in the life of the
// process.
class QarJuxEnvVarServices
{
  public:
    static int QARHUX_CUT_PASTE_AS_DRAG_DROP();
    static int QARHUX_DISPLAY_BLOCK_ERRORS();
    static int TORVEN_PROJECT();
    static int KNOWLEDGE_DEBUG_TOOLBAR();
    // Whether the naming manager looks after lists and sets, too. On unless OldJuxNaming is set.
    static int NEW_JUX_NAMING();
    // Also on by the user's setting, which is read anew at each call.
    static int PART_BODIES_HYBRID_FOR_KNOWLEDGE();
    static int USERFEATURE_DEBUG_VIEWER();
    static int USERFEATURE_LINK_REFERENCE();
};
