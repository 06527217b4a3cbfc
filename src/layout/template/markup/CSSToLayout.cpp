/*
 * Carries the declarations of a style attribute over to the targets that the caller fills in: a
 * text style, a list level, a table or a cell. ApplyCSS cuts the attribute into names and values,
 * brings them to lower case and offers each to the helpers, which pass over names they don't know.
 * Declarations take effect in their order, so a later one overrides an earlier one and a font size
 * changes what an em means from there on. Values are read by the functions of CSSValues, whose
 * errors end the work.
 */
#include "layout/template/markup/CSSToLayout.h"

#include <algorithm>
#include <optional>

#include "base/core/Ascii.h"
#include "layout/template/TemplateErrors.h"

namespace qox::Layout {
namespace {

constexpr double kMediumBorder = 2.25;  // points

template <class Value>
struct Keyword {
  std::string_view name;
  Value value;
};
// The comparison is exact, so names must come in lower case, as ApplyCSS makes them. Null means
// that the word isn't in the table.
template <class Value, size_t kCount>
const Value* Find(const Keyword<Value> (&keywords)[kCount], StringRef name) {
  const auto found = std::ranges::find(keywords, name.View(), &Keyword<Value>::name);
  return found == std::end(keywords) ? nullptr : &found->value;
}

constexpr Keyword<LineKind> kBorderStyles[] = {
    {"solid", LineKind::plain},   {"double", LineKind::two},     {"dashed", LineKind::dashes},
    {"dotted", LineKind::dots},   {"inset", LineKind::raised},   {"groove", LineKind::raised},
    {"ridge", LineKind::lowered}, {"outset", LineKind::lowered},
};
constexpr Keyword<double> kBorderWidths[] = {{"thin", 0.75}, {"medium", kMediumBorder}, {"thick", 3.75}};
constexpr Keyword<Underline> kUnderlines[] = {
    {"double", Underline::two}, {"dotted", Underline::dots}, {"dashed", Underline::dashes}, {"wavy", Underline::wave}};
constexpr Keyword<const char*> kBullets[] = {{"disc", "•"}, {"circle", "◦"}, {"square", "▪"}};
constexpr Keyword<NumberFormat> kNumberings[] = {
    {"decimal-leading-zero", NumberFormat::decimal_zero}, {"upper-alpha", NumberFormat::upper_letter},
    {"upper-latin", NumberFormat::upper_letter},          {"upper-roman", NumberFormat::upper_roman},
    {"lower-alpha", NumberFormat::lower_letter},          {"lower-latin", NumberFormat::lower_letter},
    {"lower-roman", NumberFormat::lower_roman},
};

// What stands in the quotes that the value begins with; the value itself without them.
StringRef Unquote(StringRef value) {
  // With `"Open Sans", serif` this gives Open Sans; a list that begins without a quote comes back
  // whole.
  const char quote = value.Front();
  if (quote != '"' && quote != '\'') return value;
  value.TakeFront(1);
  return value.TakeUntilChar(quote);
}

// In the shorthand for borders a word that is no colour may still be a width, so the error becomes
// an empty result here.
std::optional<uint32_t> FindColor(StringRef value) {
  try {
    return ReadCSSColor(value);
  } catch (const TemplateException&) {
    return std::nullopt;
  }
}

double ReadBorderWidth(StringRef value, const CSSBases& bases) {
  const double* width = Find(kBorderWidths, value);
  return width ? *width : ReadCSSLength(value, bases);
}

// "border", one of its sides, or its width, style or colour
void ApplyCSSBorder(StringRef name, StringRef value, const CSSBases& bases, BoxBorder& border) {
  // The order must be that of `border.of`, because the position found here picks the line to
  // change.
  constexpr std::string_view kSides[] = {"-left", "-top", "-right", "-bottom"};
  name.ConsumePrefix("border");
  // The test also cuts off the side that it finds: "border-left-width" becomes "-left-width" and
  // then "-width". For plain "border" no side matches and the name ends up empty.
  const auto side = std::ranges::find_if(kSides, [&](std::string_view one) { return name.ConsumePrefix(one); });
  const bool is_known =
      name.empty() || name.StartsWith("-width") || name.StartsWith("-color") || name.StartsWith("-style");
  if (!is_known) return;  // such as border-collapse, whose values are no lengths
  // Changes the line of the side that was named, or all four when there was none.
  const auto set = [&](auto change) {
    for (size_t i = 0; i < border.of.size(); ++i)
      if (side == std::end(kSides) || side == kSides + i) change(border.of[i]);
  };
  const auto set_width = [&](double points) {
    set([&](Border& line) {
      line.thickness = ToUnits({points});
      // A width alone must give a visible line, so one without a colour becomes opaque black. A
      // colour set before is kept.
      if (!line.color) line.color = 0xFF000000;
    });
  };
  const auto set_style = [&](LineKind kind) { set([&](Border& line) { line.kind = kind; }); };
  const auto set_color = [&](uint32_t color) { set([&](Border& line) { line.color = color; }); };

  const std::string_view text = value.View();
  // Looked for anywhere in the value, and before the kinds of property are told apart, so
  // "border-style: none" and "1px none red" both set the width to 0 and change nothing but that.
  if (text.find("none") != text.npos || text.find("hidden") != text.npos) return set_width(0);
  if (name.StartsWith("-width")) return set_width(ReadBorderWidth(value, bases));
  if (name.StartsWith("-color")) return set_color(ReadCSSColor(value));
  if (name.StartsWith("-style")) {
    if (const LineKind* kind = Find(kBorderStyles, value)) set_style(*kind);
    return;
  }
  // The shorthand starts again from no line: "border: red" sets a colour but stays at width 0, as
  // neither a style nor a width follows.
  set_width(0);
  bool has_width = false;
  // The words may come in any order. In "solid 1px", "solid" first sets the medium 2.25 points and
  // "1px" then replaces them with 0.75; in "1px solid", `has_width` keeps the 0.75.
  for (auto [word, rest] = value.NextToken(kCSSWhiteSpace); !word.empty();
       std::tie(word, rest) = rest.NextToken(kCSSWhiteSpace)) {
    if (const LineKind* kind = Find(kBorderStyles, word)) {
      set_style(*kind);
      if (!has_width) set_width(kMediumBorder);
    } else if (const auto color = FindColor(word)) {
      set_color(*color);
    } else {
      // What is neither a style nor a colour has to be a width, or reading it raises an error.
      set_width(ReadBorderWidth(word, bases));
      has_width = true;
    }
  }
}

// "underline", a colour and a style, in this order; or "line-through"
void ApplyCSSTextDecoration(StringRef value, Style& text) {
  // Both lines are set anew each time, so "none" takes away an underline or strike that came from
  // outside. In "underline red wavy" the second word must be the colour; the style is looked at
  // only behind it.
  const auto [line, behind_line] = value.NextToken(kCSSWhiteSpace);
  text.SetFlags(e_strike, line == "line-through");
  text.Set<&ResolvedFormat::underline>(line == "underline" ? Underline::plain : Underline::none);
  const auto [color, behind_color] = behind_line.NextToken(kCSSWhiteSpace);
  if (line != "underline" || color.empty()) return;
  text.Set<&ResolvedFormat::underline_color>(ReadCSSColor(color));
  if (const Underline* style = Find(kUnderlines, behind_color.NextToken(kCSSWhiteSpace).first))
    text.Set<&ResolvedFormat::underline>(*style);
}

// "none" leaves the marker empty. A known bullet or a quoted string is shown as it is, with -1 in
// place of a level number. Other names make the list numbered, and one that isn't in the table,
// "decimal" among them, counts in decimal.
void ReadCSSListStyleType(StringRef value, ListLevel& level, int32_t number) {
  level.marker.clear();
  if (value == "none") return;
  const char* const* bullet = Find(kBullets, value);
  level.is_numbered = !bullet && value.Front() != '"' && value.Front() != '\'';
  if (level.is_numbered) {
    const NumberFormat* format = Find(kNumberings, value);
    level.format = format ? *format : NumberFormat::decimal;
    level.marker = {{number, "."}};
  } else {
    level.marker = {{-1, bullet ? *bullet : Unquote(value).ToStdString()}};
  }
}

// Just one target takes the colour, the cell before the table and the table before the text, so
// text in a coloured cell gets no background of its own from the same declaration.
void SetBackground(uint32_t color, const CSSTargets& targets) {
  if (targets.cell)
    targets.cell->background = color;
  else if (targets.table)
    targets.table->background = color;
  else if (targets.text)
    targets.text->Set<&ResolvedFormat::background>(color);
}

void ApplyToText(StringRef name, StringRef value, Style& text, CSSBases& bases) {
  if (name == "font-size") {
    // `bases` belongs to the caller and is changed for the declarations that follow. With an em of
    // 10 points, "font-size: 2em; width: 3em" gives a font of 20 points and a width of 60.
    bases.em = ReadCSSLength(value, bases);
    text.Set<&ResolvedFormat::size>(ToUnits({bases.em}));
  } else if (name == "font-family") {
    text.Set<&ResolvedFormat::font>(Unquote(value).ToStdString());
  } else if (name == "font-weight") {
    // Other values clear the flag, so that "normal" undoes what an outer element set; the same
    // goes for italics.
    text.SetFlags(e_bold, value == "bold");
  } else if (name == "font-style") {
    text.SetFlags(e_italic, value == "italic" || value == "oblique");
  } else if (name == "color") {
    text.Set<&ResolvedFormat::color>(ReadCSSColor(value));
  } else if (name == "text-decoration") {
    ApplyCSSTextDecoration(value, text);
  }
}

// Needs a table or a cell; when both are there, the cell takes the declaration.
void ApplyToTable(StringRef name, StringRef value, const CSSTargets& targets, const CSSBases& bases) {
  if (name == "width")
    (targets.cell ? targets.cell->width : targets.table->width) = ReadCSSWidth(value, bases);
  else if (name.StartsWith("border"))
    ApplyCSSBorder(name, value, bases, targets.cell ? targets.cell->border.Own() : targets.table->border);
}

}  // namespace

void ApplyCSS(StringRef declarations, const CSSTargets& targets, CSSBases bases) {
  // The style of the level's marker gets the text declarations first. This inner call has no
  // level, so it goes no deeper, and `bases` is passed by value, so a font size in em isn't
  // multiplied twice.
  if (targets.level && targets.level->style) ApplyCSS(declarations, {.text = targets.level->style.get()}, bases);
  for (const StringRef declaration : declarations.Split(';')) {
    const auto [raw_name, raw_value] = declaration.SplitAtChar(':');
    const std::string name = ToLower(raw_name.Trim(kCSSWhiteSpace).ToStdString());
    std::string value = raw_value.Trim(kCSSWhiteSpace).ToStdString();
    // The name of a font keeps its case; other values are compared with keywords in lower case.
    if (name != "font-family") value = ToLower(std::move(value));
    // A second colon mostly means a forgotten semicolon: "color: red width: 5px" leaves "red
    // width: 5px" as the value.
    if (value.find(':') != value.npos) FailTemplate("CSS parse error: '" + value + "'");
    if (name == "background" || name == "background-color")
      SetBackground(ReadCSSColor(value), targets);
    else if ((name == "list-style" || name == "list-style-type") && targets.level)
      ReadCSSListStyleType(value, *targets.level, targets.level_number);
    if (targets.text) ApplyToText(name, value, *targets.text, bases);
    if (targets.cell || targets.table) ApplyToTable(name, value, targets, bases);
  }
}

}  // namespace qox::Layout
