/*
 * Converts PDF dictionaries into XML elements and back. ReadEntries walks the elements with an
 * EntryReader, which guesses each value's type from its key and its text, as the XML names no
 * types. AddEntries goes the other way by the real type of each object. Both recurse through
 * nested dictionaries up to the same depth, and both give rectangles and pages a form of their
 * own. The way back isn't exact: nested arrays become flat, and streams and empty arrays vanish.
 */
#include "editor/commands/notes/DictionaryXML.h"

#include <algorithm>
#include <cmath>

#include "base/core/Ascii.h"
#include "base/text/UString.h"
#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

using SDF::Obj;

// Counted from 1 at the outermost entries: level 10 passes, level 11 fails.
constexpr int kMostLevels = 10;
constexpr int kMostEntries = 100'000;     // of an answer: few dictionaries that share others can stand for billions
constexpr char kPage[] = "{No Link ID}";  // callers know this text

// Whatever they look like, they are texts: "2026" and "/" as well.
bool IsText(std::string_view key, std::string_view parent) {
  constexpr std::string_view kTexts[] = {"Contents", "T",    "NM", "M",  "CreationDate", "Subj",       "RC",
                                         "DS",       "DA",   "V",  "DV", "TU",           "TM",         "URI",
                                         "UF",       "Desc", "AC", "JS", "Lang",         "OverlayText"};
  // "CA" is a caption only within "MK"; elsewhere it is an opacity, and "0.5" has to become a
  // number.
  return std::ranges::count(kTexts, key) || (key == "CA" && parent == "MK");
}

// As PDF writes it, with "#" and two digits for other characters
std::string DecodeName(StringRef text) {
  std::string name;
  for (uint32_t i = 0; i < text.size(); ++i) {
    // Both digits must lie within the text; -1 stands for no digit, and the second is looked at
    // only when the first is one.
    const int high = text[i] == '#' && i + 2 < text.size() ? HexDigit(text[i + 1]) : -1,
              low = high >= 0 ? HexDigit(text[i + 2]) : -1;
    // "A#20B" gives "A B". "#00" stays as written, since a zero would end the name where it is
    // passed on as a C string, and so does "#2G", whose second digit is none.
    if (low > 0 || (low == 0 && high > 0)) {
      name += static_cast<char>(high << 4 | low);
      i += 2;
    } else {
      name += text[i];
    }
  }
  return name;
}

std::string WriteName(const Obj& name) {
  Filters::MemoryFilter memory(64, false);
  Filters::FilterWriter out(memory);
  name.Write(out);
  // The writer works through a window of the memory, so it is returned before buffer and count are
  // read. The length comes from Count, as the bytes needn't end with a zero.
  out.ReturnWindow();
  return {reinterpret_cast<const char*>(memory.GetBuffer()), memory.Count()};
}

class EntryReader {
public:
  explicit EntryReader(CommandRun& run) : m_run(run) {}

  void Read(pugi::xml_node parent, Obj& dictionary, int level) {
    if (level > kMostLevels) FailEdit(EditCode::limit_check, "Too many elements within each other");
    for (const pugi::xml_node node : parent.children()) {
      const std::string_view name = node.name();
      // Both lead upwards in the document, and are left out at every level.
      if (node.type() != pugi::node_element || name == "P" || name == "Parent") continue;
      if (parent.child(node.name()) != node) continue;  // the first one of a list has brought the others
      // Only a repeated name makes an array: a single element becomes the plain value and not an
      // array of one.
      const bool is_list = node.next_sibling(node.name());
      // A rectangle given by its edges is one element with children. Four plain elements "Rect"
      // take the way of lists below.
      if (name == "Rect" && HasElements(node)) {
        dictionary.PutRect("Rect", GetRect(m_run, node, true));
      } else if (!is_list) {
        // A value that stands for nothing makes no entry at all, and what the dictionary had under
        // that key stays.
        if (SDF::ObjHolder value = MakeValue(node, level)) dictionary.Put(node.name(), std::move(value));
      } else if (!KeepsColour(node, dictionary)) {
        // Here a value that stands for nothing becomes null, to keep the places of those after it:
        // in a destination of a page, "/XYZ" and numbers, "/XYZ" has to stay second.
        Obj& list = *dictionary.PutArray(node.name());
        for (const pugi::xml_node item : parent.children(node.name())) {
          SDF::ObjHolder value = MakeValue(item, level);
          if (value)
            list.PushBack(std::move(value));
          else
            list.PushBackNull();
        }
      }
    }
  }

private:
  static bool HasElements(pugi::xml_node node) {
    return std::ranges::any_of(node.children(),
                               [](pugi::xml_node child) { return child.type() == pugi::node_element; });
  }

