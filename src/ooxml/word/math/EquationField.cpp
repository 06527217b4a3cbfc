// EQ fields as formulas
#include <algorithm>

#include "ooxml/word/fields/FieldKinds.h"
#include "ooxml/word/math/EquationText.h"
#include "ooxml/word/math/MathText.h"
#include "ooxml/word/math/OfficeMath.h"

namespace qox::OOXML {

namespace {

using Layout::Alignment;
using Layout::Direction;
using Items = std::vector<EquationItem>;
using math::Row;

// Keeps the grid small, since \co can ask for up to 10000 columns.
constexpr size_t kMostColumns = 64;

// Turns parsed items into a row of parts. Build takes the items in order, Add picks the part for
// each by its switch, and Put appends it with the style of the text. Arguments go through Build
// again, so nested switches become nested parts. `pages` is kept as a reference and has to outlive
// the builder.
class EquationBuilder {
public:
  // `pages` are what the text has marks for. Raised text may have a style of its own.
  EquationBuilder(std::shared_ptr<Layout::Style> style, const std::vector<math::PageText>& pages,
                  std::shared_ptr<Layout::Style> raised = nullptr)
      : m_style(std::move(style)),
        m_raised(std::move(raised)),
        m_pages(pages),
        m_em(std::max(m_style->Get<&Layout::ResolvedFormat::size>(), 1)) {}

  Row Build(const Items& items) const {
    Row row;
    for (const EquationItem& item : items) Add(item, row);
    return row;
  }

private:
  void Add(const EquationItem& item, Row& into) const;
  template <class What>
  void Put(What what, Row& into) const {
    into.push_back({m_style, std::move(what)});
  }
  Row Argument(const EquationItem& item, size_t index) const {
    return index < item.arguments.size() ? Build(item.arguments[index]) : Row();
  }
  // Points as a share of the font size: at 12 points, 3 points are 0.25. The constructor keeps
  // m_em at 1 or more, so this can't divide by zero.
  double Ems(int32_t points) const { return Layout::ToUnits({double(points)}) / double(m_em); }
  math::Grid MakeArray(const EquationItem& item) const;
  math::Brackets MakeBrackets(const EquationItem& item) const;
  math::Raised MakeRaised(const EquationItem& item) const;
  void AddIntegral(const EquationItem& item, Row& into) const;
  void AddList(const EquationItem& item, Row& into) const;

  void AddText(StringRef text, Row& into) const;

