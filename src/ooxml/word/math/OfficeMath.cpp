/*
 * Turns the XML tree of a formula into a row of layout items by recursion. Read walks the children
 * of an element, ReadItem picks a method for each by its name, and that method reads the parts
 * inside through Read again and adds its result to the end of the row it was given. What the
 * surroundings decide, such as depth, script level and tracked change, goes down in copies of the
 * context, so a part can't change it for its siblings. ReadOfficeMath runs this for one formula,
 * and AddShapeFormula puts the result into a paragraph of a shape.
 */
#include "ooxml/word/math/OfficeMath.h"

#include "io/schema/office/Tokens.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/document/WordBuild.h"
#include "ooxml/word/format/TrackedChanges.h"
#include "ooxml/word/math/MathGrid.h"
#include "ooxml/word/math/MathProperties.h"
#include "ooxml/word/math/MathRuns.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace m = XML::m;
namespace tok = XML::tok;
using Layout::Direction;
using math::Row;
using XML::Node;

// The default stands in for a missing element and for one without a value. An empty value is
// returned as it is, so a bracket can be left out on one side: an endChr with the value "" gives
// no closing sign, while no endChr gives ")".
std::string GetSign(const Node* properties, XML::Name name, const char* otherwise) {
  const Node* sign = Descend(properties, name);
  const auto value = sign ? sign->Get(m::Char::val) : std::nullopt;
  return value ? value->ToStdString() : otherwise;
}

// Reads a single formula: the place is held by reference and must outlive the reader, and the
// result is moved out at the end.
class MathReader {
public:
  explicit MathReader(const MathPlace& place) : m_place(place), m_runs(place, m_whole) {}

  MathContent ReadFormula(const Node& formula);

private:
  Row Read(const Node* element, const MathContext& context);

  using Reader = void (MathReader::*)(const Node&, const MathContext&, Row&);
  static Reader FindReader(XML::Name name);

  void ReadItem(const Node& item, const MathContext& context, Row& into);
  void ReadRun(const Node& run, const MathContext& context, Row& into);
  void ReadBox(const Node& box, const MathContext& context, Row& into);
  void ReadChange(const Node& change, const MathContext& context, Row& into);
  void ReadFraction(const Node& fraction, const MathContext& context, Row& into);
  void ReadRoot(const Node& root, const MathContext& context, Row& into);
  void ReadBrackets(const Node& brackets, const MathContext& context, Row& into);
  void ReadOperator(const Node& nary, const MathContext& context, Row& into);
  void ReadScripts(const Node& scripts, const MathContext& context, Row& into);
  void ReadLimit(const Node& limit, const MathContext& context, Row& into);
  void ReadAccent(const Node& accent, const MathContext& context, Row& into);
  void ReadBar(const Node& bar, const MathContext& context, Row& into);
  void ReadFrame(const Node& frame, const MathContext& context, Row& into);
  void ReadCover(const Node& cover, const MathContext& context, Row& into);
  void ReadMatrix(const Node& matrix, const MathContext& context, Row& into);
  void ReadEquations(const Node& equations, const MathContext& context, Row& into);
  void ReadFunction(const Node& function, const MathContext& context, Row& into);
  void ReadPhantom(const Node& phantom, const MathContext& context, Row& into);

  double GetFontSize(const MathContext& context) const;
  // Signs, lines and spaces take their format from the ctrlPr of the element's properties, but
  // never its bold or italic. `what` is complete before this runs, so the parts inside are already
  // read when the item joins the row.
  template <class What>
  void Add(const Node* properties, const MathContext& context, What what, Row& into) {
    auto format = m_runs.MakeFormat(Descend(properties, m::el::ctrlPr), context);
    format.flags &= ~uint32_t{Layout::e_bold | Layout::e_italic};
    into.push_back({m_place.home.styles.Get(format), std::move(what)});
  }

  const MathPlace& m_place;
  // Must stay in front of m_runs, whose constructor gets it, since members are made in the order
  // of their declaration.
  MathContent m_whole;
  MathRuns m_runs;
};

