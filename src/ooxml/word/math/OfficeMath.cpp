#include "ooxml/word/math/OfficeMath.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/m.h"
#include "layout/paginate/text/MathLetters.h"
#include "ooxml/drawing/text/FlowDmlRunProperties.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/format/TrackedChanges.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace m = XML::m;
namespace tok = XML::tok;
using Layout::Alignment;
using Layout::Direction;
using math::Row;
using XML::Node;

constexpr const char* kFont = "Cambria Math";
constexpr int kDeepest = 50;  // what lies deeper is text only
constexpr size_t kMostColumns = 64;
constexpr double kWidestGap = 50;          // in font sizes
constexpr XML::Emu kOldSize = 11 * 12700;  // of all formulas, up to Word 2010

struct Context {
  int script_level = 0;
  int depth = 0;
  bool is_alone = false;
  bool is_aligned = false;       // in a row of an equation array
  const Node* change = nullptr;  // tracked

  Context Script() const {
    Context script = *this;
    script.script_level = std::min(script_level + 1, 2);
    return script;
  }
  Context Inner() const {
    Context inner = *this;
    inner.is_aligned = false;
    ++inner.depth;
    return inner;
  }
};

bool IsSwitchedOn(const Node* properties, XML::Name name) {
  const Node* flag = properties ? properties->Child(name) : nullptr;
  return flag && flag->Get(m::OnOff::val).value_or(true);
}

std::optional<XML::Token> GetToken(const Node* properties, XML::Name name) {
  const Node* value = properties ? properties->Child(name) : nullptr;
  return value ? value->Get(m::Style::val) : std::nullopt;
}

std::string GetSign(const Node* properties, XML::Name name, const char* otherwise) {
  const Node* sign = properties ? properties->Child(name) : nullptr;
  const auto value = sign ? sign->Get(m::Char::val) : std::nullopt;
  return value ? value->ToStdString() : otherwise;
}

void AddAllText(const Node& node, const OfficeOptions& options, std::string& text) {
  for (XML::Walk walk(node); const Node* child = walk.Next();) {
    if (child->GetName() == m::el::t)
      text += child->Text().View();
    else if (options.shows_changes || !IsRemoval(child->GetName()))
      AddAllText(*child, options, text);
  }
}

// In Word's own text these are w:rPr, in that of shapes a:rPr.
const Node* FindFormat(const Node& node) {
  const Node* format = node.Child(w::el::rPr);
  return format ? format : node.Child(XML::a::el::rPr);
}

void TakeFromShape(const Node& properties, const WordDocument& document, RunProperties& run) {
  const FlowDmlRunProperties given = ReadTextProperties(properties, nullptr);
  if (given.size) run.size = *given.size * kEmuPerPoint / 100;
  const ColorContext colors{document.theme, document.context.colors.names, {}};
  if (given.fill) run.color = TextColor{MakeTextFormat(given, ScriptClass::latin, colors).color};
}

class MathReader {
public:
  explicit MathReader(const MathPlace& place) : m_place(place), m_base(place.text) {
    m_base.ascii = m_base.high_ansi = StringRef(kFont);
    m_base.bold = m_base.italic = m_base.strike = m_base.right_to_left = m_base.is_complex = false;
    m_base.underline.reset();
    m_base.place.reset();
    if (place.build.document.settings.mode < 15) m_base.size = kOldSize;
  }

  Row Read(const Node* element, const Context& context);

  std::vector<std::unique_ptr<Layout::Field>> fields;  // see MathContent
  bool has_page_text = false;

private:
  using Reader = void (MathReader::*)(const Node&, const Context&, Row&);
  static Reader FindReader(XML::Name name);

  void ReadItem(const Node& item, const Context& context, Row& into);
  void ReadRun(const Node& run, const Context& context, Row& into);
  void ReadText(const Node& run, const Layout::ResolvedFormat& format, const MathLook& look, const Context& context,
                Row& into);
  void AddField(FieldContent shown, const Layout::ResolvedFormat& format, const MathLook& look, bool is_inner,
                Row& into);
  void ReadBox(const Node& box, const Context& context, Row& into);
  void ReadChange(const Node& change, const Context& context, Row& into);
  void ReadFraction(const Node& fraction, const Context& context, Row& into);
  void ReadRoot(const Node& root, const Context& context, Row& into);
  void ReadBrackets(const Node& brackets, const Context& context, Row& into);
  void ReadOperator(const Node& nary, const Context& context, Row& into);
  void ReadScripts(const Node& scripts, const Context& context, Row& into);
  void ReadLimit(const Node& limit, const Context& context, Row& into);
  void ReadAccent(const Node& accent, const Context& context, Row& into);
  void ReadBar(const Node& bar, const Context& context, Row& into);
  void ReadFrame(const Node& frame, const Context& context, Row& into);
  void ReadCover(const Node& cover, const Context& context, Row& into);
  void ReadMatrix(const Node& matrix, const Context& context, Row& into);
  void ReadEquations(const Node& equations, const Context& context, Row& into);
  void ReadFunction(const Node& function, const Context& context, Row& into);
  void ReadPhantom(const Node& phantom, const Context& context, Row& into);

