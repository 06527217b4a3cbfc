// Which values a section takes, and its colour: by what its code states in brackets, or by its place.
#include <algorithm>
#include <utility>

#include "base/format/DataFormatterProgram.h"

namespace qox::Common::FormatCode {
namespace {

// Opaque colours: the top byte is FF in each, then red, green and blue.
constexpr std::pair<const char*, uint32_t> kColors[] = {
    {"red", 0xFFFF0000},     {"green", 0xFF00FF00},  {"white", 0xFFFFFFFF}, {"blue", 0xFF0000FF},
    {"magenta", 0xFFFF00FF}, {"yellow", 0xFFFFFF00}, {"cyan", 0xFF00FFFF},  {"black", 0xFF000000}};

// The longer ones first.
constexpr std::pair<const char*, Condition::Comparison> kComparisons[] = {
    {">=", Condition::kGreaterOrEqual}, {"<=", Condition::kLessOrEqual}, {"<>", Condition::kNotEqual},
    {">", Condition::kGreater},         {"<", Condition::kLess},         {"=", Condition::kEqual}};

// The whole token must be the name, and the first colour of a section stands: a second one finds
// `color` set and changes nothing.
void ReadColor(StringRef token, std::optional<uint32_t>& color) {
  for (const auto& [name, value] : kColors) {
    if (!color && token.EqualsIgnoreCase(name)) color = value;
  }
}

// The limit's decimals may stand behind a point or the locale's own separator.
void ReadCondition(StringRef token, StringRef separator, Condition& condition) {
  // The search takes the first entry that fits. Were ">" tried before ">=", ">=5" would leave
  // "=5", which is no number, and the condition would be lost.
  const auto comparison = std::find_if(std::begin(kComparisons), std::end(kComparisons),
                                       [&](auto& c) { return token.StartsWith(c.first); });
  // The first condition read stands; later ones are ignored.
  if (condition.comparison != Condition::kAny || comparison == std::end(kComparisons)) return;
  token.ConsumePrefix(comparison->first);
  std::string limit = token.ToStdString();
  const size_t point = limit.find(separator.View());
  if (!separator.empty() && point != std::string::npos) limit.replace(point, separator.size(), ".");
  // 1 behind a leading minus, else 0, so it is also the index of the first digit. A limit that is
  // empty or only "-" ends here.
  const size_t digits = limit.starts_with('-');
  if (limit.size() == digits || limit.find_first_not_of("0123456789.", digits) != std::string::npos) return;
  condition = {DataFormatter::kNumber, comparison->second, StringToDouble(limit)};
}

// [h], [mm], [ss]
bool IsElapsedTime(TextView token) {
  // An empty token gets letter 0 and fails at once; `all_of` alone would accept it.
  const char16_t letter = token.empty() ? 0 : Lower(token[0]);
  return (letter == 'h' || letter == 'm' || letter == 's') &&
         std::all_of(token.begin(), token.end(), [&](char16_t c) { return Lower(c) == letter; });
}

// Whether a stated condition does what the first section does by position, which leaves the
// negative numbers to the next one.
bool IsPositive(const Condition& c) {
  return c.limit == 0 && (c.comparison == Condition::kGreater || c.comparison == Condition::kGreaterOrEqual);
}

}  // namespace

// The kind is tested first, then the number. Kind 0 leaves the kind open, and a value without a
// number meets no comparison with a limit.
bool Condition::Holds(const Value& value) const {
  // Dates are numbers, too: "d/m/yyyy;;" hides zeros.
  const bool is_date = value.kind == DataFormatter::kDateTime;
  if (kind != 0 && kind != value.kind && !(kind == DataFormatter::kNumber && is_date)) return false;
  if (comparison == kAny) return true;
  if (comparison == kNoNumber) return !value.number;
  if (!value.number) return false;
  const double x = *value.number;
  switch (comparison) {
    case kGreater:
      return x > limit;
    case kGreaterOrEqual:
      return x >= limit;
    case kLess:
      return x < limit;
    case kLessOrEqual:
      return x <= limit;
    case kEqual:
      return x == limit;
    default:
      return x != limit;
  }
}

// Moves colours and conditions from the text to the section: "[Red][>=10]0.0" leaves "0.0".
// Elapsed times stay, as the date reader needs them. Brackets with any other content are dropped.
void TakeBrackets(Text& text, Section& section, const Separators& separators) {
  Text rest;
  size_t taken = 0;
  for (size_t open; (open = text.find(u'[', taken)) != Text::npos;) {
    const size_t close = text.find(u']', open);
    if (close == Text::npos) break;
    const TextView token = TextView(text).substr(open + 1, close - open - 1);
    rest.append(text, taken, open - taken);
    taken = close + 1;
    if (IsElapsedTime(token)) {
      rest.append(text, open, taken - open);
    } else {
      const std::string bytes = ToBytes(token);
      ReadColor(bytes, section.color);
      ReadCondition(bytes, separators.decimal, section.condition);
    }
  }
  // The tail, along with a bracket that was not closed.
  text = rest.append(text, taken);
}

// `count` leaves out the section for texts, whose index equals it. With two sections the first
// takes 0 and up; with three it takes only what is above 0, and zero falls to the third.
void SetConditionByPosition(Section& section, size_t index, size_t count, const Condition* stated_before) {
  using enum Condition::Comparison;
  constexpr int32_t kNumber = DataFormatter::kNumber;
  if (index == count) {  // the one for texts, and for numbers that no stated condition took
    section.condition.comparison = stated_before ? kAny : kNoNumber;
  } else if (index == 0) {
    if (count > 1) section.condition = {kNumber, count == 2 ? kGreaterOrEqual : kGreater, 0};
  } else if (index == 1 && !stated_before) {
    section.condition = {kNumber, kLess, 0};
  } else if (index < 3 || stated_before) {
    section.condition = {kNumber, kAny, 0};
  }
  // True for a second section that gets the negative numbers: by position, or behind a stated [>0]
  // or [>=0]. Behind [>5] it may get both signs, so it stays false.
  section.unsigned_value = index == 1 && count > 1 && (!stated_before || IsPositive(*stated_before));
}

}  // namespace qox::Common::FormatCode