  const std::shared_ptr<Layout::Style> m_style, m_raised;
  const std::vector<math::PageText>& m_pages;
  const Layout::Unit m_em;
};

Alignment GetAlignment(const EquationItem& item) {
  return item.Has("al") ? Alignment::begin : item.Has("ar") ? Alignment::end : Alignment::middle;
}

math::Grid EquationBuilder::MakeArray(const EquationItem& item) const {
  // GetNumber compares beginnings, so "co" also meets \col3, can't read "l3" and gives 1; the
  // outer call for "col" then gives 3. For \co3 only the inner call finds a number, and the outer
  // one passes it on.
  const int32_t columns = item.GetNumber("col", item.GetNumber("co", 1, 1), 1);
  math::Grid grid;
  for (const Items& argument : item.arguments) grid.cells.push_back(Build(argument));
  // There are no more columns than arguments: \co5 with three arguments gives three. One column is
  // left when there are no arguments.
  const size_t most = std::clamp<size_t>(item.arguments.size(), 1, kMostColumns);
  grid.columns.resize(std::min(static_cast<size_t>(std::max(columns, 1)), most), GetAlignment(item));
  grid.row_ems = 1.2 + Ems(item.GetNumber("vs", 0, 0));
  grid.column_ems = Ems(item.GetNumber("hs", 0, 0));
  return grid;
}

// Options name the sign on the left, on the right, or both.
math::Brackets EquationBuilder::MakeBrackets(const EquationItem& item) const {
  math::Brackets brackets{{Argument(item, 0)}, "(", ")", ""};
  // The sign is the option right behind \lc, \rc or \bc. It is stepped over below, so that it
  // isn't taken for an option itself.
  for (size_t i = 0; i + 1 < item.options.size(); ++i) {
    const StringRef option = item.options[i];
    const bool is_both = option.EqualsIgnoreCase("bc");
    if (!is_both && !option.EqualsIgnoreCase("lc") && !option.EqualsIgnoreCase("rc")) continue;
    const std::string sign = item.options[++i].ToStdString();
    if (!option.EqualsIgnoreCase("rc")) brackets.opening = sign;
    if (option.EqualsIgnoreCase("rc")) brackets.closing = sign;
    // \bc states one sign for both sides. Four signs have a counterpart, so \bc\{ closes with },
    // while others such as | are repeated.
    if (is_both)
      brackets.closing = sign == "(" ? ")" : sign == "[" ? "]" : sign == "{" ? "}" : sign == "<" ? ">" : sign;
  }
  return brackets;
}

math::Raised EquationBuilder::MakeRaised(const EquationItem& item) const {
  const auto units = [&](StringRef option) {
    return Layout::ToUnits({double(std::max(item.GetNumber(option, 0, 0), 0))});
  };
  const int32_t raise = item.GetNumber("up", item.Has("up") ? 2 : 4, 2);
  const int32_t points = item.GetNumber("do", -raise, 2);
  // The second builder has no raised style of its own, so \s inside of raised text keeps this
  // style.
  Row content = m_raised ? EquationBuilder(m_raised, m_pages).Argument(item, 0) : Argument(item, 0);
  return {std::move(content), Layout::ToUnits({double(-points)}), units("ai"), units("di")};
}

void EquationBuilder::AddIntegral(const EquationItem& item, Row& into) const {
  std::string sign = "\u222B";
  // The last option that names a sign wins. \fc and \vc take the option behind them as the sign
  // and step over it.
  for (size_t i = 0; i < item.options.size(); ++i) {
    const StringRef option = item.options[i];
    if (option.EqualsIgnoreCase("su")) sign = "\u2211";
    if (option.EqualsIgnoreCase("pr")) sign = "\u220F";
    const bool is_named = option.EqualsIgnoreCase("fc") || option.EqualsIgnoreCase("vc");
    if (is_named && i + 1 < item.options.size()) sign = item.options[++i].ToStdString();
  }
  Row base;
  Put(math::Text{std::move(sign)}, base);
  Put(math::Limits{std::move(base), Argument(item, 0), Argument(item, 1)}, into);
  Put(math::Space{Ems(3)}, into);
  Append(Argument(item, 2), into);
}

void EquationBuilder::AddList(const EquationItem& item, Row& into) const {
  for (size_t i = 0; i < item.arguments.size(); ++i) {
    if (i > 0) Put(math::Text{","}, into);
    Append(Argument(item, i), into);
  }
}

// Splits text at the marks that ShowEquation leaves for page fields: a mark, an index into
// m_pages, and the mark again. So "a", mark, 0, mark, "b" gives the text a, the first page text
// and the text b. An index that can't be read or is too large is dropped with its marks.
void EquationBuilder::AddText(StringRef text, Row& into) const {
  while (!text.empty()) {
    const StringRef plain = text.TakeUntilChar(kPageField[0]);
    if (!plain.empty()) Put(math::Text{plain.ToStdString()}, into);
    if (text.empty()) return;
    text.TakeFront(1);
    uint32_t index = 0;
    if (text.TakeUntilChar(kPageField[0]).ParseUInt32(&index) && index < m_pages.size()) Put(m_pages[index], into);
    if (!text.empty()) text.TakeFront(1);
  }
}

void EquationBuilder::Add(const EquationItem& item, Row& into) const {
  const size_t count = item.arguments.size();
  // Switches have names of one character, and the bit makes capitals small, so \F is \f. Text has
  // an empty name and gets to the default case.
  const char name = item.name.size() == 1 ? static_cast<char>(item.name[0] | 0x20) : '\0';
  switch (name) {
    case 'a':
      return Put(MakeArray(item), into);
    case 'b':
      return count == 1 ? Put(MakeBrackets(item), into) : void();
    case 'd':
      // Forwards is positive: \fo10 gives -(-10) = 10 points, \ba10 gives -10. \ba wins when both
      // are there.
      return Put(math::Space{Ems(-item.GetNumber("ba", -item.GetNumber("fo", 0, 0), 0)), item.Has("li")}, into);
    case 'f':
      return count == 2 ? Put(math::Fraction{Argument(item, 0), Argument(item, 1)}, into) : void();
    case 'i':
      return count == 3 ? AddIntegral(item, into) : void();
    case 'l':
      return AddList(item, into);
    case 'o': {
      math::Pile pile{{}, GetAlignment(item)};
      for (const Items& argument : item.arguments) pile.layers.push_back(Build(argument));
      return Put(std::move(pile), into);
    }
    case 'r':
      // With two arguments the degree comes first in the text but second in the part: \r(3,x) is
      // the third root of x.
      if (count == 1) return Put(math::Root{Argument(item, 0), {}}, into);
      return count == 2 ? Put(math::Root{Argument(item, 1), Argument(item, 0)}, into) : void();
    case 's':
      return count > 1 ? Put(MakeArray(item), into) : Put(MakeRaised(item), into);
    case 'x': {
      // Without options the frame has all four sides; with \to alone it has just the top.
      const bool all = item.options.empty();
      const auto has = [&](StringRef side) { return all || item.Has(side); };
      return Put(
          math::Frame{
              .content = Argument(item, 0), .lines = {{has("le"), has("to"), has("ri"), has("bo")}}, .has_room = true},
          into);
    }
    default:
      break;
  }
  std::string text;
  for (const StringRef option : item.options) text += option.View();
  AddText(text, into);
}

// Without the name of the field
StringRef GetEquation(StringRef instruction) {
  StringRef text = instruction.TrimStart(" ");
  text.ConsumePrefixIgnoreCase("eq");
  return text.TrimStart(" ");
}

// Readings above Japanese text begin with switches that all fields have: \* jc2 \* "Font:MS Mincho" \* hps11. Returns
// the size that the last one states in half points, or 0.
uint32_t TakeReadingSize(StringRef& text) {
  uint32_t size = 0;
  // Moves `text` behind these switches, so that ParseEquation doesn't read \* as the start of a
  // switch. Quotes are needed for values with blanks, such as names of fonts.
  while (text.ConsumePrefix("\\*")) {
    text = text.TrimStart(" ");
    const bool is_quoted = text.ConsumePrefix("\"");
    StringRef value = text.TakeUntilChar(is_quoted ? '"' : ' ');
    if (is_quoted) text.ConsumePrefix("\"");
    text = text.TrimStart(" ");
    // Other switches leave the size alone. An unreadable size or one above 2000, which is 1000
    // points, counts as 0, and then there is no style for readings.
    if (value.ConsumePrefixIgnoreCase("hps") && (!value.ParseUInt32(&size) || size > 2000)) size = 0;
  }
  return size;
}

}  // namespace

FieldContent ShowEquation(const FieldCall& call) {
  std::vector<math::PageText> pages;
  // A field with `compute` is replaced by its `otherwise` text at once. The others go into `pages`
  // and leave their index between two marks, where AddText finds it.
  const Layout::Field::Show mark = [&pages](const Layout::Field& field) {
    if (field.compute) return field.otherwise;
    pages.push_back({field.shows, field.format, field.anchor, field.otherwise});
    return kPageField + std::to_string(pages.size() - 1) + kPageField;
  };
  // The parsed items point into this string, so it has to live until Build is done.
  const std::string instruction = FillInnerFields(call.field.instruction, call.field.inner, &mark);
  StringRef text = GetEquation(instruction);
  Layout::ResolvedFormat format = MakeFormat(call.run, FontSlot::ascii);
  // Taken before the size changes below, so that only raised text gets the size of the reading:
  // hps11 is 5.5 points.
  const auto style = call.build.run_styles.Get(format);
  std::shared_ptr<Layout::Style> reading;
  if (const uint32_t size = TakeReadingSize(text)) {
    format.size = Layout::ToUnits({size / 2.});
    reading = call.build.run_styles.Get(format);
  }
  const Items items = ParseEquation(text, call.build.document.settings.list_separator);
  auto formula = std::make_unique<Layout::Formula>(EquationBuilder(style, pages, reading).Build(items));
  // Filled in a second time without `mark`, so that the formula's text has no indexes in it.
  const std::string seen = FillInnerFields(call.field.instruction, call.field.inner);
  formula->text = GetEquation(seen).ToStdString();
  formula->has_page_text = !pages.empty();
  if (formula->parts.empty()) return {};
  return {.element = std::move(formula)};
}

}  // namespace qox::OOXML