  Layout::ResolvedFormat MakeFormat(const Node* properties, const Context& context) const;
  template <class What>
  void Add(const Node* properties, const Context& context, What what, Row& into) {
    const Node* control = properties ? properties->Child(m::el::ctrlPr) : nullptr;
    const Node* run = control ? FindFormat(*control) : nullptr;
    auto format = MakeFormat(run, context);
    format.flags &= ~uint32_t{Layout::e_bold | Layout::e_italic};
    into.push_back({m_place.build.run_styles.Get(format), std::move(what)});
  }

  const MathPlace& m_place;
  RunProperties m_base;
};

Layout::ResolvedFormat MathReader::MakeFormat(const Node* properties, const Context& context) const {
  RunProperties run = m_base;
  if (properties && properties->GetName() == XML::a::el::rPr)
    TakeFromShape(*properties, m_place.build.document, run);
  else if (properties)
    Overlay(run, ReadRunProperties(*properties, m_place.build.document.context));
  run.place.reset();
  if (context.change && m_place.build.document.options.shows_changes)
    ShowChange(m_place.build.Part<Authors>(), *context.change, run);
  Layout::ResolvedFormat format = OOXML::MakeFormat(run, FontSlot::ascii, m_place.paper);
  constexpr double kScales[] = {1, 0.8, 0.7};
  format.size = static_cast<Layout::Unit>(std::lround(format.size * kScales[context.script_level]));
  return format;
}

Row MathReader::Read(const Node* element, const Context& context) {
  Row row;
  if (!element) return row;
  Context own = context;
  if (context.depth >= kDeepest) {
    AddMathText(GetMathText(*element, m_place.build.document.options), MakeFormat(nullptr, own), {},
                m_place.build.run_styles, row);
    return row;
  }
  for (XML::Walk walk(*element); const Node* item = walk.Next();) {
    if (item->GetName() == m::el::argPr) {
      const Node* size = item->Child(m::el::argSz);
      const int32_t value = size ? size->Get(m::Integer2::val).value_or(0) : 0;
      own.script_level = value == -1 || value == -2 ? -value : 0;
    } else {
      ReadItem(*item, own, row);
    }
  }
  return row;
}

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
void MathReader::ReadItem(const Node& item, const Context& context, Row& into) {
  const XML::Name name = item.GetName();
  if (name == m::el::ctrlPr || name == m::el::boxPr) return;
  if (const Reader reader = FindReader(name)) return (this->*reader)(item, context, into);
  ReadBox(item, context, into);
}

void MathReader::ReadBox(const Node& box, const Context& context, Row& into) {
  Context inner = context;
  ++inner.depth;
  for (math::Part& part : Read(&box, inner)) into.push_back(std::move(part));
}

void MathReader::ReadChange(const Node& change, const Context& context, Row& into) {
  if (IsRemoval(change.GetName()) && !m_place.build.document.options.shows_changes) return;
  Context changed = context;
  changed.change = &change;
  ReadBox(change, changed, into);
}

MathLook ReadLook(const Node* properties) {
  constexpr TokenRow<uint8_t> kAlphabets[] = {{tok::roman, 0},
                                              {tok::sans_serif, uint8_t(Layout::MathAlphabet::sans_serif)},
                                              {tok::monospace, uint8_t(Layout::MathAlphabet::monospace)},
                                              {tok::double_struck, uint8_t(Layout::MathAlphabet::double_struck)},
                                              {tok::fraktur, uint8_t(Layout::MathAlphabet::fraktur)},
                                              {tok::script, uint8_t(Layout::MathAlphabet::script)}};
  const auto style = GetToken(properties, m::el::sty);
  return {.is_bold = style == tok::b || style == tok::bi,
          .is_italic = !style || style == tok::i || style == tok::bi,
          .alphabet = Map(kAlphabets, GetToken(properties, m::el::scr), 0),
          .is_normal_text = IsSwitchedOn(properties, m::el::nor),
          .has_operators = !IsSwitchedOn(properties, m::el::lit)};
}

