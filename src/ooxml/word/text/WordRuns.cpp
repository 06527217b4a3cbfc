/*
 * Turns the content of a paragraph into text, pictures, notes, anchors and formulas at the end of
 * a layout paragraph. BuildRuns makes one RunBuilder for each call; its BuildItem sorts what
 * stands between runs, and BuildPiece what stands in them. Each piece is offered to the fields
 * first, and only what they don't take goes on to AddChild. Open fields are kept in the story, so
 * they can reach from one paragraph into the next, while the link and the format are handed down
 * as arguments. AddChild gives what it doesn't know back to BuildItem, so the two call each other,
 * and the depth is counted there.
 */
#include "ooxml/word/text/WordRuns.h"

#include "base/text/UString.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/m.h"
#include "io/schema/office/w16se.h"
#include "layout/elements/insets/Canvas.h"
#include "layout/elements/insets/Insets.h"
#include "ooxml/values/Attempt.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/controls/BoundControls.h"
#include "ooxml/word/fields/FieldKinds.h"
#include "ooxml/word/format/TrackedChanges.h"
#include "ooxml/word/math/OfficeMath.h"
#include "ooxml/word/text/TextFields.h"
#include "ooxml/word/text/TextWriter.h"
#include "ooxml/word/text/WordComments.h"
#include "ooxml/word/text/WordNotes.h"
#include "ooxml/word/text/WordPictures.h"
#include "ooxml/word/text/WordRuby.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace w16se = XML::w16se;
namespace tok = XML::tok;
using XML::Node;

// Page breaks are letters in the text: EndsPage in WordParagraph.cpp looks for this one at the end
// of a paragraph.
constexpr const char* kPageBreak = "\f";
constexpr const char* kColumnBreak = "\r";
// U+FEFF after the hyphen has no width and forbids a break behind it.
constexpr const char* kNoBreakHyphen = "-\xEF\xBB\xBF";  // an ordinary one, so that readers find the word
// 144 points of 40 units each, so 5760 units.
constexpr Layout::Unit kSeparatorLength = 144 * 40;      // two inches
// Compared with the depth of the story, which text boxes raise, too. Deeper tables aren't dropped:
// their text goes into the line.
constexpr int kMostTables = 10;                          // that stand in lines, in each other
constexpr const char* kNothing = "\xE2\x80\x8B";         // a blank without a width

// Of runs, links and fields in each other: the stack may be small.
constexpr int kMostLevels = 50;

// Holds references to the build, the story, the formats and the paragraph, so it must not outlive
// them. The paragraph may have text already, when an earlier one without an end goes on in it.
class RunBuilder {
public:
  RunBuilder(WordBuild& build, const Story& story, const RunFormats& formats, Layout::Paragraph& into)
      : m_build(build),
        m_story(story),
        m_formats(formats),
        m_into(into),
        m_writer(build, formats.paper, into),
        m_fields(build, story, formats.paper, into),
        m_change(story.change) {}

  void BuildContent(const Node& parent, const std::string& link);
  void BuildItem(const Node& item, const std::string& link);

private:
  void BuildDeepText(const Node& parent, const std::string& link);
  void BuildMisplaced(const Node& item, const std::string& link);
  void BuildRun(const Node& run, const std::string& link);
  void BuildPiece(const Node& piece, const RunProperties& run, const std::string& link);
  void BuildLink(const Node& hyperlink);
  void BuildSimpleField(const Node& field, const std::string& link);
  void BuildFormula(const Node& formula, const std::string& link);
  void BuildDirection(const Node& node, const std::string& link);
  void BuildBookmark(const std::string& name);
  void BuildCommentMark(const Node& mark, const RunProperties& run);
  void BuildChange(const Node& change, const std::string& link);
  void ShowField(std::optional<OpenField> field, const RunProperties& run, const std::string& link);
  void ShowOwnWords(const OpenField& field, const std::string& link);

