// "Get Text Attributes": what text looks like, in runs of characters that look alike.
//
//   <Key Name="FontSize"/>   gives   <Key Name="FontSize" GlyphCount="5">10</Key><Key ... GlyphCount="3">12</Key>
#include "editor/commands/Answers.h"
#include "editor/commands/ColourArguments.h"
#include "editor/commands/text/FrameEditor.h"
#include "editor/commands/text/TextCommands.h"
#include "editor/story/LetterLooks.h"
#include "editor/story/covers/DecorationEdits.h"

namespace qox::PDF::Editor {
namespace {

struct Shown {
  CommandRun& run;
  const Story& story;
  const LetterLooks& looks;
  const TextLine& line;
  const Letter& letter;
};

// Runs are told apart by both members, so two colours with the same RGB text but different swatch
// numbers don't share a run.
struct Value {
  std::string text;
  std::string swatch = {};  // the number of a colour
  bool operator==(const Value&) const = default;
};

const char* GetFlagText(bool is_on) { return is_on ? "true" : "false"; }

std::string GetName(const Shown& shown) {
  // Cuts the tag off a subset's name: "ABCDEF+Sans" gives "Sans". Only the plus sign at its place
  // is checked, and a name of seven characters or fewer stays whole.
  const StringRef name = shown.looks.GetFont(shown.letter).GetName();
  constexpr size_t kTag = 7;  // "ABCDEF+"
  return (name.size() > kTag && name[kTag - 1] == '+' ? name.SubView(kTag) : name).ToStdString();
}

template <bool fill>
Swatch GetSwatch(const Shown& shown) {
  const Paint paint = fill ? shown.looks.GetFill(shown.letter) : shown.looks.GetStroke(shown.letter);
  // A paint without a colour space is shown as black in DeviceGray, so that the callers always
  // have a space to ask.
  if (!paint.space) return {ColorSpace::CreateDeviceGray(), ColorPt(0)};
  return {paint.space, paint.color};
}

template <bool fill>
Value GetSwatchNumber(const Shown& shown) {
  const Swatch swatch = GetSwatch<fill>(shown);
  Swatches& catalogue = GetCatalogue(shown.run);
  // The colour is entered before its number is asked for. Patterns aren't entered.
  if (swatch.space.GetType() != ColorSpace::e_pattern) catalogue.Add(swatch);
  return {std::to_string(catalogue.GetNumber(swatch))};
}

template <bool fill>
Value GetColour(const Shown& shown) {
  const Swatch swatch = GetSwatch<fill>(shown);
  ColorPt rgb;
  // A pattern has no single RGB value to convert to, so rgb keeps what it starts with.
  if (swatch.space.GetType() != ColorSpace::e_pattern) swatch.space.Convert2RGB(swatch.color, rgb);
  return {NumberText(rgb[0]) + ' ' + NumberText(rgb[1]) + ' ' + NumberText(rgb[2]), GetSwatchNumber<fill>(shown).text};
}

template <DecorationKind kind>
Value HasLine(const Shown& shown) {
  return {GetFlagText(IsDecorated(shown.story, shown.letter, kind))};
}

// Weight and slant are read from the font's name alone, not from its outlines or flags.
FontSupport::FontFaceInfo GetFace(const Shown& shown) { return FontSupport::FontFaceInfo::FromName(GetName(shown)); }

Value IsBold(const Shown& shown) {
  constexpr uint32_t kSemibold = 5;
  // Semibold itself already counts as bold.
  return {GetFlagText(GetFace(shown).WeightCode() >= kSemibold)};
}

// A key must match one of these names exactly, or it gets no answer. The functions capture
// nothing, since they are kept as plain pointers: what they need comes in through Shown.
constexpr struct {
  const char* name;
  Value (*get)(const Shown& shown);
} kAttributes[] = {
    {"FontName", [](const Shown& shown) { return Value{GetPlainFontName(GetName(shown))}; }},
    {"FontDisplayName", [](const Shown& shown) { return Value{GetName(shown)}; }},
    {"FontSize", [](const Shown& shown) { return Value{NumberText(shown.looks.GetSize(shown.line, shown.letter))}; }},
    {"StrokeWidth", [](const Shown& shown) { return Value{NumberText(shown.looks.GetLineWidth(shown.letter))}; }},
    {"Fill Swatches", GetSwatchNumber<true>},
    {"Stroke Swatches", GetSwatchNumber<false>},
    {"Fill RGB", GetColour<true>},
    {"Stroke RGB", GetColour<false>},
    {"Underline", HasLine<DecorationKind::underline>},
    {"Strike", HasLine<DecorationKind::strike_through>},
    {"Bold", IsBold},
    {"Italic", [](const Shown& shown) { return Value{GetFlagText(GetFace(shown).IsItalic())}; }},
};

void AddKey(CommandRun& run, const char* name, const Value& value, size_t count) {
  pugi::xml_node key = AddChild(run.answer, "Key", value.text);
  SetAttribute(key, "Name", name);
  SetAttribute(key, "GlyphCount", std::to_string(count));
  // Only the two RGB attributes carry a swatch.
  if (!value.swatch.empty()) SetAttribute(key, "SwatchIndex", value.swatch);
}

}  // namespace

// Goes through the chosen places once for each key that is asked for, and writes a run when the
// value changes and once more at the end.
void GetTextAttributes(CommandRun& run) {
  FrameEditor editor(run);
  const TextSpan chosen = editor.Choose();
  const Story& story = editor.GetStory();
  const LetterLooks looks(story, *run.items);
  for (const pugi::xml_node key : run.command.children("Key"))
    for (const auto& [name, get] : kAttributes) {
      if (StringRef(key.attribute("Name").value()) != name) continue;
      std::optional<Value> value;
      const Letter* last = nullptr;
      size_t count = 0;
      // Counts every place, also those skipped below. Five letters of size 10, a paragraph's end
      // and three letters of size 12 give runs of 6 and 3.
      for (size_t i = chosen.begin; i < chosen.end; ++i, ++count) {
        const Letter* const letter = editor.FindLetter(i);
        // A place without a letter or font has no value, so it doesn't end a run but joins the one
        // around it.
        if (!letter || !story.GetFont(*letter)) continue;
        // Saves asking for the value again. last stays at the first of the letters that look
        // alike, and the count still goes up.
        if (last && LookAlike(story, *last, *letter)) continue;
        last = letter;
        const Value own = get({run, story, looks, story.lines[editor.GetText().GetPlaces()[i].line], *letter});
        // The present place isn't in count yet: it becomes the first of the next run when the loop
        // adds one to the 0.
        if (value && own != *value) {
          AddKey(run, name, *value, count);
          count = 0;
        }
        value = own;
      }
      // Without any letter that has a font there is no value, and so no answer for this key.
      if (value) AddKey(run, name, *value, count);
    }
}

}  // namespace qox::PDF::Editor
