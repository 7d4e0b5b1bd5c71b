#pragma once

// Switches this process to a locale that writes numbers with a comma, as many users have it. Makes that locale, since
// few machines have one installed; false where the tool for it is missing.
bool UseDecimalComma();