  // Three numbers for a text box are its old colour; -1 as the first one of an inner colour means that there is none.
  static bool KeepsColour(pugi::xml_node first, const Obj& dictionary) {
    // When this is true nothing is put, and the dictionary keeps the colour that it had.
    const auto items = first.parent().children(first.name());
    if (std::distance(items.begin(), items.end()) != 3) return false;
    const std::string_view name = first.name();
    // Looks at the dictionary as filled so far: "Subtype" has to be there already, so its element
    // goes before those of "C".
    return (name == "C" && SDF::HasName(&dictionary, "Subtype", "FreeText")) ||
           (name == "IC" && StringRef(first.child_value()) == "-1");
  }

  // Null: the element stands for a page, or for nothing.
  SDF::ObjHolder MakeValue(pugi::xml_node node, int level) {
    // Child elements win over text, and each dictionary within another is one level deeper.
    if (HasElements(node)) {
      SDF::ObjHolder dictionary(new SDF::Dict);
      Read(node, *dictionary, level + 1);
      return dictionary;
    }
    const std::string text = GetText(node);
    // Comes before all guesses from the text, so that "Contents" with the text "null" or "12"
    // stays a text.
    if (IsText(node.name(), node.parent().name())) return SDF::ObjHolder(new SDF::Str(UString(text)));
    if (text == "null" || text == kPage) return nullptr;
    if (text == "true" || text == "false") return SDF::ObjHolder(new SDF::Bool(text == "true"));
    if (text == "/") FailEdit(EditCode::syntax, "Missing name");
    if (text.starts_with("/")) return SDF::ObjHolder(new SDF::Name(DecodeName(StringRef(text).SubView(1)).c_str()));
    double number = 0;
    // What reads as a finite number is one; the rest falls through to a text.
    if (StringRef(text).ParseDouble(&number) && std::isfinite(number)) return SDF::ObjHolder(new SDF::Number(number));
    return SDF::ObjHolder(new SDF::Str(UString(text)));
  }

  CommandRun& m_run;
};

// Counts down how many entries there may still be.
void AddEntry(pugi::xml_node parent, const char* key, const Obj& value, int level, int& left) {
  // "left" is shared by the whole walk, and arrays count as well as their items: one of three
  // numbers takes 4. The budget bounds wide dictionaries, the level deep ones and those that
  // contain themselves.
  if (level > kMostLevels || --left < 0) FailEdit(EditCode::limit_check, "dictToEzxmlFunc has gone too recursive");
  switch (value.GetType()) {
    case Obj::e_null:
      AddChild(parent, key, "null");
      break;
    case Obj::e_bool:
      AddChild(parent, key, value.GetBool() ? "true" : "false");
      break;
    case Obj::e_number:
      AddChild(parent, key, NumberText(value.GetNumber()));
      break;
    case Obj::e_name:
      AddChild(parent, key, WriteName(value));
      break;
    case Obj::e_string:
      AddChild(parent, key, value.GetAsPDFText().ConvertToUtf8());
      break;
    case Obj::e_dict:
      // Stops at pages, from where the walk would go on through the page and its parents. The
      // reader turns this text back into nothing.
      if (SDF::HasName(&value, "Type", "Page")) {
        AddChild(parent, key, kPage);
      } else {
        const pugi::xml_node element = AddElement(parent, key);
        for (const SDF::DictEntry entry : value.Entries())
          AddEntry(element, entry.key->GetName(), *entry.value, level + 1, left);
      }
      break;
    case Obj::e_array:
      // The counterpart to the reader's rectangle with edges.
      if (StringRef(key) == "Rect" && value.Size() == 4) {
        AddEdges(parent.append_child(key), SDF::RectArray(const_cast<Obj*>(&value)));
        break;
      }
      // Each item gets an element with the array's own key, so [[1 2] 3] becomes three elements
      // side by side.
      for (size_t i = 0; i < value.Size(); ++i) AddEntry(parent, key, *value.GetAt(i), level + 1, left);
      break;
    case Obj::e_stream:
      break;
  }
}

}  // namespace

void ReadEntries(CommandRun& run, pugi::xml_node element, Obj& dictionary) {
  EntryReader(run).Read(element, dictionary, 1);
}

void AddEntries(pugi::xml_node element, const Obj& dictionary) {
  // A new budget for each call: entry 100,000 still passes, the next one fails.
  int left = kMostEntries;
  for (const SDF::DictEntry entry : dictionary.Entries())
    AddEntry(element, entry.key->GetName(), *entry.value, 1, left);
}

}  // namespace qox::PDF::Editor
