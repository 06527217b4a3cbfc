// "Copy Text": a text as it is, and with marks for web pages:
//
//   <p><span style = "font-family: Times;font-weight: bold;font-size: 12px;color: #000000;">Read</span></p>
#include <algorithm>
#include <random>

#include "base/core/StringConcat.h"
#include "base/text/XmlEscape.h"
#include "base/values/PackedColor.h"
#include "editor/commands/Answers.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/text/FrameEditor.h"
#include "editor/commands/text/TextCommands.h"
#include "editor/formats/CharacterMap.h"
#include "editor/story/LetterLooks.h"
#include "editor/story/covers/DecorationEdits.h"

namespace qox::PDF::Editor {
namespace {

// The style that typing can set again later, so a rise is reduced to its direction and the size is
// the one from before it was made smaller for that.
TypedStyle GetStyle(const Story& story, const LetterLooks& looks, const TextLine& line, const Letter& letter) {
  const double rise = story.GetDress(letter).rise;
  TypedStyle style{.exact_font = looks.GetFont(letter), .size = looks.GetSize(line, letter)};
  // The sign alone: a rise of 3.2 gives 1, one of -2 gives -1, and 0 stays 0.
  style.rise = (rise > 0) - (rise < 0);
  if (rise != 0) style.size /= kRaisedSize;
  style.width = story.GetDress(letter).width;
  style.fill = looks.GetFill(letter);
  style.stroke = looks.GetStroke(letter);
  // A line width counts only where the letter has a stroke colour.
  if (style.stroke->space) style.line_width = looks.GetLineWidth(letter);
  style.is_underlined = IsDecorated(story, letter, DecorationKind::underline);
  style.is_struck = IsDecorated(story, letter, DecorationKind::strike_through);
  return style;
}

// Splits the places into runs of letters that look alike. FindLetter gives a blank the look of the
// letter before it, so blanks stay in the run of their word instead of starting one.
std::vector<TypedRun> Copy(FrameEditor& editor, TextSpan span, const PageItems& items) {
  const Story& story = editor.GetStory();
  const LetterLooks looks(story, items);
  std::vector<TypedRun> runs;
  const Letter* last = nullptr;
  for (size_t i = span.begin; i < span.end; ++i) {
    const TextPlace& place = editor.GetText().GetPlaces()[i];
    const Letter* const letter = editor.FindLetter(i);
    if (letter && (!last || !LookAlike(story, *last, *letter)))
      runs.push_back({{}, GetStyle(story, looks, story.lines[place.line], *letter)});
    // Text without any letter still needs a run to hold its blanks and line ends. Its style stays
    // at the defaults.
    if (runs.empty()) runs.emplace_back();
    last = letter;
    // A place without letters, such as a line end, gives its own unit. One that holds several
    // letters gives the units of all of them.
    if (place.begin == place.end)
      runs.back().text += place.unit;
    else
      for (size_t k = place.begin; k < place.end; ++k) {
        const char32_t unit = story.lines[place.line].letters[k].unit;
        // A tab stays a tab, whatever unit the letter in its place has.
        runs.back().text += place.unit == U'\t' ? U'\t' : unit;
      }
  }
  return runs;
}

std::string GetSpan(const TypedStyle& style) {
  const std::string name = style.exact_font ? style.exact_font.GetName().ToStdString() : "";
  const FontSupport::FontFaceInfo face = FontSupport::FontFaceInfo::FromName(name);
  // A span is either bold or not, so all weights from this code on count as bold.
  constexpr uint32_t kSemibold = 5;
  std::string span = "<span style = \"font-family: " + GetFontFamily(name) + ';';
  if (face.WeightCode() >= kSemibold) span += "font-weight: bold;";
  if (face.IsItalic()) span += "font-style: italic;";
  ColorPt rgb;
  // A pattern has no single colour to convert, so rgb keeps its initial value, as it does without
  // a fill.
  if (style.fill && style.fill->space && style.fill->space.GetType() != ColorSpace::e_pattern)
    style.fill->space.Convert2RGB(style.fill->color, rgb);
  // Six digits with leading zeros, so 0xFF becomes 0000FF. A size of 11.5 is rounded to 12.
  return span + StringPrintf("font-size: %ldpx;color: #%.6X;\">", std::lround(style.size), PackColor(rgb));
}

// A line end within a run closes the span before the paragraph and opens a new one behind it, so
// that the tags nest.
std::string ToHTML(const std::vector<TypedRun>& runs) {
  std::string html = "<p>";
  for (const TypedRun& run : runs) {
    const char* const tag = run.style.rise.value_or(0) > 0 ? "sup" : run.style.rise.value_or(0) < 0 ? "sub" : nullptr;
    // With "a\nb", the first round writes a for 0 to 1 and changes the paragraph, the second
    // writes b for 2 to 3, and at becomes 4, which ends the loop. An empty piece makes no span.
    for (size_t at = 0; at <= run.text.size();) {
      const size_t end = std::min(run.text.find(U'\n', at), run.text.size());
      if (end > at) {
        html += GetSpan(run.style);
        if (tag) html += StringPrintf("<%s>", tag);
        if (run.style.is_underlined) html += "<U>";
        html += XMLEscape(ToUtf8(run.text.substr(at, end - at)));
        if (run.style.is_underlined) html += "</U>";
        if (tag) html += StringPrintf("</%s>", tag);
        html += "</span>";
      }
      if (end < run.text.size()) html += "</p>\n<p>";
      at = end + 1;
    }
  }
  return html + "</p>";
}

std::string MakeName() {
  constexpr int kLetters = 19;  // as long as callers expect it
  std::random_device random;
  std::string name;
  for (int i = 0; i < kLetters; ++i) name += static_cast<char>('A' + random() % 26);
  return name;
}

}  // namespace

void CopyText(CommandRun& run) {
  FrameEditor editor(run);
  const TextSpan chosen = editor.Choose();
  // The answer has the place and the count from Choose by now, but gets no text.
  if (chosen.GetLength() == 0) return;
  const std::vector<TypedRun> runs = Copy(editor, chosen, *run.items);
  std::u32string text;
  for (const TypedRun& part : runs) text += part.text;
  // The runs are kept with the document under a new name, because the plain text of the answer has
  // lost their styles. With "OutputRes", nothing is kept and no name is given.
  if (!run.command.child("OutputRes")) {
    const std::string name = MakeName();
    run.document.Get().GetDocument().Part<TypingTools>().clippings[name] = runs;
    AddChild(run.answer, "RawTextID", name);
  }
  AddChild(run.answer, "Text", ToUtf8(text));
  AddChild(run.answer, "HTML", ToHTML(runs));
}

}  // namespace qox::PDF::Editor
