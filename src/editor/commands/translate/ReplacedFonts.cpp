/*
 * Keeps a list of font substitutes in the document's catalog and tells callers what it holds.
 * ReadReplacedFonts gathers rules from a file or from the command and stores each as an array
 * under the name of the font it replaces. AddReplacedFonts reads these arrays back into the
 * answer, so both have to agree on the order of the elements.
 */
#include "editor/commands/translate/ReplacedFonts.h"

#include <optional>

#include "base/text/UString.h"
#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/fonts/EditFonts.h"
#include "editor/formats/CallerPath.h"
#include "io/streams/StdFile.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

using SDF::Obj;

// Stands for a rule without an identifier. It is shorter than the two characters that
// AddSubstitute asks for, so such rules are stored but not told.
constexpr char kNoIdentifier[] = "0";

struct Rule {
  std::string font, substitute, identifier{kNoIdentifier};
};

// "%" begins a comment.
std::vector<Rule> ReadRules(const std::string& path) {
  std::vector<unsigned char> bytes;
  if (!Filters::FileIntoBuffer(path.c_str(), bytes)) FailEdit(EditCode::open_failed, "%s", path.c_str());
  std::vector<Rule> rules;
  for (const StringRef line : StringRef(bytes.data(), bytes.size()).Split('\n')) {
    const size_t arrow = line.View().find("->");
    // The "%" has to be the very first character. Lines without an arrow are passed over without
    // an error.
    if (line.StartsWith("%") || arrow == std::string_view::npos) continue;
    // The "\r" is for files whose lines end in "\r\n".
    constexpr char kBlanks[] = " \t\r";
    // "Minion -> Noto Serif" has its arrow at 7, which gives "Minion" and, from 9 on, "Noto Serif"
    // once trimmed.
    rules.push_back({StringRef(line.View().substr(0, arrow)).Trim(kBlanks).ToStdString(),
                     StringRef(line.View().substr(arrow + 2)).Trim(kBlanks).ToStdString()});
  }
  return rules;
}

// Creates nothing, so asking for the list doesn't change the document.
Obj* FindList(CommandRun& run) {
  return SDF::FindDict(SDF::FindDict(run.document.Get().GetDocument().GetRoot(), kEditorData), kReplaceFonts);
}

void AddSubstitute(pugi::xml_node parent, const char* font, const Obj& entry) {
  // Also passes over the flag for all letters, which is a boolean in the same dictionary.
  if (!entry.IsArray() || entry.Size() < 2 || !entry.GetAt(0)->IsName() || !entry.GetAt(1)->IsString()) return;
  const std::string identifier = entry.GetAt(1)->GetUTF8String();
  if (identifier.size() < 2) return;
  pugi::xml_node answer = parent.append_child("Substitute");
  AddChild(answer, "FontName", font);
  AddChild(answer, "uid", identifier);
  AddChild(answer, "SubFont", entry.GetAt(0)->GetName());
  // The third element, an array of letters, is optional; ReadReplacedFonts doesn't write it.
  if (entry.Size() < 3 || !entry.GetAt(2)->IsArray()) return;
  // Numbers from 1 to 0xFFFF are taken as UTF-16 units, and others are left out.
  UString letters;
  for (size_t i = 0; i < entry.GetAt(2)->Size(); ++i)
    if (const Obj* const unit = entry.GetAt(2)->GetAt(i);
        unit->IsNumber() && unit->GetNumber() > 0 && unit->GetNumber() < 0x10000)
      letters.Body() += static_cast<char16_t>(unit->GetNumber());
  AddChild(answer, "MappedChars", letters.ConvertToUtf8());
}

}  // namespace

void ReadReplacedFonts(CommandRun& run) {
  std::vector<Rule> rules;
  // A file takes precedence: Substitute elements are then not read.
  if (const std::string file = GetText(run.command.child("ReplaceDict")); !file.empty()) {
    rules = ReadRules(ToSystemPath(file));
  } else {
    for (const pugi::xml_node node : run.command.children("Substitute"))
      if (const pugi::xml_attribute font = node.attribute("font"))
        rules.push_back({font.value(), GetText(node), node.attribute("uid").as_string(kNoIdentifier)});
  }
  const bool replaces_all = run.command.child("SubstituteAllChars");
  // Returns before the dictionaries are created, so a command without rules leaves the catalog as
  // it was.
  if (rules.empty() && !replaces_all) return;
  Obj& data = SDF::GetOrCreateDict(*run.document.Get().GetDocument().GetRoot(), kEditorData);
  Obj& list = SDF::GetOrCreateDict(data, kReplaceFonts);
  for (const Rule& rule : rules) {
    if (rule.font.empty() || rule.substitute.empty()) continue;
    Obj& entry = *list.PutArray(rule.font);
    entry.PushBackName(rule.substitute);
    entry.PushBackString(rule.identifier);
  }
  // Set only when asked for. A command without the element doesn't clear an earlier flag.
  if (replaces_all) list.PutBool(kReplaceAllLetters, true);
}

void AddReplacedFonts(CommandRun& run) {
  const Obj* const list = FindList(run);
  if (!list) return;
  const pugi::xml_node answer = run.answer.append_child("Substitutes");
  for (const SDF::DictEntry entry : list->Entries()) AddSubstitute(answer, entry.key->GetName(), *entry.value);
}

}  // namespace qox::PDF::Editor