// Leaves m_whole moved from, hence a new reader for each formula.
MathContent MathReader::ReadFormula(const Node& formula) {
  m_whole.row = Read(&formula, {.is_alone = m_place.is_alone, .change = m_place.change});
  return std::move(m_whole);
}

// A missing element gives an empty row, so callers pass the result of Child() without asking
// whether it is there.
Row MathReader::Read(const Node* element, const MathContext& context) {
  Row row;
  if (!element) return row;
  // Ends the recursion for formulas nested too deep: the letters of all that lies below go into
  // the row as plain text, so they still show, without their structure.
  if (context.depth >= kDeepestMath) {
    AddMathText(GetMathText(*element, m_place.home.options), m_runs.MakeFormat(nullptr, context), {},
                m_place.home.styles, row);
    return row;
  }
  // A copy, since argPr changes the script level for the items after it in this element only.
  MathContext own = context;
  for (XML::Walk walk(*element); const Node* item = walk.Next();) {
    if (item->GetName() == m::el::argPr) {
      const Node* size = item->Child(m::el::argSz);
      const int32_t value = size ? size->Get(m::Integer2::val).value_or(0) : 0;
      // Sizes of -1 and -2 become script levels 1 and 2; another value, or none, gives level 0.
      // The level is set, not added to that of the context.
      own.script_level = value == -1 || value == -2 ? -value : 0;
    } else {
      ReadItem(*item, own, row);
    }
  }
  return row;
}

// Gives null for names outside of the table, which ReadItem then treats as boxes. Elements that
// differ only in which parts they have share a reader, which looks at the name again where it
// matters.
MathReader::Reader MathReader::FindReader(XML::Name name) {
  using R = MathReader;
  constexpr std::pair<XML::Name, Reader> kReaders[] = {
      {m::el::r, &R::ReadRun},           {w::el::r, &R::ReadRun},           {m::el::f, &R::ReadFraction},
      {m::el::func, &R::ReadFunction},   {m::el::limLow, &R::ReadLimit},    {m::el::limUpp, &R::ReadLimit},
      {m::el::sSub, &R::ReadScripts},    {m::el::sSup, &R::ReadScripts},    {m::el::sSubSup, &R::ReadScripts},
      {m::el::sPre, &R::ReadScripts},    {m::el::acc, &R::ReadAccent},      {m::el::rad, &R::ReadRoot},
      {m::el::d, &R::ReadBrackets},      {m::el::borderBox, &R::ReadFrame}, {m::el::bar, &R::ReadBar},
      {m::el::groupChr, &R::ReadCover},  {m::el::nary, &R::ReadOperator},   {m::el::m, &R::ReadMatrix},
      {m::el::eqArr, &R::ReadEquations}, {m::el::phant, &R::ReadPhantom},   {w::el::ins, &R::ReadChange},
      {w::el::del, &R::ReadChange},      {w::el::moveTo, &R::ReadChange},   {w::el::moveFrom, &R::ReadChange}};
  for (const auto& [known, reader] : kReaders)
    if (known == name) return reader;
  return nullptr;
}

// Boxes, and elements that nobody knows, are as good as what they hold.
void MathReader::ReadItem(const Node& item, const MathContext& context, Row& into) {
  const XML::Name name = item.GetName();
  // Properties hold no content. Here they must be left out by name, since a box reads all of its
  // children, while the other readers pick theirs.
  if (name == m::el::ctrlPr || name == m::el::boxPr) return;
  if (const Reader reader = FindReader(name)) return (this->*reader)(item, context, into);
  ReadBox(item, context, into);
}

// Copies the context instead of taking Inner(), so that what is in a box keeps its script level
// and still counts as alone in its paragraph. Only the depth grows, without which nested unknown
// elements would never reach the limit in Read.
void MathReader::ReadBox(const Node& box, const MathContext& context, Row& into) {
  MathContext inner = context;
  ++inner.depth;
  Append(Read(&box, inner), into);
}

