/*
 * Formats a field's text as a number the way its format script asks, without running that script.
 * ApplyFormatAction fetches the script, resolves its escapes and splits the call at its start into
 * a name and arguments; one function name is accepted. The text is then read as a number and
 * written again with decimals, separators and currency. When a step fails, the text comes back
 * unchanged, so a caller can use the result without a check.
 */
#include "forms/fields/FormatAction.h"

#include <charconv>
#include <cmath>

#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

// Exactly this many are needed: FormatNumber takes arguments up to index 5 without looking at
// their count.
constexpr size_t kMostArguments = 6;
// Keeps WriteNumber within its buffer: a sign, 309 digits, a point and 15 decimals are 326
// characters.
constexpr int kMostDecimals = 15;
constexpr uint32_t kFormatEvent = 14;  // of GetTriggerAction

bool IsBlank(char16_t unit) { return unit == u' ' || (unit >= u'\t' && unit <= u'\r'); }

// What a script has in its texts for other characters: \" \' \\ \n \u20AC
std::u16string ResolveEscapes(std::u16string_view script) {
  std::u16string text;
  for (size_t i = 0; i < script.size(); ++i) {
    const std::u16string_view rest = script.substr(i);
    if (rest[0] != u'\\' || rest.size() < 2) {
      text += rest[0];
      continue;
    }
    uint32_t unit = 0;
    const std::string digits(rest.begin() + 2, rest.begin() + std::min<size_t>(rest.size(), 6));
    if (rest[1] == u'\\' || rest[1] == u'"' || rest[1] == u'\'') {
      text += script[++i];
    } else if (rest[1] == u'n') {
      text += u'\r';
      ++i;
    } else if (rest[1] == u'u' && digits.size() == 4 &&
               std::from_chars(digits.data(), digits.data() + 4, unit, 16).ptr == digits.data() + 4) {
      text += static_cast<char16_t>(unit);
      i += 5;
    } else {
      // Only the backslash is taken here; the character behind it goes through the loop like any
      // other.
      text += u'\\';
    }
  }
  return text;
}

struct ScriptCall {
  std::u16string name;
  std::vector<std::u16string> arguments;  // none when the script doesn't begin with a call
};

// An empty list of arguments means that the bracket is still to come, so characters go to the name
// until then. f() therefore has one empty argument, not none. Blanks count only within quotes, and
// what follows the closing bracket is ignored.
ScriptCall ParseCall(std::u16string_view script) {
  ScriptCall call;
  char16_t quote = 0;  // that is open
  for (const char16_t unit : script) {
    if (quote) {
      if (unit == quote)
        quote = 0;
      else
        call.arguments.back() += unit;
    } else if (IsBlank(unit)) {
      continue;
    } else if (call.arguments.empty()) {
      if (unit == u'(')
        call.arguments.emplace_back();
      else
        call.name += unit;
    } else if (unit == u')') {
      return call;
    } else if (unit == u',') {
      call.arguments.emplace_back();
    } else if (unit == u'"' || unit == u'\'') {
      quote = unit;
    } else {
      call.arguments.back() += unit;
    }
  }
  return {};
}

// "2x" gives 2; an empty text or a number too large for an int gives none.
std::optional<int> ReadInteger(const std::u16string& argument) {
  const std::string digits = UString(argument.c_str()).ConvertToUtf8();
  int number = 0;
  const bool is_read = std::from_chars(digits.data(), digits.data() + digits.size(), number).ec == std::errc();
  return is_read ? std::optional(number) : std::nullopt;
}

// "1234,5" and "1234.5"; what stands behind the number doesn't count.
std::optional<double> ReadNumber(const UString& text) {
  std::string digits = text.ConvertToUtf8();
  const bool has_comma = digits.find(',') != std::string::npos;
  // "1,234.5" is no number here, while "1,234" is read as 1.234.
  if (has_comma && digits.find('.') != std::string::npos) return std::nullopt;
  std::ranges::replace(digits, ',', '.');
  digits.erase(0, digits.find_first_not_of(" \t\r\n\v\f"));
  // from_chars takes a minus, but no plus.
  if (digits.starts_with('+')) digits.erase(0, 1);
  double number = 0;
  // The fixed format knows no exponents: "1e5" reads as 1. It does read "inf" and "nan", hence the
  // test for a finite number.
  const auto read = std::from_chars(digits.data(), digits.data() + digits.size(), number, std::chars_format::fixed);
  return read.ec == std::errc() && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

// Separators: 0 1,234.5  1 1234.5  2 1.234,5  3 1234,5
std::string WriteNumber(double number, int decimals, int separators) {
  char digits[400];  // the largest number has 309 before its decimals
  const auto end = std::to_chars(digits, std::end(digits), number, std::chars_format::fixed, decimals).ptr;
  std::string text(digits, end);
  const size_t point = std::min(text.find('.'), text.size());
  const bool has_comma = separators >= 2;
  if (point < text.size() && has_comma) text[point] = ',';
  // Groups are set from the right, so that places further left stay valid: 1234567.5 becomes
  // 1234,567.5 and then 1,234,567.5. Counting from behind the sign keeps -123 from turning into
  // -,123.
  const size_t first = text.starts_with('-') ? 1 : 0;
  if (separators % 2 == 0)
    for (size_t at = point; at > first + 3;) text.insert(at -= 3, 1, has_comma ? '.' : ',');
  return text;
}

UString FormatNumber(const UString& text, const std::vector<std::u16string>& arguments) {
  const std::optional<int> decimals = ReadInteger(arguments[0]), separators = ReadInteger(arguments[1]);
  const std::optional<double> number = ReadNumber(text);
  if (!number || !decimals || *decimals < 0 || *decimals > kMostDecimals) return text;
  if (!separators || *separators < 0 || *separators > 3) return text;
  const UString written{StringRef(WriteNumber(*number, *decimals, *separators))}, currency(arguments[4].c_str());
  // Any other word, not just "true", puts the currency first.
  const bool goes_last = arguments[5] == u"false" || arguments[5] == u"0";
  return goes_last ? written + currency : currency + written;
}

// A script that is held in a stream instead of a string counts as none.
const SDF::Obj* FindFormatScript(const Field& field) {
  const SDF::Obj* const action = field.GetTriggerAction(kFormatEvent);
  const SDF::Obj* const script = SDF::FindLive(action, SDF::N::JS);
  return script && script->IsString() ? script : nullptr;
}

}  // namespace

UString ApplyFormatAction(const Field& field, const UString& text) {
  const SDF::Obj* const script = text.Empty() ? nullptr : FindFormatScript(field);
  if (!script) return text;
  const ScriptCall call = ParseCall(ResolveEscapes(script->GetAsPDFText().Body()));
  if (call.name != u"AFNumber_Format" || call.arguments.size() != kMostArguments) return text;
  return FormatNumber(text, call.arguments);
}

}  // namespace qox::PDF