  RunProperties ReadProperties(const Node* properties) const;  // may be null
  RunProperties ReadRun(const Node& child) const;
  void AddProperties(const Node& properties, RunProperties& run) const;
  void AddChild(const Node& child, const RunProperties& run, const std::string& link);
  void AddBreak(const Node& node, const RunProperties& run, const std::string& link);
  void AddSymbol(uint32_t code, std::optional<StringRef> font, RunProperties run, const std::string& link);
  void AddPictures(const Node& node, const RunProperties& run, const std::string& link);
  void AddRuby(const Node& ruby, const RunProperties& run, const std::string& link);

  WordBuild& m_build;
  const Story& m_story;
  const RunFormats& m_formats;
  Layout::Paragraph& m_into;
  TextWriter m_writer;
  TextFields m_fields;
  bool m_holds_paragraph = false;  // in place of runs
  // Begins as the story's change. BuildChange swaps in an inner one and puts the outer one back.
  const Node* m_change;            // that the text in hand belongs to; null: none
  // Levels of BuildItem that are open now.
  int m_depth = 0;
};

void RunBuilder::BuildContent(const Node& parent, const std::string& link) {
  for (XML::Walk walk(parent); const Node* child = walk.Next();) BuildItem(*child, link);
}

// There may be more levels than the stack has room for, so deep ones are text only.
void RunBuilder::BuildDeepText(const Node& parent, const std::string& link) {
  // The formats of the runs down there are not read: all of this text has the base format, and the
  // look of a change if one is open.
  const RunProperties run = ReadProperties(nullptr);
  // The walks wait in a vector instead of on the call stack. The last one is the innermost, so
  // texts come in the order of the file.
  std::vector<XML::Walk> open(1, XML::Walk(parent));
  while (!open.empty()) {
    const Node* node = open.back().Next();
    if (!node)
      open.pop_back();
    else if (node->GetName() == w::el::t)
      BuildPiece(*node, run, link);
    else
      open.emplace_back(*node);
  }
}

void RunBuilder::BuildItem(const Node& item, const std::string& link) {
  // Fifty levels are built in full; an item in the fifty-first gives only its text. Tables and
  // chunks make builders of their own, which count from zero.
  if (m_depth == kMostLevels) return BuildDeepText(item, link);
  ++m_depth;
  const XML::Name name = item.GetName();
  if (name == w::el::r)
    BuildRun(item, link);
  else if (name == w::el::hyperlink)
    BuildLink(item);
  else if (name == w::el::fldSimple)
    BuildSimpleField(item, link);
  else if (IsChange(name))
    BuildChange(item, link);
  else if (name == XML::m::el::oMath)
    BuildFormula(item, link);
  else if (name == XML::m::el::oMathPara)
    BuildContent(item, link);
  else if (name == w::el::dir || name == w::el::bdo)
    BuildDirection(item, link);
  else if (name == w::el::commentRangeStart || name == w::el::commentRangeEnd)
    BuildCommentMark(item, ReadProperties(nullptr));
  else if (name == w::el::bookmarkStart)
    BuildBookmark(item.Get(w::Bookmark::name).value_or(StringRef()).ToStdString());
  else if (name != w::el::pPr && name != w::el::rPr)
    BuildMisplaced(item, link);
  // Each branch above has to come back here, or later items would reach the limit too early.
  --m_depth;
}

// Some programs leave out runs, or put blocks between them. What nobody knows is as good as what it holds.
void RunBuilder::BuildMisplaced(const Node& item, const std::string& link) {
  const XML::Name name = item.GetName();
  // Outside a run there are no run properties to read, so these get the base format.
  if (name == w::el::br || name == w::el::drawing) return BuildPiece(item, ReadProperties(nullptr), link);
  if (name == w::el::tbl && m_story.depth < kMostTables) return BuildTable(m_build, m_story, item);
  // Taken as a whole: what fails in it is caught here, and the paragraph goes on.
  if (name == w::el::altChunk) {  // a damaged one doesn't cost the text around
    Attempt(m_build.info, *m_story.into, "A part of the text is left out", [&] { BuildChunk(m_build, m_story, item); });
    return;
  }
  // The first paragraph only sets the flag, each later one begins a new line: paragraphs "a" and
  // "b" give "a\nb".
  if (name == w::el::p && std::exchange(m_holds_paragraph, true)) m_writer.AddText("\n", ReadProperties(nullptr), link);
  BuildContent(item, link);
}