void MathReader::ReadChange(const Node& change, const MathContext& context, Row& into) {
  // Removed parts are left out altogether unless the options show changes.
  if (IsRemoval(change.GetName()) && !m_place.home.options.shows_changes) return;
  MathContext changed = context;
  // The innermost change wins: an insertion inside of a deletion is marked as the insertion.
  changed.change = &change;
  ReadBox(change, changed, into);
}

void MathReader::ReadRun(const Node& run, const MathContext& context, Row& into) { m_runs.Read(run, context, into); }

void MathReader::ReadFraction(const Node& node, const MathContext& context, Row& into) {
  const Node *properties = node.Child(m::el::fPr), *above = node.Child(m::el::num), *below = node.Child(m::el::den);
  const auto type = GetMathToken(properties, m::el::type);
  const MathContext inner = context.Inner();
  // A linear fraction is no item of its own. Its parts and the slash join the row around it, as if
  // it had been written a/b.
  if (type == tok::lin) {
    Append(Read(above, inner), into);
    Add(properties, context, math::Text{"/"}, into);
    Append(Read(below, inner), into);
    return;
  }
  const bool is_skewed = type == tok::skw;
  // Stacked parts shrink when the formula stands in a line of text, so that the line doesn't grow
  // too much. They keep their size in a formula that is alone, and skewed ones keep it everywhere.
  const MathContext part = is_skewed || context.is_alone ? inner : inner.Script();
  // Every type but noBar has a line between its parts, a missing type too.
  Add(properties, context, math::Fraction{Read(above, part), Read(below, part), type != tok::noBar, is_skewed}, into);
}

void MathReader::ReadRoot(const Node& node, const MathContext& context, Row& into) {
  const Node* properties = node.Child(m::el::radPr);
  // A hidden degree isn't read at all and gives the same empty row as a missing one.
  const bool has_degree = !IsMathOn(properties, m::el::degHide);
  const MathContext inner = context.Inner();
  Add(properties, context,
      math::Root{Read(node.Child(m::el::e), inner),
                 has_degree ? Read(node.Child(m::el::deg), inner.Script().Script()) : Row()},
      into);
}

// Each m:e is a part of its own, with the separator for between them; other children are passed
// over. Without dPr, two parts a and b come out as (a|b).
void MathReader::ReadBrackets(const Node& node, const MathContext& context, Row& into) {
  const Node* properties = node.Child(m::el::dPr);
  math::Brackets brackets{{},
                          GetSign(properties, m::el::begChr, "("),
                          GetSign(properties, m::el::endChr, ")"),
                          GetSign(properties, m::el::sepChr, "|")};
  for (XML::Walk walk(node); const Node* part = walk.Next();)
    if (part->GetName() == m::el::e) brackets.parts.push_back(Read(part, context.Inner()));
  Add(properties, context, std::move(brackets), into);
}

void MathReader::ReadOperator(const Node& node, const MathContext& context, Row& into) {
  const Node* properties = node.Child(m::el::naryPr);
  // The sign is large only in a formula that is alone, and not where argSz has made its
  // surroundings smaller.
  const bool is_large = context.is_alone && context.script_level == 0;
  const MathContext inner = context.Inner();
  const MathContext script = inner.Script();
  // A limit that is hidden is dropped even if the file has content for it.
  const auto read = [&](XML::Name name, XML::Name hides) {
    return IsMathOn(properties, hides) ? Row() : Read(node.Child(name), script);
  };
  // `base` becomes the row with the sign alone. It is filled before the limits are put around it,
  // and what the operator applies to isn't part of it.
  Row base, below = read(m::el::sub, m::el::subHide), above = read(m::el::sup, m::el::supHide);
  Add(properties, context, math::Text{GetSign(properties, m::el::chr, "\u222B"), is_large}, base);
  // Limits go below and above a large sign unless the file asks for subSup. Smaller signs always
  // have them at their side, whatever limLoc says, which keeps the line low.
  if (is_large && GetMathToken(properties, m::el::limLoc) != tok::subSup)
    Add(properties, context, math::Limits{std::move(base), std::move(below), std::move(above)}, into);
  else
    Add(properties, context, math::Scripts{std::move(base), std::move(below), std::move(above)}, into);
  Add(properties, context, math::Space{0.15}, into);
  // The operand follows in the row around the operator, behind a small space, so it isn't enclosed
  // in the item of the sign.
  Append(Read(node.Child(m::el::e), inner), into);
}

