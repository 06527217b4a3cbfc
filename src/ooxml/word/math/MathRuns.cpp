/*
 * Turns the runs of a formula into parts with a style. Read works out the format and look of a
 * run, adds marks for a break and an alignment point, and has ReadText go through the content.
 * That calls itself for tracked changes, gives fields to AddField and letters to AddMathText. The
 * context is copied for each change, so the state around it stays as it was. Page fields end up in
 * the list of the whole formula, with a mark in the row that shows where they belong.
 */
#include "ooxml/word/math/MathRuns.h"

#include <algorithm>
#include <cmath>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "layout/paginate/text/MathLetters.h"
#include "ooxml/drawing/text/FlowDmlRunProperties.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/format/TrackedChanges.h"
#include "ooxml/word/math/MathProperties.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace m = XML::m;
namespace tok = XML::tok;
using math::Row;
using XML::Node;

constexpr const char* kFont = "Cambria Math";
constexpr XML::Emu kOldSize = 11 * 12700;  // of all formulas, up to Word 2010

// In Word's own text these are w:rPr, in that of shapes a:rPr.
const Node* FindFormat(const Node& node) {
  const Node* format = node.Child(w::el::rPr);
  return format ? format : node.Child(XML::a::el::rPr);
}

void TakeFromShape(const Node& properties, const WordColors& used, RunProperties& run) {
  const FlowDmlRunProperties given = ReadTextProperties(properties, nullptr);
  // The given size is in hundredths of a point: 1800 becomes 228600 EMU, which is 18 points.
  if (given.size) run.size = *given.size * kEmuPerPoint / 100;
  const ColorContext colors{used.theme, used.names, {}};
  if (given.fill) run.color = TextColor{MakeTextFormat(given, ScriptClass::latin, colors).color};
}

MathLook ReadLook(const Node* properties) {
  constexpr TokenRow<uint8_t> kAlphabets[] = {{tok::roman, 0},
                                              {tok::sans_serif, uint8_t(Layout::MathAlphabet::sans_serif)},
                                              {tok::monospace, uint8_t(Layout::MathAlphabet::monospace)},
                                              {tok::double_struck, uint8_t(Layout::MathAlphabet::double_struck)},
                                              {tok::fraktur, uint8_t(Layout::MathAlphabet::fraktur)},
                                              {tok::script, uint8_t(Layout::MathAlphabet::script)}};
  const auto style = GetMathToken(properties, m::el::sty);
  // Without a style, letters are italic. Any style but the italic and the bold italic one makes
  // them upright.
  return {.is_bold = style == tok::b || style == tok::bi,
          .is_italic = !style || style == tok::i || style == tok::bi,
          .alphabet = Map(kAlphabets, GetMathToken(properties, m::el::scr), 0),
          .is_normal_text = IsMathOn(properties, m::el::nor),
          .has_operators = !IsMathOn(properties, m::el::lit)};
}

}  // namespace

MathContext MathContext::Script() const {
  MathContext script = *this;
  // Stops at 2, because MakeFormat uses the level as an index into its three scales.
  script.script_level = std::min(script_level + 1, 2);
  return script;
}

// For content inside of another part. Alignment points there don't belong to the row of the
// equation array, and a depth above 0 keeps line breaks and real fields out.
MathContext MathContext::Inner() const {
  MathContext inner = *this;
  inner.is_aligned = false;
  ++inner.depth;
  return inner;
}

// The base is the format of the text around, with the font for formulas and without the styles,
// lines and direction that formulas don't take over from it.
MathRuns::MathRuns(const MathPlace& place, MathContent& whole) : m_place(place), m_whole(whole), m_base(place.text) {
  m_base.ascii = m_base.high_ansi = StringRef(kFont);
  m_base.bold = m_base.italic = m_base.strike = m_base.right_to_left = m_base.is_complex = false;
  m_base.underline.reset();
  m_base.place.reset();
  if (place.home.has_one_size) m_base.size = kOldSize;
}

