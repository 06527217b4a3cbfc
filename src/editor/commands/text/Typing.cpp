// Commands that write text and delete it.
#include <algorithm>

#include "base/values/PackedColor.h"
#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/ColourArguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/TextArguments.h"
#include "editor/commands/text/FrameEditor.h"
#include "editor/commands/text/SubstituteFonts.h"
#include "editor/commands/text/TextCommands.h"
#include "editor/formats/MarkedText.h"
#include "editor/story/edit/ParagraphEdits.h"

namespace qox::PDF::Editor {
namespace {

// Callers give it as text. In a command, its elements may also stand as they are.
std::vector<MarkedParagraph> ReadHTML(pugi::xml_node node) {
  // Elements of its own mean that the node is already parsed. Otherwise its text is itself markup
  // and has to be parsed once more.
  const bool has_elements = std::ranges::any_of(
      node.children(), [](const pugi::xml_node child) { return child.type() == pugi::node_element; });
  if (has_elements) return ReadMarkedText(node);
  // The added root keeps several paragraphs side by side in one tree, and lets first_child() below
  // reach them together.
  std::string text = "<HTML>";
  for (const pugi::xml_node child : node.children()) text += child.value();
  text += "</HTML>";
  pugi::xml_document html;
  // The parser works inside the string and its nodes point into it, so text must outlive html.
  // Blanks that stand alone between two elements are kept, as they separate words: without
  // parse_ws_pcdata, "<b>a</b> <i>b</i>" would lose its blank.
  if (!html.load_buffer_inplace(text.data(), text.size(),
                                pugi::parse_escapes | pugi::parse_cdata | pugi::parse_ws_pcdata, pugi::encoding_utf8))
    FailEdit(EditCode::syntax, "Parsing clipboard html failed");
  return ReadMarkedText(html.first_child());
}

// Marks that are absent become definite values here, so marked text does not take boldness, slant
// or rise from the text around it. Width is the exception: without one it is 0, which
// Typist::SetModel passes over.
TypedStyle ToStyle(CommandRun& run, const MarkedStyle& marked) {
  constexpr double kUsualSize = 12, kHundred = 100;  // as browsers have it
  TypedStyle style;
  style.font = {marked.font, marked.is_bold.value_or(false), marked.is_italic.value_or(false)};
  // A size in the marks wins. Otherwise the usual one is scaled: 1.5 times larger gives 18.
  style.size = marked.size > 0 ? marked.size : kUsualSize * (marked.times_larger > 0 ? marked.times_larger : 1);
  // Of the rise just the direction is kept, since SetRise works out the distance from the size of
  // the letters.
  style.rise = marked.rise.value_or(0) > 0 ? 1 : marked.rise.value_or(0) < 0 ? -1 : 0;
  style.width = marked.width.value_or(0) / kHundred;
  // A swatch goes before a plain colour when the marks have both, and brings its own colour space.
  if (marked.swatch) {
    const Swatch swatch = GetCatalogue(run).Get(*marked.swatch);
    style.fill = Paint{swatch.space, swatch.color};
  } else if (marked.colour) {
    style.fill = Paint{ColorSpace::CreateDeviceRGB(), UnpackColor(*marked.colour)};
  }
  style.is_underlined = marked.is_underlined.value_or(false);
  style.is_struck = marked.is_struck.value_or(false);
  return style;
}

// What is wanted of plain text. Who names one colour wants no other.
TypedStyle ReadStyle(CommandRun& run) {
  const NewLook look = ReadLook(run.command);
  if (look.size < 0) FailEdit(EditCode::invalid_argument, "'%g' in tag FontSize", look.size);
  TypedStyle style{.font = look.font, .size = look.size};
  // As soon as one colour is named, the other is set to an empty Paint. When neither is, both stay
  // unset and the text takes the colours of its surroundings.
  if (look.fill || look.stroke) {
    style.fill = look.fill.value_or(Paint());
    style.stroke = look.stroke.value_or(Paint());
  }
  return style;
}

struct Insertion {
  std::vector<TypedRun> runs{};
  std::vector<char> alignments{};  // of its paragraphs, as in StyleEntries.h; 0: as it is there
};

Insertion ReadMarked(CommandRun& run, const std::vector<MarkedParagraph>& paragraphs) {
  Insertion text;
  for (const MarkedParagraph& paragraph : paragraphs) {
    // Breaks stand between paragraphs, not after the last one: three paragraphs give two breaks
    // and three alignments.
    if (!text.alignments.empty()) text.runs.push_back({U"\n"});
    for (const MarkedRun& marked : paragraph.runs) text.runs.push_back({marked.text, ToStyle(run, *marked.style)});
    text.alignments.push_back(paragraph.alignment);
  }
  return text;
}

// A copied text, else one with marks, else a plain one
Insertion ReadInsertion(CommandRun& run) {
  // A clipping comes back with its runs and no alignments. An unknown name is just a warning, and
  // the command goes on to its HTML or Text.
  if (const pugi::xml_node name = run.command.child("RawTextID")) {
    const auto& clippings = run.document.Get().GetDocument().Part<TypingTools>().clippings;
    if (const auto found = clippings.find(GetText(name)); found != clippings.end()) return {found->second};
    run.Warn(EditCode::missing_arguments, "No such text clipping");
  }
  // An HTML element with nothing in it falls through to Text.
  if (const pugi::xml_node html = run.command.child("HTML"); html && html.first_child())
    return ReadMarked(run, ReadHTML(html));
  const pugi::xml_node plain = run.command.child("Text");
  if (!plain) return {};
  std::u32string text;
  // Marks inside are dropped: the paragraphs are joined into a single run, which has the one look
  // that the command asks for.
  for (const MarkedParagraph& paragraph : ReadMarkedText(plain)) {
    if (!text.empty()) text += U'\n';
    text += paragraph.GetText();
  }
  if (text.empty()) return {};
  return {{{std::move(text), ReadStyle(run)}}};
}

// The font at the place of typing decides which substitute is looked up. Runs that name a font or
// carry an exact one keep it; without a letter there, or without a substitute, the others go on
// naming none.
void UseSubstitutes(FrameEditor& editor, size_t place, std::vector<TypedRun>& runs) {
  const Letter* const letter = editor.FindLetter(place);
  const Font font = letter ? editor.GetStory().GetFont(*letter) : Font();
  const std::string name = font ? SubstituteFonts::Get().Find(font.GetName().ToStdString()) : "";
  for (TypedRun& run : runs)
    if (run.style.font.name.empty() && !run.style.exact_font) run.style.font.name = name;
}

// Has to run after the text is typed, because the breaks in it make the paragraphs that are
// counted here. It begins with the paragraph at the place and stops at the end of the frame.
void SetAlignments(FrameEditor& editor, size_t place, const std::vector<char>& alignments) {
  Story& story = editor.GetStory();
  size_t paragraph = FindParagraph(story, editor.GetText().GetPlaces()[place].line);
  for (const char alignment : alignments) {
    if (paragraph >= editor.GetFrame().end) return;
    SetAlignment(story, paragraph++, alignment);
  }
}

}  // namespace

// Substitutes are set before typing, as fonts are chosen then. Alignments follow, lines are set
// once everything is in, and the report comes last so that it shows the result. Without runs
// nothing is typed, yet the frame is still set and reported, with a GlyphCount of 0.
void InsertText(CommandRun& run) {
  FrameEditor editor(run);
  const size_t place = editor.GetPlace();
  Insertion text = ReadInsertion(run);
  ReflowSettings settings{.fitting = {.closest = kUsualClosest}};
  // Takes the place of the whole usual fitting, its closest value included.
  if (const pugi::xml_node fitting = run.command.child("Fitting")) settings.fitting = ReadFitting(fitting);
  UseSubstitutes(editor, place, text.runs);
  FrameEditor::Typed typed{};
  if (!text.runs.empty()) typed = editor.Type(place, text.runs);
  SetAlignments(editor, place, text.alignments);
  editor.SetLines(settings);
  editor.Report();
  if (typed.has_missing) AddChild(run.answer, "MissingGlyphs", "true");
  AddChild(run.answer, "GlyphCount", std::to_string(typed.count));
}

void DeleteText(CommandRun& run) {
  FrameEditor editor(run);
  editor.Delete(editor.Choose());
  editor.SetLines();
  editor.Report();
}

}  // namespace qox::PDF::Editor