void MathReader::ReadRun(const Node& run, const Context& context, Row& into) {
  const Node* properties = run.Child(m::el::rPr);
  const Node* own = FindFormat(run);
  const Node* hides = own ? own->Child(w::el::vanish) : nullptr;
  if (hides && IsOn(*hides) && !m_place.build.document.options.shows_hidden_text) return;
  const Layout::ResolvedFormat format = MakeFormat(own, context);
  MathLook look = ReadLook(properties);
  look.is_normal_text |= run.GetName() == w::el::r;
  const auto add_mark = [&](const char* mark) {
    into.push_back({m_place.build.run_styles.Get(format), math::Text{mark}});
  };
  if (properties && properties->Child(m::el::brk) && context.depth == 0) add_mark(kLineEnd);
  if (context.is_aligned && IsSwitchedOn(properties, m::el::aln)) add_mark(kAlignmentPoint);
  ReadText(run, format, look, context, into);
}

// New and removed letters stand in a mark inside of their run, which has the format there.
void MathReader::ReadText(const Node& run, const Layout::ResolvedFormat& format, const MathLook& look,
                          const Context& context, Row& into) {
  constexpr TokenRow<const char*> kBreaks[] = {{tok::page, kPageEnd}, {tok::column, kColumnEnd}};
  RunStyles& styles = m_place.build.run_styles;
  for (XML::Walk walk(run); const Node* child = walk.Next();) {
    const XML::Name name = child->GetName();
    if (IsChange(name)) {
      if (IsRemoval(name) && !m_place.build.document.options.shows_changes) continue;
      Context changed = context;
      changed.change = child;
      ReadText(*child, MakeFormat(FindFormat(*child), changed), look, changed, into);
      continue;
    }
    FieldContent shown;
    if (m_place.take_for_field(*child, shown))
      AddField(std::move(shown), format, look, context.depth > 0, into);
    else if (name == m::el::t || name == w::el::t || name == w::el::delText)
      AddMathText(child->Text(), format, look, styles, into);
    else if (name == w::el::br && context.depth == 0)
      into.push_back({styles.Get(format), math::Text{Map(kBreaks, child->Get(w::Br::type), kLineEnd)}});
  }
}

void MathReader::AddField(FieldContent shown, const Layout::ResolvedFormat& format, const MathLook& look, bool is_inner,
                          Row& into) {
  RunStyles& styles = m_place.build.run_styles;
  if (auto* formula = Layout::As<Layout::Formula>(shown.element.get())) {
    std::ranges::move(formula->parts, std::back_inserter(into));
    has_page_text |= formula->has_page_text;
  } else if (shown.page && !is_inner) {
    fields.push_back(std::make_unique<Layout::Field>(MakeField(*shown.page, styles.Get(format))));
    into.push_back({styles.Get(format), math::Text{kPageField}});
  } else if (shown.page && !shown.page->compute) {
    const PageField& page = *shown.page;
    has_page_text = true;
    into.push_back({styles.Get(format), math::PageText{page.shows, page.format, page.anchor, page.otherwise}});
  } else {
    AddMathText(shown.page ? shown.page->otherwise : shown.text, format, look, styles, into);
  }
}

void MathReader::ReadFraction(const Node& node, const Context& context, Row& into) {
  const Node *properties = node.Child(m::el::fPr), *above = node.Child(m::el::num), *below = node.Child(m::el::den);
  const auto type = GetToken(properties, m::el::type);
  const Context inner = context.Inner();
  if (type == tok::lin) {
    for (math::Part& part : Read(above, inner)) into.push_back(std::move(part));
    Add(properties, context, math::Text{"/"}, into);
    for (math::Part& part : Read(below, inner)) into.push_back(std::move(part));
    return;
  }
  const bool is_skewed = type == tok::skw;
  const Context part = is_skewed || context.is_alone ? inner : inner.Script();
  Add(properties, context, math::Fraction{Read(above, part), Read(below, part), type != tok::noBar, is_skewed}, into);
}