void MathReader::ReadScripts(const Node& node, const MathContext& context, Row& into) {
  const Node* properties = nullptr;
  // Each of the four kinds names its properties differently, and an element has just its own, so
  // the one that is found is the right one.
  for (const XML::Name name : {m::el::sSubPr, m::el::sSupPr, m::el::sSubSupPr, m::el::sPrePr})
    if (const Node* found = node.Child(name)) properties = found;
  const MathContext inner = context.Inner();
  Add(properties, context,
      math::Scripts{Read(node.Child(m::el::e), inner), Read(node.Child(m::el::sub), inner.Script()),
                    Read(node.Child(m::el::sup), inner.Script()), node.GetName() == m::el::sPre},
      into);
}

// One side is filled and the other stays empty. Both kinds share this method, but the name of
// their properties differs as well.
void MathReader::ReadLimit(const Node& node, const MathContext& context, Row& into) {
  const bool is_below = node.GetName() == m::el::limLow;
  const MathContext inner = context.Inner();
  math::Limits limits{Read(node.Child(m::el::e), inner), {}, {}};
  (is_below ? limits.below : limits.above) = Read(node.Child(m::el::lim), inner.Script());
  Add(node.Child(is_below ? m::el::limLowPr : m::el::limUppPr), context, std::move(limits), into);
}

// Without a sign of its own, the accent is U+0302, the combining circumflex.
void MathReader::ReadAccent(const Node& node, const MathContext& context, Row& into) {
  const Node* properties = node.Child(m::el::accPr);
  Add(properties, context,
      math::Accent{Read(node.Child(m::el::e), context.Inner()), GetSign(properties, m::el::chr, "\u0302")}, into);
}

void MathReader::ReadBar(const Node& node, const MathContext& context, Row& into) {
  const Node* properties = node.Child(m::el::barPr);
  math::Frame frame{Read(node.Child(m::el::e), context.Inner()), {}};
  // The bar is a frame with a single line, below the content unless pos says top.
  frame.lines[GetMathToken(properties, m::el::pos) == tok::top ? Direction::up : Direction::down] = true;
  Add(properties, context, std::move(frame), into);
}

void MathReader::ReadFrame(const Node& node, const MathContext& context, Row& into) {
  const Node* properties = node.Child(m::el::borderBoxPr);
  // The file names the lines to hide, so a box without properties has all four.
  const auto shows = [&](XML::Name hides) { return !IsMathOn(properties, hides); };
  Add(properties, context,
      math::Frame{
          .content = Read(node.Child(m::el::e), context.Inner()),
          .lines = {{shows(m::el::hideLeft), shows(m::el::hideTop), shows(m::el::hideRight), shows(m::el::hideBot)}},
          .has_room = true,
          .rises = IsMathOn(properties, m::el::strikeBLTR),
          .falls = IsMathOn(properties, m::el::strikeTLBR)},
      into);
}

void MathReader::ReadCover(const Node& node, const MathContext& context, Row& into) {
  const Node* properties = node.Child(m::el::groupChrPr);
  const bool is_above = GetMathToken(properties, m::el::pos) == tok::top;
  std::string sign = GetSign(properties, m::el::chr, "");
  // Unlike with brackets, an empty sign doesn't mean none here: it gets the curly bracket for its
  // side, just as a missing one does.
  if (sign.empty()) sign = is_above ? "\u23DE" : "\u23DF";
  Add(properties, context, math::Cover{Read(node.Child(m::el::e), context.Inner()), std::move(sign), is_above}, into);
}

// In points, for the size of text in this context without properties of its own. Matrices and
// equation arrays get it along with their properties.
double MathReader::GetFontSize(const MathContext& context) const {
  return Layout::ToPoints(m_runs.MakeFormat(nullptr, context).size);
}

