// Functions of texts. They count characters, whatever bytes these take.
#include <algorithm>
#include <cmath>

#include "base/format/DataFormatter.h"
#include "base/text/NumberFormat.h"
#include "base/text/Unicode.h"
#include "layout/paginate/text/FittedNumber.h"
#include "ooxml/formula/Functions.h"
#include "ooxml/formula/TextPattern.h"
#include "ooxml/formula/WrittenNumbers.h"

namespace qox::Calc {

namespace {

// Text functions on UTF-8, whose arguments and results count characters while std::string counts
// bytes. CountCharacters and FindEnd translate between the two, and cuts are made at offsets from
// FindEnd, so they don't split a character. GetCount reads the counts and positions from
// arguments. Functions that can make a text much longer stop at this rough limit in bytes and
// leave the final word to LimitText.
constexpr size_t kMostBytes = size_t{kLongestText} * 4;  // a text with more of them is too long anyhow

// Bytes after the first of a character have the form 10xxxxxx. In "é", C3 A9, the first counts and
// the second doesn't.
constexpr bool IsFirstByte(char c) { return (c & 0xC0) != 0x80; }

size_t CountCharacters(StringRef text) {
  return static_cast<size_t>(std::count_if(text.begin(), text.end(), IsFirstByte));
}

// Where so many characters end
uint32_t FindEnd(StringRef text, size_t count) {
  // The offset of the character after the first count ones, or the size if there are fewer. In
  // "aéb" a count of 2 passes a and é and stops at b, offset 3.
  uint32_t end = 0;
  for (; end < text.size(); ++end)
    if (IsFirstByte(text[end]) && count-- == 0) break;
  return end;
}

size_t GetCount(Call& call, uint32_t index, double fallback = 1) {
  const double count = call.Number(index, fallback);
  // The limit comes before the cast, which is undefined for a double that doesn't fit. It also
  // keeps products with a text's size small. Fractions are dropped: 2.9 is 2.
  if (count >= 0) return static_cast<size_t>(std::min(count, 1e9));
  call.Fail(Error::value);
  return 0;
}

Value TakeLeft(Call& call) {
  const std::string text = call.Text(0);
  return text.substr(0, FindEnd(text, GetCount(call, 1)));
}

Value TakeRight(Call& call) {
  const std::string text = call.Text(0);
  const size_t length = CountCharacters(text);
  // A count beyond the length leaves 0 characters to skip, so the whole text is returned.
  return text.substr(FindEnd(text, length - std::min(length, GetCount(call, 1))));
}

Value TakeMiddle(Call& call) {
  const std::string text = call.Text(0);
  const size_t first = GetCount(call, 1), count = GetCount(call, 2);
  if (first == 0) return Error::value;
  // Positions start at 1. One past the end makes FindEnd return the size, where substr gives an
  // empty text and doesn't throw.
  const std::string rest = text.substr(FindEnd(text, first - 1));
  return rest.substr(0, FindEnd(rest, count));
}

Value TrimBlanks(Call& call) {  // also those in the middle, but for one
  const std::string text = call.Text(0);
  std::string trimmed;
  // Blanks in a row give empty words, which are skipped. Only the plain blank splits, so tabs and
  // no-break spaces stay.
  for (const StringRef word : StringRef(text).Split(' ')) {
    if (word.empty()) continue;
    if (!trimmed.empty()) trimmed += ' ';
    trimmed += word.View();
  }
  return trimmed;
}

// Decodes, maps and encodes one character at a time into a new text, since the mapped one may take
// another number of bytes. A byte sequence that can't be decoded makes the whole result an error.
template <uint32_t (*kMap)(uint32_t)>
Value MapCharacters(Call& call) {
  const std::string text = call.Text(0);
  StringRef rest = text;
  std::string mapped;
  while (!rest.empty()) {
    uint32_t code_point = 0;
    const size_t length = Uni::TryCodePointFromUTF8(rest.Bytes(), rest.size(), &code_point);
    if (length == 0) return Error::value;
    uint8_t bytes[4];
    size_t written = 0;
    Uni::CodePoint_to_UTF8_Multi(kMap(code_point), bytes, sizeof(bytes), &written);
    mapped.append(reinterpret_cast<const char*>(bytes), written);
    rest.TakeFront(static_cast<uint32_t>(length));
  }
  return mapped;
}

Value Repeat(Call& call) {
  const std::string text = call.Text(0);
  const size_t count = GetCount(call, 1);
  // Checked before memory is reserved for the result.
  if (text.size() * count > kMostBytes) return Error::value;
  std::string repeated;
  repeated.reserve(text.size() * count);
  // An empty text ends the loop at once, which could otherwise run a thousand million times for
  // nothing.
  for (size_t i = 0; !text.empty() && i < count; ++i) repeated += text;
  return LimitText(std::move(repeated));
}

// FIND and SEARCH: the number of the first character, from the third argument on
template <class Find>
Value FindText(Call& call, const std::string& text, Find find) {
  // find takes and returns offsets in bytes, and only here do they become positions. For "b" in
  // "aéb" it returns 3; two characters lie before that, so the result is 3.
  const size_t first = GetCount(call, 2);
  // One past the last character is allowed as a start, as an empty text can be found there.
  if (first == 0 || first > CountCharacters(text) + 1) return Error::value;
  const size_t found = find(FindEnd(text, first - 1));
  if (found == std::string::npos) return Error::value;
  return double(CountCharacters(StringRef(text).SubView(0, static_cast<uint32_t>(found))) + 1);
}

Value FindExactly(Call& call) {
  const std::string wanted = call.Text(0), text = call.Text(1);
  return FindText(call, text, [&](uint32_t begin) { return text.find(wanted, begin); });
}

Value FindPattern(Call& call) {
  const TextPattern pattern(call.Text(0));
  // Offsets from the pattern belong to this folded text, so it is also the one that FindText has
  // to count in.
  const std::string text = FoldCase(call.Text(1));  // which has as many characters
  return FindText(call, text, [&](uint32_t begin) { return pattern.FindIn(text, begin); });
}

Value Substitute(Call& call) {
  const std::string text = call.Text(0), old = call.Text(1), next = call.Text(2);
  const int32_t wanted = call.Integer(3, 0);  // 0: all
  // A fourth argument of 0 is an error, while a missing one also reads as 0 and means all.
  if (call.size() > 3 && wanted < 1) return Error::value;
  // An empty text would be found at the same place again and again, and the loop wouldn't end.
  if (old.empty()) return text;
  std::string result;
  size_t end = 0;
  int32_t count = 0;
  for (size_t found; (found = text.find(old, end)) != std::string::npos; end = found + old.size()) {
    result.append(text, end, found - end);
    // Others than the wanted one are put back as they were: "aXbX" with "-" for the second X gives
    // "aXb-".
    result += wanted == 0 || ++count == wanted ? next : old;
    if (result.size() > kMostBytes) return Error::value;
  }
  return LimitText(result.append(text, end));
}

Value Concatenate(Call& call) {
  std::string joined;
  // Stops joining once the limit is passed; LimitText then sees a text that is too long.
  for (uint32_t i = 0; i < call.size() && joined.size() <= kMostBytes; ++i) joined += call.Text(i);
  return LimitText(std::move(joined));
}

Value FormatValue(Call& call) {
  const Scalar value = call.GetScalar(0);
  const std::string code = call.Text(1);
  if (const auto* error = As<Error>(value)) return *error;
  std::optional<double> number;
  // A text that reads as a number is formatted like one. TRUE and FALSE get no number, so they are
  // shown as words.
  if (const auto* text = As<std::string>(value)) {
    number = ReadNumber(*text);
  } else if (!As<bool>(value)) {
    number = ToNumber(value, call.GetFailure());
  }
  Common::DataFormatter formatter;
  constexpr int32_t kText = 0;
  if (!number) {
    const std::string text = ToText(value, call.GetFailure());
    const Common::FormatResult shown = formatter.FormatText(text, kText, code);
    return shown.is_taken ? shown.text : text;
  }
  if (code.empty()) return "";
  if (StringRef(code).EqualsIgnoreCase("general"))  // as in a cell that has room for it
    return Layout::FitNumber(FormatDouble(*number), [](const std::string&) { return true; });
  if (Common::IsDateCode(code)) {
    // Dates need the shift to count from the formatter's day 0. Elapsed time, as in [h]:mm, is a
    // duration and has no such day.
    const double date = *number + (ShowsElapsedTime(code) ? 0 : call.GetDateShift());
    return formatter.Format(date, Common::DataFormatter::kDateTime, code).text;
  }
  return formatter.Format(*number, Common::DataFormatter::kNumber, code).text;
}

Value ReadValue(Call& call) {
  const Scalar value = call.GetScalar(0);
  // Turned away before ToNumber gets to see it.
  if (As<bool>(value)) return Error::value;
  return ToNumber(value, call.GetFailure());
}

Value MakeCharacter(Call& call) {  // of Windows-1252
  const int32_t code = call.Integer(0);
  if (code < 1 || code > 255) return Error::value;
  // The check above also keeps the index within the table. Code 128 gives the euro sign.
  return Uni::FromUTF16Native({&Uni::CP1252ToUnicode[static_cast<size_t>(code)], 1});
}

// LEFT and RIGHT may lack their second argument, for which GetCount gives 1. EXACT compares the
// texts as they are, so case matters.
constexpr Function kFunctions[] = {
    {"CHAR", 1, 1, MakeCharacter},
    {"CONCATENATE", 1, kAnyCount, Concatenate},
    {"EXACT", 2, 2, [](Call& call) -> Value { return call.Text(0) == call.Text(1); }},
    {"FIND", 2, 3, FindExactly},
    {"LEFT", 1, 2, TakeLeft},
    {"LEN", 1, 1, [](Call& call) -> Value { return double(CountCharacters(call.Text(0))); }},
    {"LOWER", 1, 1, MapCharacters<Uni::LowerCase>},
    {"MID", 3, 3, TakeMiddle},
    {"REPT", 2, 2, Repeat},
    {"RIGHT", 1, 2, TakeRight},
    {"SEARCH", 2, 3, FindPattern},
    {"SUBSTITUTE", 3, 4, Substitute},
    {"TEXT", 2, 2, FormatValue},
    {"TRIM", 1, 1, TrimBlanks},
    {"UPPER", 1, 1, MapCharacters<Uni::UpperCase>},
    {"VALUE", 1, 1, ReadValue}};

}  // namespace

std::span<const Function> GetTextFunctions() { return kFunctions; }

}  // namespace qox::Calc
