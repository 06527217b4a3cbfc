#include "ooxml/word/text/WordRuns.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/m.h"
#include "layout/elements/insets/Insets.h"
#include "layout/values/DocumentText.h"
#include "ooxml/values/Attempt.h"
#include "ooxml/word/blocks/BoundControls.h"
#include "ooxml/word/fields/FieldKinds.h"
#include "ooxml/word/math/OfficeMath.h"
#include "ooxml/word/text/TrackedChanges.h"
#include "ooxml/word/text/WordComments.h"
#include "ooxml/word/text/WordNotes.h"
#include "ooxml/word/text/WordPictures.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using Layout::ResolvedFormat;
using XML::Node;

constexpr const char* kPageBreak = "\f";
constexpr const char* kColumnBreak = "\r";
constexpr const char* kNothing = "\xE2\x80\x8B";  // a blank without a width

class RunBuilder {
public:
  RunBuilder(WordBuild& build, const Story& story, const RunFormats& formats, Layout::Paragraph& into)
      : m_build(build), m_story(story), m_formats(formats), m_into(into) {}

  void BuildContent(const Node& parent, const std::string& link);

private:
  void BuildItem(const Node& item, const std::string& link);
  void BuildRun(const Node& run, const std::string& link);
  void BuildLink(const Node& hyperlink);
  void BuildSimpleField(const Node& field, const std::string& link);
  void BuildFormula(const Node& formula, const std::string& link);
  void BuildDirection(const Node& node, const std::string& link);
  void BuildChange(const Node& change, const std::string& link);
  void HandleField(const Node& mark, const RunProperties& run, const std::string& link);
  void EndInstruction(const RunProperties& run);
  void EndField(const RunProperties& run, const std::string& link);
  void TellOuterField(OpenField field);
  void AddContent(FieldContent content, RunProperties run, const std::string& link);
  void HideRest();

  RunProperties ReadProperties(const Node* properties) const;
  void AddInField(const Node& child, const RunProperties& run, const std::string& link);
  void AddChild(const Node& child, const RunProperties& run, const std::string& link);
  ResolvedFormat GetFormat(const RunProperties& run, FontSlot slot, const std::string& link) const;
  void AddText(StringRef text, const RunProperties& run, const std::string& link);
  void AddPiece(StringRef text, const RunProperties& run, FontSlot slot, const std::string& link);

  WordBuild& m_build;
  const Story& m_story;
  const RunFormats& m_formats;
  Layout::Paragraph& m_into;
  const Node* m_change = nullptr;  // that the text in hand belongs to
};

void RunBuilder::BuildContent(const Node& parent, const std::string& link) {
  for (XML::Walk walk(parent); const Node* child = walk.Next();) BuildItem(*child, link);
}

void RunBuilder::BuildItem(const Node& item, const std::string& link) {
  const XML::Name name = item.GetName();
  if (name == w::el::r)
    BuildRun(item, link);
  else if (name == w::el::hyperlink)
    BuildLink(item);
  else if (name == w::el::fldSimple)
    BuildSimpleField(item, link);
  else if (name == w::el::ins || name == w::el::moveTo || name == w::el::del || name == w::el::moveFrom)
    BuildChange(item, link);
  else if (name == XML::m::el::oMath)
    BuildFormula(item, link);
  else if (name == XML::m::el::oMathPara)
    BuildContent(item, link);
  else if (name == w::el::dir || name == w::el::bdo)
    BuildDirection(item, link);
  else if (name == w::el::commentRangeStart || name == w::el::commentRangeEnd)
    PassCommentMark(m_build, item);
  else if (name == w::el::bookmarkStart && !item.Get(w::Bookmark::name).value_or(StringRef()).empty())
    m_into.Add<Layout::Anchor>(item.Get(w::Bookmark::name)->ToStdString());
}

void RunBuilder::BuildLink(const Node& hyperlink) {
  const StringRef anchor = hyperlink.Get(w::Hyperlink::anchor).value_or(StringRef());
  const StringRef address = m_story.part->Link(hyperlink.Get(w::Hyperlink::r_id).value_or(StringRef()));
  std::string link = address.ToStdString();
  if (!anchor.empty()) link += (link.empty() ? "@" : "#") + anchor.ToStdString();
  BuildContent(hyperlink, link);
}