void MathReader::ReadRoot(const Node& node, const Context& context, Row& into) {
  const Node* properties = node.Child(m::el::radPr);
  const bool has_degree = !IsSwitchedOn(properties, m::el::degHide);
  const Context inner = context.Inner();
  Add(properties, context,
      math::Root{Read(node.Child(m::el::e), inner),
                 has_degree ? Read(node.Child(m::el::deg), inner.Script().Script()) : Row()},
      into);
}

void MathReader::ReadBrackets(const Node& node, const Context& context, Row& into) {
  const Node* properties = node.Child(m::el::dPr);
  math::Brackets brackets{{},
                          GetSign(properties, m::el::begChr, "("),
                          GetSign(properties, m::el::endChr, ")"),
                          GetSign(properties, m::el::sepChr, "|")};
  for (XML::Walk walk(node); const Node* part = walk.Next();)
    if (part->GetName() == m::el::e) brackets.parts.push_back(Read(part, context.Inner()));
  Add(properties, context, std::move(brackets), into);
}

void MathReader::ReadOperator(const Node& node, const Context& context, Row& into) {
  const Node* properties = node.Child(m::el::naryPr);
  const bool is_large = context.is_alone && context.script_level == 0;
  const Context inner = context.Inner();
  const Context script = inner.Script();
  const auto read = [&](XML::Name name, XML::Name hides) {
    return IsSwitchedOn(properties, hides) ? Row() : Read(node.Child(name), script);
  };
  Row base, below = read(m::el::sub, m::el::subHide), above = read(m::el::sup, m::el::supHide);
  Add(properties, context, math::Text{GetSign(properties, m::el::chr, "\u222B"), is_large}, base);
  if (is_large && GetToken(properties, m::el::limLoc) != tok::subSup)
    Add(properties, context, math::Limits{std::move(base), std::move(below), std::move(above)}, into);
  else
    Add(properties, context, math::Scripts{std::move(base), std::move(below), std::move(above)}, into);
  Add(properties, context, math::Space{0.15}, into);
  for (math::Part& part : Read(node.Child(m::el::e), inner)) into.push_back(std::move(part));
}

void MathReader::ReadScripts(const Node& node, const Context& context, Row& into) {
  const Node* properties = nullptr;
  for (const XML::Name name : {m::el::sSubPr, m::el::sSupPr, m::el::sSubSupPr, m::el::sPrePr})
    if (const Node* found = node.Child(name)) properties = found;
  const Context inner = context.Inner();
  Add(properties, context,
      math::Scripts{Read(node.Child(m::el::e), inner), Read(node.Child(m::el::sub), inner.Script()),
                    Read(node.Child(m::el::sup), inner.Script()), node.GetName() == m::el::sPre},
      into);
}

void MathReader::ReadLimit(const Node& node, const Context& context, Row& into) {
  const bool is_below = node.GetName() == m::el::limLow;
  const Context inner = context.Inner();
  math::Limits limits{Read(node.Child(m::el::e), inner), {}, {}};
  (is_below ? limits.below : limits.above) = Read(node.Child(m::el::lim), inner.Script());
  Add(node.Child(is_below ? m::el::limLowPr : m::el::limUppPr), context, std::move(limits), into);
}

void MathReader::ReadAccent(const Node& node, const Context& context, Row& into) {
  const Node* properties = node.Child(m::el::accPr);
  Add(properties, context,
      math::Accent{Read(node.Child(m::el::e), context.Inner()), GetSign(properties, m::el::chr, "\u0302")}, into);
}

void MathReader::ReadBar(const Node& node, const Context& context, Row& into) {
  const Node* properties = node.Child(m::el::barPr);
  math::Frame frame{Read(node.Child(m::el::e), context.Inner()), {}};
  frame.lines[GetToken(properties, m::el::pos) == tok::top ? Direction::up : Direction::down] = true;
  Add(properties, context, std::move(frame), into);
}

void MathReader::ReadFrame(const Node& node, const Context& context, Row& into) {
  const Node* properties = node.Child(m::el::borderBoxPr);
  const auto shows = [&](XML::Name hides) { return !IsSwitchedOn(properties, hides); };
  Add(properties, context,
      math::Frame{
          .content = Read(node.Child(m::el::e), context.Inner()),
          .lines = {{shows(m::el::hideLeft), shows(m::el::hideTop), shows(m::el::hideRight), shows(m::el::hideBot)}},
          .has_room = true,
          .rises = IsSwitchedOn(properties, m::el::strikeBLTR),
          .falls = IsSwitchedOn(properties, m::el::strikeTLBR)},
      into);
}