// Word has some for itself: the place of the last edit, and entries of tables of contents, which may be made anew.
void RunBuilder::BuildBookmark(const std::string& name) {
  if (name.empty() || name == "_GoBack") return;
  const bool is_replaced = m_build.document.options.updates_contents && name.starts_with("_Toc");
  // The anchor is added in either case, so that links to the name still find it; only the second
  // argument is empty for entries that are made anew.
  m_into.Add<Layout::Anchor>(name, is_replaced ? std::string() : name);
}

void RunBuilder::BuildCommentMark(const Node& mark, const RunProperties& run) {
  // A mark that has no place in the text gets a blank without a width to stand at. This must be
  // asked before the mark is passed below.
  if (!IsHidden(m_story) && LacksPlace(m_build, mark)) m_writer.AddText(kNothing, run, {});
  // Also for hidden marks, which leave nothing in the text.
  PassCommentMark(m_build, mark);
}

void RunBuilder::BuildLink(const Node& hyperlink) {
  const StringRef anchor = hyperlink.Get(w::Hyperlink::anchor).value_or(StringRef());
  const StringRef address = m_story.part->Link(hyperlink.Get(w::Hyperlink::r_id).value_or(StringRef()));
  // The link of an outer hyperlink isn't handed on: inside, this one counts.
  BuildContent(hyperlink, MakeLink(address, anchor));
}

// It has no format but that of its result.
void RunBuilder::BuildSimpleField(const Node& field, const std::string& link) {
  // May be null, for a field without a run directly in it; then the base format is used.
  const Node* first = field.Child(w::el::r);
  const RunProperties run = ReadProperties(Descend(first, w::el::rPr));
  // The number of fields open around this one, to which the loop below must return.
  const size_t count = m_story.fields->size();
  // IsHidden is asked before the field is in the list, so it answers for the fields around it
  // alone.
  m_story.fields->push_back({.instruction = field.Get(w::SimpleField::instr).value_or(StringRef()).ToStdString(),
                             .is_locked = field.Get(w::SimpleField::fldLock).value_or(false),
                             .is_hidden_around = IsHidden(m_story)});
  // The whole instruction stands in an attribute, so it has ended before any content is read.
  m_fields.EndInstruction(run);
  BuildContent(field, link);
  // Its content may have marks that end it already, or that begin others and never end them.
  while (m_story.fields->size() > count) ShowField(CloseField(*m_story.fields), run, link);
}

void RunBuilder::BuildChange(const Node& change, const std::string& link) {
  // Skips all that the removal holds, including marks of fields in it.
  if (IsRemoval(change.GetName()) && !m_build.document.options.shows_changes) return;
  // In changes within each other, the innermost one gives the text its look.
  const Node* outer = std::exchange(m_change, &change);
  BuildContent(change, link);
  m_change = outer;
}

// Fields may begin and end in formulas, too.
void RunBuilder::BuildFormula(const Node& formula, const std::string& outer_link) {
  // Asked before the formula is read, since fields that begin or end in it may change the answer.
  const bool begins_hidden = IsHidden(m_story);
  const std::string text = GetMathText(formula, m_build.document.options), link = m_fields.GetLink(outer_link);
  // Offers each child to the fields. False leaves it to the formula; true means that a field took
  // it, and if the field ended with it, its content is shown in that place.
  const auto take_for_field = [this](const Node& child, FieldContent& shown) {
    std::optional<OpenField> ended;
    if (!m_fields.Take(child, m_formats.base, ended)) return false;
    if (ended) shown = std::move(ended->content);
    return true;
  };
  const auto build = [&] {
    const MathHome home = GetMathHome(m_build);
    const MathPlace place{home, m_formats.base, m_formats.paper, m_formats.is_formula, m_change, take_for_field};
    // Read even when hidden, because marks of fields in it must still count.
    MathContent content = ReadOfficeMath(place, formula);
    if (!begins_hidden) AddFormula(std::move(content), text, link, m_into);
  };
  // A formula that can't be read costs only its layout: its text, taken beforehand, stands in for
  // it.
  if (!Attempt(m_build.info, m_into, "A formula is set as plain text", build) && !begins_hidden)
    m_writer.AddText(text, m_formats.base, link);
}