void RunBuilder::BuildSimpleField(const Node& field, const std::string& link) {
  const RunProperties run = ReadProperties(nullptr);
  m_story.fields->push_back({.instruction = field.Get(w::SimpleField::instr).value_or(StringRef()).ToStdString(),
                             .is_locked = field.Get(w::SimpleField::fldLock).value_or(false),
                             .is_hidden_around = IsHidden(m_story)});
  EndInstruction(run);
  BuildContent(field, link);
  EndField(run, link);
}

void RunBuilder::BuildChange(const Node& change, const std::string& link) {
  const bool is_removed = change.GetName() == w::el::del || change.GetName() == w::el::moveFrom;
  if (is_removed && !m_build.document.options.shows_changes) return;
  const Node* outer = std::exchange(m_change, &change);
  BuildContent(change, link);
  m_change = outer;
}

void RunBuilder::BuildFormula(const Node& formula, const std::string& link) {
  if (IsHidden(m_story)) return;
  const std::string text = GetMathText(formula);
  const auto build = [&] {
    const MathPlace place{m_build, m_formats.base, m_formats.paper, m_formats.is_formula};
    AddFormula(ReadOfficeMath(place, formula), text, m_into);
  };
  if (!Attempt(m_build.info, m_into, "A formula is set as plain text", build)) AddText(text, m_formats.base, link);
}

void RunBuilder::BuildDirection(const Node& node, const std::string& link) {
  const bool is_override = node.GetName() == w::el::bdo;
  const bool right_to_left = node.Get(is_override ? w::BdoContentRun::val : w::DirContentRun::val) == tok::rtl;
  const RunProperties run = ReadProperties(nullptr);
  AddText(is_override ? (right_to_left ? "\xE2\x80\xAE" : "\xE2\x80\xAD")
                      : (right_to_left ? "\xE2\x80\xAB" : "\xE2\x80\xAA"),
          run, link);
  BuildContent(node, link);
  AddText("\xE2\x80\xAC", run, link);
}

void RunBuilder::HandleField(const Node& mark, const RunProperties& run, const std::string& link) {
  std::vector<OpenField>& fields = *m_story.fields;
  const auto kind = mark.Get(w::FldChar::fldCharType);
  if (kind == tok::begin) {
    fields.push_back({.form = mark.Child(w::el::ffData),
                      .is_locked = mark.Get(w::FldChar::fldLock).value_or(false),
                      .is_hidden_around = IsHidden(m_story)});
  } else if (!fields.empty() && kind == tok::separate && !fields.back().shows_result) {
    EndInstruction(run);
  } else if (!fields.empty() && kind == tok::end) {
    if (!fields.back().shows_result) EndInstruction(run);
    EndField(run, link);
  }
}

void RunBuilder::EndInstruction(const RunProperties& run) {
  OpenField& field = m_story.fields->back();
  field.content = ShowField({m_build, m_story, field, run, m_into});
  field.shows_result = true;
}

// What a field shows looks like the result that it replaces.
void RunBuilder::EndField(const RunProperties& run, const std::string& link) {
  OpenField field = std::move(m_story.fields->back());
  m_story.fields->pop_back();
  if (field.content.page) field.content.page->otherwise = field.result;
  if (!field.is_hidden_around && !field.content.keeps_result)
    AddContent(std::move(field.content), field.format.value_or(run), link);
  else if (!m_story.fields->empty())
    TellOuterField(std::move(field));
}

// The result is a word of the instruction around it, or a part of the result there.
void RunBuilder::TellOuterField(OpenField field) {
  OpenField& outer = m_story.fields->back();
  const bool is_kept = field.content.keeps_result;
  if (outer.shows_result) {
    outer.result += is_kept || field.content.page ? field.result : field.content.text;
    return;
  }
  std::string word = is_kept ? std::move(field.result) : std::move(field.content.text);
  if (field.content.page) {
    word = MakeInnerField(outer.inner.size());
    outer.inner.push_back(*std::move(field.content.page));
  }
  bool is_in_quotes = false;
  SplitInstruction(outer.instruction, &is_in_quotes);
  for (size_t i = 0; (i = word.find_first_of("\\\"", i)) != std::string::npos; i += 2) word.insert(i, "\\");
  outer.instruction += is_in_quotes ? word : " \"" + word + "\" ";
}

