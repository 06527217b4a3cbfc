// Commands on what the styles of paragraphs say: see ParagraphStyles.h.
#include <algorithm>
#include <cmath>

#include "base/core/StringConcat.h"
#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/text/FrameEditor.h"
#include "editor/commands/text/TextCommands.h"
#include "editor/story/edit/ParagraphEdits.h"
#include "editor/story/marks/FrameMarks.h"
#include "editor/story/marks/ParagraphStyles.h"
#include "editor/styles/StyleEntries.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

using SDF::Obj;

// Half-open, as numbers of the story's paragraphs.
struct ParagraphRange {
  size_t begin, end;
};

ParagraphRange ChooseParagraphs(FrameEditor& editor) {
  const TextSpan chosen = editor.Choose();
  const std::vector<TextPlace>& places = editor.GetText().GetPlaces();
  // An empty choice still means the paragraph it stands in: 7 to 7 gives place 7, while 7 to 10
  // gives 9. Without the max, it would look one place too far in front.
  const size_t last = std::max(chosen.begin + 1, chosen.end) - 1;
  return {FindParagraph(editor.GetStory(), places[chosen.begin].line),
          FindParagraph(editor.GetStory(), places[last].line) + 1};
}

// Made anew from the story at each call, so it shows what earlier entries have set. The dictionary
// that the page's resources hold under the paragraph's name goes in as well.
SDF::ObjHolder GetStyle(FrameEditor& editor, const Rect& box, size_t paragraph) {
  const Story& story = editor.GetStory();
  const Obj* const known = SDF::FindDict(story.page.FindInheritedAttribute(SDF::N::Resources), kParagraphType);
  return MakeParagraphStyle(story, editor.GetFrame(), box, static_cast<uint32_t>(paragraph),
                            SDF::FindDict(known, story.paragraphs[paragraph].name));
}

const char* GetValueType(const Obj& value) {
  if (value.IsName()) return "name";
  if (value.IsBool()) return "bool";
  if (value.IsArray()) return "array";
  // Judged by the value, not by how it was written: 12.0 is an "int".
  if (value.IsNumber()) return value.GetNumber() == std::floor(value.GetNumber()) ? "int" : "float";
  return "null";
}

std::string ToText(const Obj& value) {
  if (value.IsName()) return value.GetName();
  if (value.IsBool()) return value.GetBool() ? "true" : "false";
  // Follows the type above, so 12 becomes "12" and 12.5 becomes "12.50".
  if (value.IsNumber()) return StringPrintf(GetValueType(value)[0] == 'i' ? "%.0f" : "%.2f", value.GetNumber());
  return value.IsString() ? value.GetAsPDFText().ConvertToUtf8() : "null";
}

// An entry that isn't there is still answered, with "none" as text and type, so each paragraph has
// its Key. An array has no text of its own but a Dict for each dictionary in it; other items are
// left out.
void AddKey(CommandRun& run, const std::string& name, const Obj* value) {
  const bool is_array = value && value->IsArray();
  pugi::xml_node key = is_array ? run.answer.append_child("Key")
                                : AddChild(run.answer, "Key", value ? ToText(*value) : std::string("none"));
  SetAttribute(key, "Name", name);
  SetAttribute(key, "Type", value ? GetValueType(*value) : "none");
  // is_array also keeps a null value from being followed here.
  for (size_t i = 0; is_array && i < value->Size(); ++i) {
    if (!value->GetAt(i)->IsDict()) continue;
    pugi::xml_node dictionary = key.append_child("Dict");
    for (const SDF::DictEntry entry : value->GetAt(i)->Entries())
      SetAttribute(AddChild(dictionary, entry.key->GetName(), ToText(*entry.value)), "Type",
                   GetValueType(*entry.value));
  }
}

void PutValue(Obj& dictionary, const std::string& key, const std::string& type, const std::string& text) {
  if (type == "name" || type == "bool") {
    // Only the exact text "true" is true.
    type == "name" ? dictionary.PutName(key, text) : dictionary.PutBool(key, text == "true");
    return;
  }
  if (type != "real" && type != "float" && type != "int")
    FailEdit(EditCode::type_check, "Unknown style attrib type '%s'", type.c_str());
  double number = 0;
  if (!StringRef(text).Trim(" \t\n").ParseDouble(&number) || !std::isfinite(number))
    FailEdit(EditCode::invalid_argument, "'%s' for %s", text.c_str(), key.c_str());
  constexpr double kMost = 1'000'000;  // points: no page is as large
  if (std::abs(number) > kMost) FailEdit(EditCode::limit_check, "'%s' for %s", text.c_str(), key.c_str());
  // An "int" is cut towards zero, so -2.7 is stored as -2.
  dictionary.PutNumber(key, type == "int" ? std::trunc(number) : number);
}

