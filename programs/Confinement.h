// Keeps a program from the files that it has no business with, by Landlock.
#pragma once

namespace qox::os {

// For this process and all that it starts. The list from `rule` to `end` has pairs: "-r" and a path that may be read,
// or "-w" and one that may be written, too. What isn't there is passed over. A kernel without Landlock allows all.
// False with errno when it fails.
bool ConfineTo(char** rule, char** end);

}  // namespace qox::os