void RunBuilder::AddContent(FieldContent content, RunProperties run, const std::string& outer_link) {
  const std::string& link = content.link.empty() ? outer_link : content.link;
  if (!content.font.empty()) run.ascii = run.high_ansi = run.east_asian = content.font;
  if (content.size) run.size = run.complex_size = content.size;
  if (content.hides_rest) return HideRest();
  if (content.element) {
    if (!run.hidden.value_or(false)) m_into.Insert(std::move(content.element));
  } else if (content.page) {
    const auto style = m_build.run_styles.Get(GetFormat(run, FontSlot::ascii, link));
    m_into.Insert(std::make_unique<Layout::Field>(MakeField(*content.page, style)));
  } else {
    AddText(content.text, run, link);
  }
}

// "Page 3 of 9" becomes "Page 3".
void RunBuilder::HideRest() {
  const auto is_page = [](const Layout::Element* element) {
    const auto* field = Layout::As<Layout::Field>(element);
    return field && field->shows == Layout::Field::Shows::page;
  };
  const Layout::Element* last = m_into.Last();
  while (last && !is_page(last)) last = last->Previous();
  while (last && m_into.Last() != last) m_into.Take(*m_into.Last());
}

RunProperties RunBuilder::ReadProperties(const Node* properties) const {
  RunProperties run = m_formats.base;
  if (!properties) return run;
  const Node* named = properties->Child(w::el::rStyle);
  const auto id = named ? named->Get(w::String::val) : std::nullopt;
  if (const WordStyle* style = id ? m_build.document.styles.Find(tok::character, *id) : nullptr) {
    Overlay(run, style->run);
    const auto exclude = [&](std::optional<bool> RunProperties::*field, bool is_outer) {
      if (!is_outer && (m_formats.style->*field).value_or(false) && (style->run.*field).value_or(false))
        run.*field = false;
    };
    exclude(&RunProperties::bold, m_formats.outer_bold);
    exclude(&RunProperties::italic, m_formats.outer_italic);
    exclude(&RunProperties::complex_bold, m_formats.outer_complex_bold);
    exclude(&RunProperties::complex_italic, m_formats.outer_complex_italic);
  }
  Overlay(run, ReadRunProperties(*properties, m_build.document.context));
  return run;
}

void RunBuilder::BuildRun(const Node& node, const std::string& link) {
  RunProperties run = ReadProperties(node.Child(w::el::rPr));
  if (m_change && m_build.document.options.shows_changes) ShowChange(m_build.authors, *m_change, run);
  if (const Node* control = FindBoundControl(m_build, node)) {
    const std::optional<BoundText> bound = TakeBoundText(m_build, *control);
    if (bound && !IsHidden(m_story)) AddContent({.text = bound->text, .font = bound->font}, run, link);
    return;
  }
  for (XML::Walk walk(node); const Node* child = walk.Next();) {
    if (child->GetName() == w::el::fldChar)
      HandleField(*child, run, link);
    else if (m_story.fields->empty())
      AddChild(*child, run, link);
    else
      AddInField(*child, run, link);
  }
}

// The innermost field takes the text down, for those around it. Its link comes before theirs.
void RunBuilder::AddInField(const Node& child, const RunProperties& run, const std::string& outer_link) {
  OpenField& field = m_story.fields->back();
  const XML::Name name = child.GetName();
  const bool is_text = name == w::el::t || name == w::el::delText;
  if (!field.shows_result) {
    if (is_text || name == w::el::instrText || name == w::el::delInstrText) field.instruction += child.Text().View();
    return;
  }
  if (is_text) {
    field.result += child.Text().View();
    field.format = run;
  }
  if (field.Hides()) return;
  const auto& fields = *m_story.fields;
  const auto linked = std::find_if(fields.rbegin(), fields.rend(), [](auto& one) { return !one.content.link.empty(); });
  AddChild(child, run, linked == fields.rend() ? outer_link : linked->content.link);
}