void RunBuilder::BuildDirection(const Node& node, const std::string& link) {
  // The marks below would be text of their own, so hidden content is built without them.
  if (IsHidden(m_story)) return BuildContent(node, link);
  const bool is_override = node.GetName() == w::el::bdo;
  // Without a value it is left to right.
  const bool right_to_left = node.Get(is_override ? w::BdoContentRun::val : w::DirContentRun::val) == tok::rtl;
  const RunProperties run = ReadProperties(nullptr);
  // Unicode's own marks: U+202E and U+202D override the direction of letters, U+202B and U+202A
  // only embed text.
  m_writer.AddText(is_override ? (right_to_left ? "\xE2\x80\xAE" : "\xE2\x80\xAD")
                               : (right_to_left ? "\xE2\x80\xAB" : "\xE2\x80\xAA"),
                   run, link);
  BuildContent(node, link);
  // U+202C closes either kind. Without it the direction would go on into the text that follows.
  m_writer.AddText("\xE2\x80\xAC", run, link);
}

// What a field shows looks like the result that it replaces.
void RunBuilder::ShowField(std::optional<OpenField> field, const RunProperties& run, const std::string& link) {
  // Nothing was open that could be closed.
  if (!field) return;
  // Not zero: the field shows a part of its own instruction, from this offset on.
  if (field->content.own_words) return ShowOwnWords(*field, link);
  // Only a field without a format of its own gets that of the run where it ends.
  m_writer.AddContent(std::move(field->content), field->format.value_or(run), link);
}

// Goes through the pieces that the instruction came from, so that each part keeps the format of
// its own run. With pieces at 0, 6 and 10, words from 4 on and 14 letters of which the last is a
// space, it writes 4 to 5, 6 to 9 and 10 to 12.
void RunBuilder::ShowOwnWords(const OpenField& field, const std::string& link) {
  const size_t begin = field.content.own_words;
  const StringRef instruction = StringRef(field.instruction).TrimEnd(" ");
  for (size_t i = 0; i < field.pieces.size(); ++i) {
    const auto [place, node] = field.pieces[i];
    // A piece reaches to the start of the next one, the last piece to the end of the instruction.
    const size_t next = i + 1 < field.pieces.size() ? field.pieces[i + 1].begin : field.instruction.size();
    const RunProperties run = ReadRun(*node);
    if (!IsInstruction(*node)) {
      // Tabs, pictures and the like among the words. They go to AddChild, since BuildPiece would
      // offer them to the fields again.
      if (place >= begin) AddChild(*node, run, link);
    } else if (const size_t from = std::max(place, begin), end = std::min<size_t>(next, instruction.size());
               from < end) {
      // Inner fields have left their places in the instruction, which are filled in here.
      m_writer.AddText(FillInnerFields(instruction.SubView(from, end - from), field.inner), run, link);
    }
  }
}

// That of the run around the node
RunProperties RunBuilder::ReadRun(const Node& child) const {
  const Node* node = &child;
  while (node->Parent() && node->GetName() != w::el::r) node = node->Parent();
  return ReadProperties(node->Child(w::el::rPr));
}

// The layers go from the general to the particular: the base, the character style, the run's own
// properties, and the look of a tracked change last. The order decides which one wins.
RunProperties RunBuilder::ReadProperties(const Node* properties) const {
  RunProperties run = m_formats.base;
  if (properties) AddProperties(*properties, run);
  if (m_change && m_build.document.options.shows_changes) ShowChange(m_build.Part<Authors>(), *m_change, run);
  return run;
}

void RunBuilder::AddProperties(const Node& properties, RunProperties& run) const {
  const WordStyle* style = m_build.document.styles.FindOfRun(properties);
  // In tables of contents the Hyperlink style is passed over, so entries keep the look of the text
  // around them.
  const bool is_in_contents = !m_story.fields->empty() && m_story.fields->back().is_in_contents;
  if (style && !(is_in_contents && style->GetName() == "Hyperlink")) OverlayCharacterStyle(*style, m_formats, run);
  // After the style, so that what the run states itself has the last word.
  Overlay(run, ReadRunProperties(properties, m_build.document.context));
}

