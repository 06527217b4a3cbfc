/*
 * Carries out the commands that open and save the document or change its settings, and lists them
 * in a table for the dispatcher. Settings live in the document's memory under their names, while
 * the session's text rules hold those that steer how text is read; the two setters keep both in
 * step. Saving commits the session, writes the file and then runs the last page command again, so
 * that the caller can go on editing.
 */
#include "editor/commands/document/DocumentCommands.h"

#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/objects/PageReport.h"
#include "sdf/save/Draft.h"
#include "sdf/save/Save.h"

namespace qox::PDF::Editor {
namespace {

std::string GetFile(CommandRun& run) {
  // Tested apart from the path itself, so that a missing element has its own message with the
  // command's name.
  if (!run.command.child("File"))
    FailEdit(EditCode::syntax, "XML Parse Error: missing <File> for <%s>", run.command.attribute("Name").value());
  return RequirePath(run, "File");
}

void LoadPDF(CommandRun& run) {
  run.document.Open(GetFile(run), run.command.child("File").attribute("Password").value());
}

// The document stays the same one, with the edits that the file has: only their identifiers are new.
void SavePDF(CommandRun& run) {
  // Read first: a command without a file fails before the session is committed.
  const std::string path = GetFile(run);
  SDF::Document& doc = run.document.Get().GetDocument();
  run.document.GetSession().Commit();
  // Finish comes last, so a failure while writing leaves the file unfinished, and is told as
  // write_failed.
  FailAs(EditCode::write_failed, [&] {
    SDF::WholeFile file{UString(path)};
    SDF::SaveToFilter(doc, file.GetFilter(), 0);
    file.Finish();
  });
  const std::string last = run.document.GetMemory().page_command;
  if (!run.command.child("NoEdit") && !last.empty()) {
    // The command's nodes belong to this document, which therefore has to outlive "again".
    pugi::xml_document text;
    text.load_string(last.c_str());
    CommandRun again{text.first_child(), run.answer, run.document};
    // Taken from the parsed copy only; the remembered text keeps its "Output". The page's answer
    // goes into that of the save.
    again.command.remove_child("Output");
    EditPage(again);
  }
  SetAttribute(run.answer, "File", path);
}

// The numbers are those of the commands' language, which callers check.
void Version(CommandRun& run) {
  AddChild(run.answer, "Version", "4.01 Release");
  AddChild(run.answer, "BuildDate", "00:31:50 May 22 2026");
  AddChild(run.answer, "Author", "Lumosa");
  AddChild(run.answer, "Website", "https://kavello.com");
}

// Names of XML elements can't hold blanks: "Do Tabs" is asked for as "DoTabs", while the settings
// keep the name with its blanks.
std::string WithoutBlanks(std::string name) {
  std::erase(name, ' ');
  return name;
}

void SetState(CommandRun& run) {
  EditSettings& settings = run.document.GetMemory().settings;
  for (const char* name : {"Delete Text Clips", "Include Cropped Text", "Ignore Text Clips", "Do Bullets",
                           "Do Runaround", "Do Tabs", "Do Columns", "Minimise Reflow", "Do Remove Overprint"})
    if (const pugi::xml_node value = run.command.child(WithoutBlanks(name).c_str()))
      settings.Switch(name, IsYes(value));
  // Taken from the settings and not from the command, so a rule that this command leaves out stays
  // as an earlier one set it.
  TextRules& rules = run.document.GetSession().text_rules;
  rules.has_centred_columns = settings.IsOn("Do Columns");
  rules.runs_around = settings.IsOn("Do Runaround");
}

void SetDocFeatures(CommandRun& run) {
  EditSettings& settings = run.document.GetMemory().settings;
  // Whatever its name, each child element becomes a setting, such as "FEATURES/TabTable"; comments
  // and bare text are passed over.
  for (const pugi::xml_node value : run.command.children())
    if (value.type() == pugi::node_element) settings.Switch(std::string("FEATURES/") + value.name(), IsYes(value));
  TextRules& rules = run.document.GetSession().text_rules;
  // The last argument says which answer turns the rule on: "TabTable" with yes clears has_frames,
  // with no it sets it. Without the element the rule stays.
  const auto read = [&run](const char* name, bool& rule, bool value) {
    if (const pugi::xml_node feature = run.command.child(name)) rule = IsYes(feature) == value;
  };
  read("ListBreaks", rules.has_lists, true);
  read("TabTable", rules.has_frames, false);
  read("ShatterICIDocument", rules.has_paragraphs, false);
  read("De-hyphenation", rules.joins_divided_words, true);
}

// LoadPDF can't need a document, as it is what opens one.
constexpr Command kCommands[] = {
    {"LoadPDF", LoadPDF, Needs::nothing},
    {"SavePDF", SavePDF},
    {"Version", Version, Needs::nothing, Status::none},
    {"Get Doc Fonts", GetDocFonts, Needs::document, Status::none},
    {"Set State", SetState, Needs::document, Status::none},
    {"Set Doc Features", SetDocFeatures, Needs::document, Status::none},
};

}  // namespace

CommandTable GetDocumentCommands() { return kCommands; }

}  // namespace qox::PDF::Editor
