/*
 * Turns a list of XML commands into a list of XML answers. Each named command is looked up by name
 * in the tables of the command groups, gets the document and objects it needs, and writes into an
 * answer node of its own, which is added to the result as text. All share one CurrentDocument, so
 * a command sees what those before it have changed.
 */
#include "editor/commands/run/RunCommands.h"

#include <algorithm>

#include "base/core/StringConcat.h"
#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/ChosenObjects.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/document/DocumentCommands.h"
#include "editor/commands/notes/NoteCommands.h"
#include "editor/commands/objects/ObjectCommands.h"
#include "editor/commands/render/RenderCommands.h"
#include "editor/commands/replace/ReplaceText.h"
#include "editor/commands/templates/TemplateCommands.h"
#include "editor/commands/text/TextCommands.h"
#include "editor/commands/translate/Translation.h"
#include "editor/formats/EditLog.h"

namespace qox::PDF::Editor {
namespace {

// White space counts in texts; line ends are blanks there, as breaks are elements.
constexpr unsigned kParsing = pugi::parse_cdata | pugi::parse_escapes | pugi::parse_ws_pcdata_single;

// Names have to match to the letter: "Version" is found, "version" is a syntax error.
const Command& FindCommand(StringRef name) {
  for (const CommandTable table :
       {GetDocumentCommands(), GetObjectCommands(), GetTextCommands(), GetTranslateCommands(), GetTypingCommands(),
        GetNoteCommands(), GetTemplateCommands(), GetRenderCommands()})
    for (const Command& command : table)
      if (name == command.name) return command;
  FailEdit(EditCode::syntax, "XML Parse Error: Unknown Command Name \"%s\"", name.ToStdString().c_str());
}

void RunCommand(CommandRun run) {
  const Command& command = FindCommand(run.command.attribute("Name").value());
  // Called for its failure alone: without a current document the command ends here, before it has
  // done anything.
  if (command.needs != Needs::nothing) run.document.Get();
  if (run.document.IsThere())
    AddToLog(run.document.GetMemory().settings, std::string("Executing command: ") + command.name);
  if (command.needs == Needs::object) FindObject(run);
  // When FindObjects returns false, the command is neither run nor marked "OK".
  if (command.needs != Needs::objects || FindObjects(run)) {
    command.run(run);
    if (command.status == Status::ok) AddStatus(run.answer, "OK");
  }
  // Comes last, so that the text has the status in it too.
  if (run.command.child("OutputRes")) WriteResult(run, "OutputRes", GetAnswerText(run.answer));
}

// Says which of the commands it was: their answers are lost.
[[noreturn]] void FailCommand(int number, const char* name, const Common::Exception& error, uint32_t code) {
  const std::string message = StringPrintf("command %d, \"%s\": %s", number, name, error.GetMessage().c_str());
  throw EditError(static_cast<EditCode>(code), message);
}

}  // namespace

std::string RunCommands(StringRef commands) {
  std::string text = "<UlvexServer><Commands>";
  // Control characters are dropped but for tabs and line feeds. Without the cast, bytes of UTF-8
  // from 0x80 on would be negative where char is signed, and would go as well.
  std::ranges::copy_if(commands, std::back_inserter(text),
                       [](char c) { return static_cast<unsigned char>(c) >= ' ' || c == '\t' || c == '\n'; });
  text += "</Commands></UlvexServer>";
  pugi::xml_document given;
  // The tree points into text, which therefore must stay unchanged for as long as the tree is
  // read.
  if (!given.load_buffer_inplace(text.data(), text.size(), kParsing, pugi::encoding_utf8))
    FailEdit(EditCode::syntax, "XML Parse Error: from stdin");

  std::string answers = "<UlvexServerResults>\n\t<Commands";  // as text, which takes a tenth of the memory
  CurrentDocument document;
  int number = 0;
  for (const pugi::xml_node command : given.first_child().child("Commands").children("Command")) {
    const char* const name = command.attribute("Name").value();
    // Commands without a name aren't counted, so the number in an error counts the named ones.
    if (!*name) continue;
    pugi::xml_document result;
    pugi::xml_node answer = result.append_child("Command");
    SetAttribute(answer, "Name", name);
    ++number;
    try {
      RunCommand({command, answer, document});
    } catch (const EditError& error) {
      // EditError has to be caught before its base class, or its own code would be lost to
      // EditCode::system.
      FailCommand(number, name, error, error.GetErrorCode());
    } catch (const Common::Exception& error) {
      FailCommand(number, name, error, static_cast<uint32_t>(EditCode::system));
    }
    // The opening tag is closed with the first answer; without one, it ends as " />" below.
    if (number == 1) answers += ">\n";
    answers += GetAnswerText(answer, 2);
  }
  answers += number == 0 ? " />\n" : "\t</Commands>\n";
  return answers += "</UlvexServerResults>\n";
}

}  // namespace qox::PDF::Editor