void MathReader::ReadCover(const Node& node, const Context& context, Row& into) {
  const Node* properties = node.Child(m::el::groupChrPr);
  const bool is_above = GetToken(properties, m::el::pos) == tok::top;
  std::string sign = GetSign(properties, m::el::chr, "");
  if (sign.empty()) sign = is_above ? "\u23DE" : "\u23DF";
  Add(properties, context, math::Cover{Read(node.Child(m::el::e), context.Inner()), std::move(sign), is_above}, into);
}

Alignment GetDown(const Node* properties) {
  const auto place = GetToken(properties, m::el::baseJc);
  if (place == tok::top) return Alignment::begin;
  return place == tok::bottom || place == tok::bot ? Alignment::end : Alignment::middle;
}

// The rules are: single, one and a half, double, exactly in twentieths of a point, in half ems.
double GetDistance(const Node* properties, XML::Name rule_name, XML::Name name, double single, double em) {
  const Node *rule = properties ? properties->Child(rule_name) : nullptr,
             *distance = properties ? properties->Child(name) : nullptr;
  const double value = distance ? distance->Get(m::UnSignedInteger::val).value_or(0) : 0;
  switch (rule ? rule->Get(m::SpacingRule::val).value_or(0) : 0) {
    case 1:
      return single * 1.5;
    case 2:
      return single * 2;
    case 3:
      return std::min(value * 0.05 / em, kWidestGap);
    case 4:
      return std::min(value * 0.5, kWidestGap);
    default:
      return single;
  }
}

std::vector<Alignment> ReadColumns(const Node* properties) {
  std::vector<Alignment> columns;
  const Node* list = properties ? properties->Child(m::el::mcs) : nullptr;
  if (!list) return columns;
  for (XML::Walk walk(*list); const Node* column = walk.Next();) {
    const Node* own = column->Child(m::el::mcPr);
    const Node* count = own ? own->Child(m::el::count) : nullptr;
    const auto place = GetToken(own, m::el::mcJc);
    const int32_t more = count ? count->Get(m::Integer255::val).value_or(1) : 1;
    columns.resize(std::min(kMostColumns, columns.size() + static_cast<size_t>(std::max(more, 0))),
                   place == tok::left    ? Alignment::begin
                   : place == tok::right ? Alignment::end
                                         : Alignment::middle);
  }
  return columns;
}

// Rows with too few cells get empty ones.
math::Grid MakeGrid(std::vector<std::vector<Row>> rows, std::vector<Alignment> columns) {
  size_t count = columns.size();
  for (const auto& row : rows) count = std::max(count, std::min(row.size(), kMostColumns));
  columns.resize(count, Alignment::middle);
  math::Grid grid{{}, std::move(columns)};
  for (auto& row : rows) {
    row.resize(count);
    std::ranges::move(row, std::back_inserter(grid.cells));
  }
  return grid;
}

void MathReader::ReadMatrix(const Node& node, const Context& context, Row& into) {
  const Node* properties = node.Child(m::el::mPr);
  std::vector<std::vector<Row>> rows;
  for (XML::Walk walk(node); const Node* row = walk.Next();) {
    if (row->GetName() != m::el::mr) continue;
    rows.emplace_back();
    for (XML::Walk cells(*row); const Node* cell = cells.Next();)
      if (cell->GetName() == m::el::e) rows.back().push_back(Read(cell, context.Inner()));
  }
  math::Grid grid = MakeGrid(std::move(rows), ReadColumns(properties));
  const double em = std::max(Layout::ToPoints(MakeFormat(nullptr, context).size), 1.0);
  grid.down = GetDown(properties);
  grid.row_ems = GetDistance(properties, m::el::rSpRule, m::el::rSp, 1.2, em);
  grid.column_ems = GetDistance(properties, m::el::cGpRule, m::el::cGp, 1, em);
  Add(properties, context, std::move(grid), into);
}

// At every second alignment point the rows have a gap, at the others they are joined.
std::vector<Row> SplitAtPoints(Row row) {
  std::vector<Row> cells(1);
  for (math::Part& part : row) {
    const auto* text = std::get_if<math::Text>(&part.what);
    if (!text || text->text != kAlignmentPoint) {
      cells.back().push_back(std::move(part));
      continue;
    }
    const bool has_gap = cells.size() % 2 == 0;
    if (has_gap) cells.back().push_back({part.style, math::Space{1}});
    cells.emplace_back();
    if (!has_gap) cells.back().push_back({part.style, math::Space()});  // so that an operator keeps its space
  }
  return cells;
}

