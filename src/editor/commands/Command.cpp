/*
 * Writes a warning into the answer as a status and a detail with its code; the command continues.
 */
#include "editor/commands/Command.h"

#include "editor/commands/Answers.h"

namespace qox::PDF::Editor {

void CommandRun::Warn(EditCode code, const std::string& text) {
  AddStatus(answer, "Warning");
  SetAttribute(AddChild(answer, "Detail", text), "Code", std::to_string(static_cast<uint32_t>(code)));
}

}  // namespace qox::PDF::Editor