void RunBuilder::BuildRun(const Node& node, const std::string& link) {
  RunProperties run = ReadProperties(node.Child(w::el::rPr));
  if (const Node* control = FindBoundControl(m_build, node)) {
    // The bound text replaces what the run holds. Without any the run shows nothing, as an earlier
    // run may have shown it. It is taken in hidden text, too.
    const std::optional<BoundText> bound = TakeBoundText(m_build, *control);
    if (!bound || IsHidden(m_story)) return;
    if (bound->format) run = ReadProperties(bound->format);
    return m_writer.AddContent({.text = bound->text, .font = bound->font}, run, link);
  }
  for (XML::Walk walk(node); const Node* child = walk.Next();) BuildPiece(*child, run, link);
}

// Where fields and text part. Take must come before GetLink, as it may change which fields are
// open.
void RunBuilder::BuildPiece(const Node& piece, const RunProperties& run, const std::string& link) {
  std::optional<OpenField> ended;
  if (m_fields.Take(piece, run, ended))
    ShowField(std::move(ended), run, link);
  else
    AddChild(piece, run, m_fields.GetLink(link));
}

// They are raised, lowered and underlined like letters, and lead where the text around them does.
void RunBuilder::AddPictures(const Node& node, const RunProperties& run, const std::string& link) {
  // BuildPictures doesn't tell what it has added, so all that follows this element counts as new.
  // Null: the paragraph was empty.
  Layout::Element* last = m_into.Last();
  BuildPictures(m_build, m_story, node, m_into);
  const bool is_underlined = run.underline.value_or(tok::none) != tok::none;
  const auto adapt = [&](auto* object) {
    if (!object) return;
    // A link that the drawing brings itself wins over that of the text around.
    if (object->link.empty()) object->link = link;
    object->raise = ToUnits(run.position.value_or(0));
    if (is_underlined) object->underlined = m_writer.GetStyle(run);
  };
  for (Layout::Element* added = last ? last->Next() : m_into.First(); added; added = added->Next()) {
    adapt(Layout::As<Layout::Image>(added));
    adapt(Layout::As<Layout::Canvas>(added));
  }
}

void RunBuilder::AddRuby(const Node& ruby, const RunProperties& run, const std::string& link) {
  const auto read_style = [this](const Node& inner, StringRef text) {
    const RunProperties properties = ReadProperties(inner.Child(w::el::rPr));
    // The first letter chooses the font slot for the whole text. It is taken from a copy of the
    // reference, so the caller's text stays whole.
    return m_build.run_styles.Get(
        MakeFormat(properties, ChooseSlot(text.PopFrontCodePoint(), properties), m_formats.paper));
  };
  // More than letters, or no reading: the base is built like other content, and the reading is
  // left out.
  if (auto whole = MakeRuby(ruby, read_style))
    m_writer.AddContent({.element = std::move(whole)}, run, link);
  else if (const Node* base = ruby.Child(w::el::rubyBase))
    BuildContent(*base, link);
}

void RunBuilder::AddSymbol(uint32_t code, std::optional<StringRef> font, RunProperties run, const std::string& link) {
  // The same font in all four slots, so it makes no difference which one the letter belongs to.
  // The run is a copy, and its neighbours keep their fonts.
  run.ascii = run.high_ansi = run.east_asian = run.complex = font;
  UString text;
  // Zero and numbers beyond the last Unicode code point give an empty text.
  if (code && code <= 0x10FFFF) text.PushBack(code);
  m_writer.AddText(text.ConvertToUtf8(), run, link);
}

void RunBuilder::AddBreak(const Node& node, const RunProperties& run, const std::string& link) {
  const auto type = node.Get(w::Br::type);
  // Boxes are meant here, too, since BuildBoxText gives them a cell. The break only separates the
  // text before it from the text after it.
  if ((type == tok::page || type == tok::column) && (m_story.cell || !EndsPages(m_build, m_story)))
    return m_writer.SeparateText();
  // Page and column breaks have no use for it, so it is read for line breaks alone.
  const auto clear = type == tok::page || type == tok::column ? std::nullopt : node.Get(w::Br::clear);
  const bool clears_left = clear == tok::left || clear == tok::all,
             clears_right = clear == tok::right || clear == tok::all;
  // "all" sets both sides, "left" or "right" one. Without either the break is an ordinary new
  // line.
  if (clears_left || clears_right) {
    m_into.Add<Layout::LineBreak>(clears_left, clears_right);
    return;
  }
  m_writer.AddText(type == tok::page ? kPageBreak : type == tok::column ? kColumnBreak : "\n", run, link);
}