// What a command wants of the chosen paragraphs: the same of all, or one value for each. A value is the entry of a
// dictionary.
struct WantedEntry {
  std::string key;
  // Each value sits under the key in a dictionary of its own, which the holder keeps alive as long
  // as the entry.
  std::vector<SDF::ObjHolder> values{};

  // paragraph counts from the first chosen one, not from the start of the story. There must be at
  // least one value.
  const SDF::Obj& Get(size_t paragraph) const { return *values[values.size() == 1 ? 0 : paragraph]->FindObj(key); }
};

// Turns a Key into values, one for each word of its text. The type is "name" unless it says
// otherwise.
WantedEntry ReadEntry(pugi::xml_node node, size_t paragraphs) {
  WantedEntry entry{.key = node.attribute("Name").value()};
  const std::string type = node.attribute("Type").as_string("name");
  if (type == "array") {
    if (!node.child("Dict")) FailEdit(EditCode::does_not_exist, "no items to add to array in loadArrayFromXML");
    // An array is a single value and so goes to all chosen paragraphs.
    Obj& list = *entry.values.emplace_back(new SDF::Dict)->PutArray(entry.key);
    for (const pugi::xml_node dictionary : node.children("Dict")) {
      Obj& item = *list.PushBackDict();
      for (const pugi::xml_node value : dictionary.children())
        if (value.type() == pugi::node_element)
          PutValue(item, value.name(), value.attribute("Type").as_string("name"), GetText(value));
    }
    return entry;
  }
  for (const std::string& word : GetWords(node))
    PutValue(*entry.values.emplace_back(new SDF::Dict), entry.key, type, word);
  // For three paragraphs, one word serves them all, two are refused, and of four the last is never
  // used. No word at all gives an entry without values, which SetParaAttribs passes over.
  if (entry.values.size() > 1 && entry.values.size() < paragraphs)
    FailEdit(EditCode::limit_check, "Too few values for styles: %zu", entry.values.size());
  return entry;
}

}  // namespace

void GetParaAttribs(CommandRun& run) {
  FrameEditor editor(run);
  const auto [begin, end] = ChooseParagraphs(editor);
  const Rect box = GetFrameBox(editor.GetStory(), editor.GetFrame());
  std::vector<SDF::ObjHolder> styles;
  // The styles are made once for all keys. The answer goes key by key, and within a key paragraph
  // by paragraph.
  for (size_t i = begin; i < end; ++i) styles.push_back(GetStyle(editor, box, i));
  for (const pugi::xml_node key : run.command.children("Key")) {
    const std::string name = key.attribute("Name").value();
    if (name.empty()) continue;
    for (const SDF::ObjHolder& style : styles) AddKey(run, name, FindStyleEntry(style.get(), name));
  }
}

void SetParaAttribs(CommandRun& run) {
  FrameEditor editor(run);
  const auto [begin, end] = ChooseParagraphs(editor);
  Story& story = editor.GetStory();
  // All keys are read before the first paragraph is changed, so a bad value in the last one
  // doesn't leave the others half applied.
  std::vector<WantedEntry> entries;
  for (const pugi::xml_node key : run.command.children("Key"))
    if (*key.attribute("Name").value()) entries.push_back(ReadEntry(key, end - begin));
  const Rect box = GetFrameBox(story, editor.GetFrame());  // no name in a style depends on it
  for (const WantedEntry& entry : entries)
    for (size_t i = begin; i < end && !entry.values.empty(); ++i) {
      const Obj& value = entry.Get(i - begin);
      // For a name, the answer tells the one it replaces, or "Default" if there was none. It has
      // to be asked before SetParagraphEntry overwrites it.
      if (value.IsName()) {
        const SDF::ObjHolder style = GetStyle(editor, box, i);
        const Obj* const old = SDF::FindName(style.get(), entry.key);
        AddChild(run.answer, entry.key.c_str(), old ? old->GetName() : "Default");
      }
      SetParagraphEntry(story, i, entry.key, value);
    }
  // Once, after all entries, since they can change how the lines are set.
  editor.SetLines();
  editor.Report();
}

}  // namespace qox::PDF::Editor