void MathReader::ReadEquations(const Node& node, const Context& context, Row& into) {
  const Node* properties = node.Child(m::el::eqArrPr);
  Context inner = context.Inner();
  inner.is_aligned = true;
  std::vector<std::vector<Row>> rows;
  size_t most = 1;
  for (XML::Walk walk(node); const Node* row = walk.Next();) {
    if (row->GetName() != m::el::e) continue;
    rows.push_back(SplitAtPoints(Read(row, inner)));
    most = std::max(most, rows.back().size());
  }
  std::vector<Alignment> columns(std::min(most, kMostColumns), most > 1 ? Alignment::end : Alignment::middle);
  for (size_t i = 1; i < columns.size(); i += 2) columns[i] = Alignment::begin;
  math::Grid grid = MakeGrid(std::move(rows), std::move(columns));
  const double em = std::max(Layout::ToPoints(MakeFormat(nullptr, context).size), 1.0);
  grid.down = GetDown(properties);
  grid.row_ems = GetDistance(properties, m::el::rSpRule, m::el::rSp, 1.2, em);
  grid.column_ems = 0;
  Add(properties, context, std::move(grid), into);
}

void MathReader::ReadFunction(const Node& node, const Context& context, Row& into) {
  const Node* properties = node.Child(m::el::funcPr);
  const Context inner = context.Inner();
  Add(properties, context, math::Space{into.empty() ? 0 : 0.2}, into);
  for (math::Part& part : Read(node.Child(m::el::fName), inner)) into.push_back(std::move(part));
  Add(properties, context, math::Space{0.2}, into);
  for (math::Part& part : Read(node.Child(m::el::e), inner)) into.push_back(std::move(part));
}

void MathReader::ReadPhantom(const Node& node, const Context& context, Row& into) {
  const Node* properties = node.Child(m::el::phantPr);
  const Node* show = properties ? properties->Child(m::el::show) : nullptr;
  Add(properties, context,
      math::Phantom{.content = Read(node.Child(m::el::e), context.Inner()),
                    .is_seen = !show || IsSwitchedOn(properties, m::el::show),
                    .has_width = !IsSwitchedOn(properties, m::el::zeroWid),
                    .has_ascent = !IsSwitchedOn(properties, m::el::zeroAsc),
                    .has_descent = !IsSwitchedOn(properties, m::el::zeroDesc)},
      into);
}

enum class Found : uint8_t { nothing, formula, text };

Found LookFor(const Node& parent, const Node*& formulas) {
  Found found = Found::nothing;
  for (XML::Walk walk(parent); const Node* child = walk.Next();) {
    const XML::Name name = child->GetName();
    if (name == m::el::oMath || name == m::el::oMathPara) {
      found = Found::formula;
      if (name == m::el::oMathPara) formulas = child;
    } else if (name == w::el::r) {
      for (XML::Walk run(*child); const Node* content = run.Next();)
        if (content->GetName() != w::el::rPr && (content->GetName() != w::el::t || !content->Text().empty()))
          return Found::text;
    } else if (name == w::el::hyperlink || name == w::el::fldSimple || name == w::el::ins) {
      const Found inner = LookFor(*child, formulas);
      if (inner == Found::text) return inner;
      found = std::max(found, inner);
    }
  }
  return found;
}

}  // namespace

std::string GetMathText(const Node& formula, const OfficeOptions& options) {
  std::string text;
  AddAllText(formula, options, text);
  return text;
}

MathContent ReadOfficeMath(const MathPlace& place, const Node& formula) {
  MathReader reader(place);
  Row row = reader.Read(&formula, {.is_alone = place.is_alone, .change = place.change});
  return {std::move(row), std::move(reader.fields), reader.has_page_text};
}

std::optional<Layout::Justification> FindFormulaPlace(const Node& paragraph) {
  const Node* formulas = nullptr;
  if (LookFor(paragraph, formulas) != Found::formula) return {};
  const auto place = GetToken(formulas ? formulas->Child(m::el::oMathParaPr) : nullptr, m::el::jc);
  return place == tok::left    ? Layout::Justification::start
         : place == tok::right ? Layout::Justification::end
                               : Layout::Justification::center;
}

}  // namespace qox::OOXML
