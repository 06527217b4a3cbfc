/*
 * Turns the paragraphs of a DrawingML text body into layout paragraphs with their runs, fields,
 * formulas and list markers. One BodyBuilder serves the whole body: for each paragraph it starts
 * from the usual format, lays the matching level of the list style over it and then the
 * paragraph's own settings, and adds the content. The open list is carried from one paragraph to
 * the next, so paragraphs must be built in the order of the document.
 */
#include "ooxml/drawing/text/FlowTextBody.h"

#include <array>

#include "io/schema/Schema.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/a14.h"
#include "io/schema/office/m.h"
#include "layout/elements/insets/Insets.h"
#include "ooxml/drawing/text/FlowDmlParagraphProperties.h"
#include "ooxml/drawing/text/TextRoom.h"
#include "ooxml/values/Record.h"
#include "ooxml/values/SymbolText.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
using Layout::ResolvedFormat;
using Layout::Style;
using XML::Node;

// Levels count from 0 in the attribute, so level 0 finds lvl1pPr.
constexpr XML::Name kLevels[] = {a::el::lvl1pPr, a::el::lvl2pPr, a::el::lvl3pPr, a::el::lvl4pPr, a::el::lvl5pPr,
                                 a::el::lvl6pPr, a::el::lvl7pPr, a::el::lvl8pPr, a::el::lvl9pPr};

// What a14:m holds that stands here, or that files hold a second time as plain text
const Node* FindFormulas(const Node& child) {
  if (child.GetName() == XML::a14::el::m) return &child;
  // For a child within a branch, the parent is the branch and the grandparent holds the
  // alternatives, whose other branch may have the formulas. The child needs a parent, as children
  // met on a walk have.
  const Node* alternatives = child.Parent()->Parent();
  const Node* other = alternatives ? alternatives->OtherBranch() : nullptr;
  return Descend(other, XML::a14::el::m);
}

// Where formulas stand that have their lines to themselves
std::optional<XML::Token> FindFormulaPlace(const Node& paragraph) {
  // The first child that has formulas decides. If they aren't grouped in m:oMathPara they stand
  // within the text, and the alignment of the paragraph is left alone.
  XML::Walk walk(paragraph);
  const Node* child = walk.Next();
  while (child && (child->GetName() == a::el::pPr || !FindFormulas(*child))) child = walk.Next();
  const Node* group = child ? FindFormulas(*child)->Child(XML::m::el::oMathPara) : nullptr;
  if (!group) return {};
  const Node* properties = group->Child(XML::m::el::oMathParaPr);
  const Node* place = Descend(properties, XML::m::el::jc);
  const auto side = place ? place->Get(XML::m::OMathJc::val) : std::nullopt;
  // A group that states no side, or another one than left or right, is centred.
  return side == XML::tok::left ? XML::tok::l : side == XML::tok::right ? XML::tok::r : XML::tok::ctr;
}

// Keeps references to the part, the host and the box, and a pointer into the body, so all of them
// must outlive it.
class BodyBuilder {
public:
  BodyBuilder(const Node& body, const opc::Part& part, const UsualText& usual, const iDrawingHost& host,
              Layout::Box& into)
      : m_part(part),
        m_host(host),
        m_colors(host.GetColors()),
        m_room(FindTextRoom(body.Child(a::el::bodyPr))),
        m_list_style(body.Child(a::el::lstStyle)),
        m_into(into) {
    m_usual.run.latin = usual.is_heading ? "+mj-lt" : "+mn-lt";
    m_usual.run.east_asian = usual.is_heading ? "+mj-ea" : "+mn-ea";
    m_usual.run.complex = usual.is_heading ? "+mj-cs" : "+mn-cs";
    m_usual.run.fill = FlowSolidFill{usual.color.value_or(0xFF000000), {}, {}};
    m_usual.run.size = usual.size;
    // This comes after the fonts, colour and size set above, so what the caller's format states
    // wins over them.
    Overlay(m_usual.run, usual.format);
    m_usual.alignment = usual.alignment;
  }

  void Build(const Node& paragraph) {
    const Node* own = paragraph.Child(a::el::pPr);
    // The level is an index into kLevels and m_bullets, so it is forced into their range: 12
    // becomes 8 and -1 becomes 0.
    const auto level = static_cast<uint32_t>(std::clamp(own ? own->Get(a::TextParagraphProperties::lvl).value_or(0) : 0,
                                                        0, int32_t{std::size(kLevels)} - 1));
    FlowDmlParagraphProperties format = m_usual;
    if (const Node* inherited = Descend(m_list_style, kLevels[level]))
      LayOver(format, ReadTextParagraph(*inherited, &m_part));
    if (own) LayOver(format, ReadTextParagraph(*own, &m_part));
    // Has to follow the layers, because the place of the formulas wins over the alignment they
    // state.
    if (const auto place = FindFormulaPlace(paragraph)) format.alignment = place;
    FlowDmlRunProperties mark = format.run;  // what an empty paragraph is as high as
    // The end mark changes only this copy, so its settings don't reach the runs, which start from
    // format.run.
    if (const Node* end = paragraph.Child(a::el::endParaRPr)) Overlay(mark, ReadTextProperties(*end, &m_part));

    auto style = std::make_shared<Style>();
    SetParagraphFormat(format, m_room.line_reduction, *style);
    style->SetFormat(MakeFormat(mark, ScriptClass::latin));
    auto& built = m_into.Add<Layout::Paragraph>(std::move(style));
    std::optional<ResolvedFormat> first;  // which the bullet takes after
    for (XML::Walk walk(paragraph); const Node* child = walk.Next();) {
      if (const Node* formulas = FindFormulas(*child))
        AddFormulas(*child, *formulas, format.run, built);
      else
        AddRun(*child, format.run, built, first);
    }
    // Without a run of text there is no marker, which also holds for a paragraph of formulas
    // alone. Such a paragraph leaves the open list untouched, so numbering goes on behind an empty
    // line.
    if (first) SetItem(format, level, *first, built);
  }

private:
  ResolvedFormat MakeFormat(const FlowDmlRunProperties& run, ScriptClass script) const {
    ResolvedFormat format = MakeTextFormat(run, script, m_colors);
    // Rounding a small size could give 0, so at least one unit is kept.
    format.size = std::max(static_cast<Layout::Unit>(std::lround(format.size * m_room.font_scale)), 1);
    if (run.link) format.link = m_host.GetLink(m_part, *run.link);
    return format;
  }

