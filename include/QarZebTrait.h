#pragma once

// What a callable is or does that its arguments and its result don't tell. The row that registers it says so.
struct QarZebTrait {
    enum Flag : int {
        NoFlag = 0,
        RepeatsLast = 1, // its last argument may be given any number of times
        Hidden = 2,      // editors don't offer it
        // Runs a text that it gets, as a script or as a part of the language, or hands it to something that may.
        RunsText = 4,
        // Does something, as all do that give no value, although it gives one.
        Acts = 8,
        // For methods. Changes the object it is called for, though that is an in argument: others may change it, too.
        ChangesObject = 16,
        // Changes a list without reading what is in it.
        FillsList = 32,
        // Looks for objects below its own one.
        Searches = 64,
        // Reads what it is told to read of its object, by a name or a path. So do those that run a text.
        ReadsByName = 128,
        // Sets the attribute of its object that its first argument names.
        SetsAttribute = 256,
        // Puts an item at a position, for which it doesn't read the list either if that is the number 0, or 1.
        FillsListAt0 = 512,
        FillsListAt1 = 1024,
    };
};