void RunBuilder::AddChild(const Node& child, const RunProperties& run, const std::string& link) {
  constexpr std::pair<XML::Name, const char*> kCharacters[] = {
      {w::el::tab, "\t"}, {w::el::cr, "\n"}, {w::el::noBreakHyphen, kNoBreakHyphen}, {w::el::softHyphen, "\xC2\xAD"}};
  const XML::Name name = child.GetName();
  // An empty name is that of bare text between elements.
  if (name == w::el::t || name == w::el::delText || name == XML::Name{}) {
    m_writer.AddText(child.Text(), run, link);
    // Some programs put tabs and breaks between two texts of one element.
    for (XML::Walk walk(child); const Node* piece = walk.Next();) AddChild(*piece, run, link);
    return;
  }
  for (const auto& [known, text] : kCharacters)
    if (known == name) return m_writer.AddText(text, run, link);
  if (name == w::el::ptab) return m_writer.AddMarginTab(child, run, link);
  if (name == w::el::br) return AddBreak(child, run, link);
  if (name == w::el::sym) {
    // Kept to 16 bits. The newer symEx below has room for code points beyond these, which
    // AddSymbol checks.
    const auto code = static_cast<char16_t>(child.Get(w::Sym::char_).value_or(0));
    AddSymbol(code, child.Get(w::Sym::font), run, link);
  } else if (name == w16se::el::symEx) {
    AddSymbol(child.Get(w16se::SymEx::char_).value_or(0), child.Get(w16se::SymEx::font), run, link);
  } else if (name == w::el::drawing || name == w::el::pict || name == w::el::object) {
    // Pictures, like notes below, aren't even built when the run isn't seen, so they leave nothing
    // in the paragraph.
    if (m_writer.IsSeen(run)) AddPictures(child, run, link);
  } else if (name == w::el::footnoteReference || name == w::el::endnoteReference) {
    if (m_writer.IsSeen(run)) BuildNote(m_build, m_story, child, m_writer.GetStyle(run), m_into);
  } else if (name == w::el::footnoteRef) {
    // A field, filled in during layout. The mark of an endnote is known by now and is written as
    // text below.
    m_into.Add<Layout::Field>(Layout::Field::Shows::note_number, m_writer.GetStyle(run));
  } else if (name == w::el::separator || name == w::el::continuationSeparator) {
    m_into.Add<Layout::Rule>(name == w::el::separator ? kSeparatorLength : Layout::kMostUnits);
  } else if (name == w::el::endnoteRef) {
    m_writer.AddText(GetEndnoteMark(m_build), run, link);
  } else if (name == w::el::commentReference) {
    // Handled like the marks of a range, but in the format of its own run.
    BuildCommentMark(child, run);
  } else if (name == w::el::pgNum) {
    m_writer.AddContent({.page = PageField{.shows = Layout::Field::Shows::page}}, run, link);
  } else if (name == w::el::ruby) {
    AddRuby(child, run, link);
  } else {
    // A run's own rPr comes here as well, and BuildItem passes over it.
    BuildItem(child, link);  // some programs put links into runs
  }
}

}  // namespace

void BuildRuns(WordBuild& build, const Story& story, const RunFormats& formats, Layout::Paragraph& into,
               const Node& parent) {
  RunBuilder builder(build, story, formats, into);
  // Bookmarks that waited for a paragraph go before its text. The exchange empties the list, so
  // each is placed once.
  for (const Node* mark : std::exchange(build.Part<WaitingBookmarks>().marks, {})) builder.BuildItem(*mark, story.link);
  builder.BuildContent(parent, story.link);
}

}  // namespace qox::OOXML
