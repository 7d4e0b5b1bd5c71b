#pragma once

// Runs qareval on a new document, and compares what the user sees: the text has the commands, and below each, indented,
// what it answers. "! " begins an error. Two commands are the test's own, and save the document first: "reopen" goes on
// with its file, "$ COMMAND" does, too, once the shell has carried out the command. There $saved is the folder with the
// files that spreadsheet programs have saved.
void CheckSession(const char* text);