  void AddFormulas(const Node& child, const Node& formulas, const FlowDmlRunProperties& run,
                   Layout::Paragraph& into) const {
    // Each child of a branch leads to the same formulas, so only the first may add them: of three
    // plain runs that stand in for a formula, the first brings it in and the other two add
    // nothing.
    if (&child != &formulas && &child != child.Parent()->First()) return;  // they are there already
    const Node* group = formulas.Child(XML::m::el::oMathPara);
    for (XML::Walk walk(group ? *group : formulas); const Node* formula = walk.Next();)
      if (formula->GetName() == XML::m::el::oMath)
        m_host.AddFormula(*formula, MakeFormat(run, ScriptClass::latin), into);
  }

  void AddRun(const Node& run, const FlowDmlRunProperties& inherited, Layout::Paragraph& into,
              std::optional<ResolvedFormat>& first) const {
    const XML::Name name = run.GetName();
    const bool is_break = name == a::el::br;
    const Node* content = name == a::el::r || name == a::el::fld ? run.Child(a::el::t) : nullptr;
    // Children that carry no text end here, such as a:pPr and a:endParaRPr, as Build hands over
    // each child without formulas.
    if (!content && !is_break) return;
    FlowDmlRunProperties format = inherited;
    if (const Node* own = run.Child(a::el::rPr)) Overlay(format, ReadTextProperties(*own, &m_part));
    // This string must live as long as `text`, which may refer to it. When the host has no text
    // for a field, the text stored in the file is shown.
    const std::string shown =
        name == a::el::fld ? m_host.GetFieldText(run.Get(a::TextField::type).value_or(StringRef())) : std::string();
    StringRef text = is_break ? StringRef("\n") : shown.empty() ? content->Text() : StringRef(shown);
    // Each segment becomes a run of its own, since its script decides the font.
    while (!text.empty()) {
      ScriptClass script;
      const StringRef segment = NextScriptSegment(text, format, script);
      const ResolvedFormat resolved = MakeFormat(format, script);
      auto style = std::make_shared<Style>();
      style->SetFormat(resolved);
      into.Add<Layout::TextRun>(ShowSymbols(segment, resolved.font), std::move(style));
      if (!first) first = resolved;
    }
  }

  // Neighbours with the same kind of marker on a level are one list.
  void SetItem(const FlowDmlParagraphProperties& format, uint32_t level, const ResolvedFormat& text,
               Layout::Paragraph& paragraph) {
    const FlowBullet bullet = format.bullet.value_or(FlowBullet());
    if (bullet.kind == FlowBullet::Kind::none) {
      // Only unmarked text on the outermost level closes the list. Deeper down it leaves the list
      // open, so the numbers go on behind it.
      if (level == 0) m_list = nullptr;
      return;
    }
    std::optional<FlowBullet>& known = m_bullets[level];
    // A level that has no bullet yet joins the open list, while one whose bullet differs begins a
    // new list. The start number is compared too, so "1." followed by a paragraph that starts at 5
    // makes two lists.
    if (!m_list || (known && *known != bullet)) {
      m_list = std::make_shared<Layout::ListStyle>();
      // The count belongs to the document, so lists of different bodies get different numbers.
      m_list_number = ++m_host.GetDocument().list_count;
      // `known` refers into this array, so it is emptied as well and the level is set up anew
      // below.
      m_bullets = {};
    }
    if (!known) {
      known = bullet;
      // The first item on a level gives the marker its look, and later items with the same bullet
      // share it.
      Layout::ListLevel made = ConfigureListLevel(format, text, m_colors);
      for (Layout::ListLevel::Piece& piece : made.marker)
        if (piece.level == 0) piece.level = static_cast<int32_t>(level);
      // A level starts over behind the one directly above it, so level 2 gets 1. Level 0 has none
      // above it.
      if (level > 0) made.restarts_behind = static_cast<int32_t>(level) - 1;
      m_list->GetLevel(level) = std::move(made);
    }
    paragraph.item = Layout::ListItem{.list = m_list_number, .level = level, .style = m_list};
  }

  const opc::Part& m_part;
  const iDrawingHost& m_host;
  const ColorContext m_colors;
  const TextRoom m_room;
  const Node* const m_list_style;
  Layout::Box& m_into;
  FlowDmlParagraphProperties m_usual;

  std::shared_ptr<Layout::ListStyle> m_list;  // that neighbours go on with
  uint32_t m_list_number = 0;
  std::array<std::optional<FlowBullet>, std::size(kLevels)> m_bullets;  // of the list
};

}  // namespace

void BuildTextBody(const Node& body, const opc::Part& part, const UsualText& usual, const iDrawingHost& host,
                   Layout::Box& into) {
  BodyBuilder builder(body, part, usual, host, into);
  // The walk keeps the order of the document; children other than a:p are passed over, as the
  // constructor has taken what it needs from them.
  for (XML::Walk walk(body); const Node* child = walk.Next();)
    if (child->GetName() == a::el::p) builder.Build(*child);
}

}  // namespace qox::OOXML