void MathReader::ReadMatrix(const Node& node, const MathContext& context, Row& into) {
  const Node* properties = node.Child(m::el::mPr);
  std::vector<std::vector<Row>> rows;
  for (XML::Walk walk(node); const Node* row = walk.Next();) {
    if (row->GetName() != m::el::mr) continue;
    // Added before its cells are read, so a row without cells still counts. Rows may differ in
    // length when they go to MakeMatrix.
    rows.emplace_back();
    for (XML::Walk cells(*row); const Node* cell = cells.Next();)
      if (cell->GetName() == m::el::e) rows.back().push_back(Read(cell, context.Inner()));
  }
  Add(properties, context, MakeMatrix(std::move(rows), properties, GetFontSize(context)), into);
}

void MathReader::ReadEquations(const Node& node, const MathContext& context, Row& into) {
  const Node* properties = node.Child(m::el::eqArrPr);
  MathContext inner = context.Inner();
  // Tells the text inside that it is in a row of an equation array, where "&" is an alignment
  // point and not a letter.
  inner.is_aligned = true;
  std::vector<Row> rows;
  for (XML::Walk walk(node); const Node* row = walk.Next();)
    if (row->GetName() == m::el::e) rows.push_back(Read(row, inner));
  Add(properties, context, MakeEquations(std::move(rows), properties, GetFontSize(context)), into);
}

void MathReader::ReadFunction(const Node& node, const MathContext& context, Row& into) {
  const Node* properties = node.Child(m::el::funcPr);
  const MathContext inner = context.Inner();
  // Keeps the name off what stands in front of it, as in "x sin y", but not at the start of a row.
  // The row is looked at before the space joins it; a space of 0 is still added as an item.
  Add(properties, context, math::Space{into.empty() ? 0 : 0.2}, into);
  Append(Read(node.Child(m::el::fName), inner), into);
  Add(properties, context, math::Space{0.2}, into);
  Append(Read(node.Child(m::el::e), inner), into);
}

void MathReader::ReadPhantom(const Node& node, const MathContext& context, Row& into) {
  const Node* properties = node.Child(m::el::phantPr);
  const Node* show = Descend(properties, m::el::show);
  Add(properties, context,
      math::Phantom{.content = Read(node.Child(m::el::e), context.Inner()),
                    .is_seen = !show || IsMathOn(properties, m::el::show),
                    .has_width = !IsMathOn(properties, m::el::zeroWid),
                    .has_ascent = !IsMathOn(properties, m::el::zeroAsc),
                    .has_descent = !IsMathOn(properties, m::el::zeroDesc)},
      into);
}

}  // namespace

// The result refers to parts of the build and must not outlive it. Modes below 15 are those of
// Word before 2013.
MathHome GetMathHome(WordBuild& build) {
  const WordDocument& document = build.document;
  return {document.context, document.options, build.run_styles, build.Part<Authors>(), document.settings.mode < 15};
}

MathContent ReadOfficeMath(const MathPlace& place, const Node& formula) {
  return MathReader(place).ReadFormula(formula);
}

// Shapes have no run properties of Word, so they are made up from the format: size and colour
// carry over, the rest stays unset. The link goes to AddFormula directly.
void AddShapeFormula(const MathHome& home, const Node& formula, const Layout::ResolvedFormat& text,
                     Layout::Paragraph& into) {
  RunProperties run;
  // Run properties count in EMU, 12700 to a point: 18 points become 228600.
  run.size = std::llround(Layout::ToPoints(text.size) * kEmuPerPoint);
  run.color = TextColor{text.color};
  // In a shape, only a formula directly inside of oMathPara counts as alone and is set large.
  const bool is_alone = formula.Parent() && formula.Parent()->GetName() == m::el::oMathPara;
  AddFormula(ReadOfficeMath({.home = home, .text = run, .is_alone = is_alone}, formula),
             GetMathText(formula, home.options), text.link, into);
}

}  // namespace qox::OOXML