// Applies the layers in order: the base, the owner's own properties, the look of a tracked change,
// and the scale of the script level. The change comes after the properties so that these can't
// cover it.
Layout::ResolvedFormat MathRuns::MakeFormat(const Node* owner, const MathContext& context) const {
  RunProperties run = m_base;
  const Node* properties = owner ? FindFormat(*owner) : nullptr;
  if (properties && properties->GetName() == XML::a::el::rPr)
    TakeFromShape(*properties, m_place.home.context.colors, run);
  else if (properties)
    Overlay(run, ReadRunProperties(*properties, m_place.home.context));
  // The properties may have brought a place back after the constructor removed it.
  run.place.reset();
  if (context.change && m_place.home.options.shows_changes)
    ShowChange(m_place.home.authors, *context.change, run);
  Layout::ResolvedFormat format = OOXML::MakeFormat(run, FontSlot::ascii, m_place.paper);
  constexpr double kScales[] = {1, 0.8, 0.7};
  // Scaled last, so that a size of the run's own shrinks too: 12 points become 9.6 at level 1 and
  // 8.4 at level 2.
  format.size = static_cast<Layout::Unit>(std::lround(format.size * kScales[context.script_level]));
  return format;
}

void MathRuns::Read(const Node& run, const MathContext& context, Row& into) {
  const Node* properties = run.Child(m::el::rPr);
  if (IsOn(FindFormat(run), w::el::vanish) && !m_place.home.options.shows_hidden_text) return;
  const Layout::ResolvedFormat format = MakeFormat(&run, context);
  MathLook look = ReadLook(properties);
  // A w:r among formulas is ordinary text, whatever its properties say.
  look.is_normal_text |= run.GetName() == w::el::r;
  const auto add_mark = [&](const char* mark) {
    into.push_back({m_place.home.styles.Get(format), math::Text{mark}});
  };
  // Both marks go in front of the letters, the break first, so that the alignment point is in the
  // new line.
  if (properties && properties->Child(m::el::brk) && context.depth == 0) add_mark(kLineEnd);
  if (context.is_aligned && IsMathOn(properties, m::el::aln)) add_mark(kAlignmentPoint);
  ReadText(run, format, look, context, into);
}

// New and removed letters stand in a mark inside of their run, which has the format there.
void MathRuns::ReadText(const Node& run, const Layout::ResolvedFormat& format, const MathLook& look,
                        const MathContext& context, Row& into) {
  constexpr TokenRow<const char*> kBreaks[] = {{tok::page, kPageEnd}, {tok::column, kColumnEnd}};
  RunStyles& styles = m_place.home.styles;
  // Ends the recursion when changes are nested too deeply. The rest is taken as plain text,
  // without fields and breaks.
  if (context.changes == kDeepestMath)
    return AddMathText(GetMathText(run, m_place.home.options), format, look, styles, into);
  for (XML::Walk walk(run); const Node* child = walk.Next();) {
    const XML::Name name = child->GetName();
    if (IsChange(name)) {
      if (IsRemoval(name) && !m_place.home.options.shows_changes) continue;
      MathContext changed = context;
      changed.change = child;
      ++changed.changes;
      // The format comes from the change mark itself and not from the run, so it's made anew with
      // the change in the context.
      ReadText(*child, MakeFormat(child, changed), look, changed, into);
      continue;
    }
    FieldContent shown;
    // Asked before the names are compared, since letters can also be part of a field.
    if (m_place.take_for_field(*child, shown))
      AddField(std::move(shown), format, look, context.depth > 0, into);
    else if (name == m::el::t || name == w::el::t || name == w::el::delText)
      AddMathText(child->Text(), format, look, styles, into);
    else if (name == w::el::br && context.depth == 0)
      into.push_back({styles.Get(format), math::Text{Map(kBreaks, child->Get(w::Br::type), kLineEnd)}});
  }
}

// A formula is joined to the row with the styles it has. A page field at the top becomes a real
// field, and one inside of another part becomes page text, unless it has `compute`. What remains
// is shown as letters.
void MathRuns::AddField(FieldContent shown, const Layout::ResolvedFormat& format, const MathLook& look, bool is_inner,
                        Row& into) {
  RunStyles& styles = m_place.home.styles;
  if (auto* formula = Layout::As<Layout::Formula>(shown.element.get())) {
    Append(std::move(formula->parts), into);
    m_whole.has_page_text |= formula->has_page_text;
  } else if (shown.page && !is_inner) {
    // The field and its mark are added together, because AddFormula matches them by their order.
    m_whole.fields.push_back(std::make_unique<Layout::Field>(MakeField(*shown.page, styles.Get(format))));
    into.push_back({styles.Get(format), math::Text{kPageField}});
  } else if (shown.page && !shown.page->compute) {
    const PageField& page = *shown.page;
    m_whole.has_page_text = true;
    into.push_back({styles.Get(format), math::PageText{page.shows, page.format, page.anchor, page.otherwise}});
  } else {
    AddMathText(shown.page ? shown.page->otherwise : shown.text, format, look, styles, into);
  }
}

}  // namespace qox::OOXML