void RunBuilder::AddChild(const Node& child, const RunProperties& run, const std::string& link) {
  constexpr std::pair<XML::Name, const char*> kCharacters[] = {
      {w::el::tab, "\t"}, {w::el::cr, "\n"}, {w::el::noBreakHyphen, "\xE2\x80\x91"}, {w::el::softHyphen, "\xC2\xAD"}};
  const XML::Name name = child.GetName();
  if (name == w::el::t || name == w::el::delText) return AddText(child.Text(), run, link);
  for (const auto& [known, text] : kCharacters)
    if (known == name) return AddText(text, run, link);
  if (name == w::el::br) {
    const auto type = child.Get(w::Br::type);
    AddText(type == tok::page ? kPageBreak : type == tok::column ? kColumnBreak : "\n", run, link);
  } else if (name == w::el::sym) {
    RunProperties symbol = run;
    symbol.ascii = symbol.high_ansi = symbol.east_asian = child.Get(w::Sym::font);
    const auto code = static_cast<char16_t>(child.Get(w::Sym::char_).value_or(0));
    if (code) AddText(Layout::ToDocumentText(std::u16string(1, code)), symbol, link);
  } else if (name == w::el::drawing || name == w::el::pict || name == w::el::object) {
    if (!run.hidden.value_or(false)) BuildPictures(m_build, m_story, child, m_into);
  } else if (name == w::el::footnoteReference || name == w::el::endnoteReference) {
    if (!MayHaveNote(m_build, m_story, name == w::el::endnoteReference)) return;
    BuildNote(m_build, child, m_build.run_styles.Get(MakeFormat(run, FontSlot::ascii, m_formats.paper)), m_into);
  } else if (name == w::el::footnoteRef) {
    const auto style = m_build.run_styles.Get(MakeFormat(run, FontSlot::ascii, m_formats.paper));
    m_into.Add<Layout::Field>(Layout::Field::Shows::note_number, style);
  } else if (name == w::el::endnoteRef) {
    AddText(m_build.endnote_mark, run, link);
  } else if (name == w::el::commentReference) {
    if (!PassCommentMark(m_build, child)) return;
    AddPiece(kNothing, run, FontSlot::ascii, link);
    PassCommentMark(m_build, child);
  } else if (name == w::el::ruby) {
    if (const Node* base = child.Child(w::el::rubyBase)) BuildContent(*base, link);
  } else {
    BuildItem(child, link);  // some programs put links into runs
  }
}

ResolvedFormat RunBuilder::GetFormat(const RunProperties& run, FontSlot slot, const std::string& link) const {
  ResolvedFormat format = MakeFormat(run, slot, m_formats.paper);
  format.link = link;
  format.comments = m_build.open_comments;
  return format;
}

void RunBuilder::AddText(StringRef text, const RunProperties& run, const std::string& link) {
  if (text.empty() || (run.hidden.value_or(false) && !m_build.document.options.shows_hidden_text)) return;
  if (run.UsesComplexFormat()) return AddPiece(text, run, FontSlot::complex, link);
  StringRef rest = text;
  FontSlot slot = FontSlot::ascii;
  bool has_slot = false;
  while (!rest.empty()) {
    const char* begin = rest.data();
    const uint32_t character = rest.PopFrontCodePoint();
    const bool stays = has_slot && character == ' ';  // blanks go with what stands before them
    const FontSlot next = stays ? slot : ChooseSlot(character, run);
    if (has_slot && next != slot && run.GetFont(next) != run.GetFont(slot)) {
      AddPiece({text.data(), static_cast<size_t>(begin - text.data())}, run, slot, link);
      text = {begin, static_cast<size_t>(text.end() - begin)};
      slot = next;
    }
    if (!has_slot) slot = next, has_slot = true;
  }
  AddPiece(text, run, slot, link);
}

void RunBuilder::AddPiece(StringRef text, const RunProperties& run, FontSlot slot, const std::string& link) {
  const ResolvedFormat format = GetFormat(run, slot, link);
  if (format.size <= 0) return;
  std::string shown = ShowSymbols(text, format.font);
  const auto style = m_build.run_styles.Get(format);
  auto* last = Layout::As<Layout::TextRun>(m_into.Last());
  if (last && last->style == style)  // Word splits text where nothing differs
    last->text += shown;
  else
    m_into.Add<Layout::TextRun>(std::move(shown), style);
}

}  // namespace

void BuildRuns(WordBuild& build, const Story& story, const RunFormats& formats, Layout::Paragraph& into,
               const Node& parent) {
  RunBuilder(build, story, formats, into).BuildContent(parent, story.link);
}

}  // namespace qox::OOXML
