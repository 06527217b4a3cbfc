// Numbers that fields give to paragraphs, without the lists of the document. They count on from field to field.
#include <algorithm>
#include <array>

#include "layout/numbering/Numbering.h"
#include "ooxml/word/fields/FieldKinds.h"

namespace qox::OOXML {

namespace {

using Layout::NumberFormat;

constexpr int32_t kLevels = 9;
// Keeps what is read within 32 signed bits and leaves room to count further.
constexpr uint32_t kLargest = 1000000000;  // others count on from it

// What the fields have counted so far
struct FieldCounters {
  // Its size is the level of the last such number, so it shrinks and grows with the levels.
  std::vector<int32_t> legal = {};  // the last number of each level: "1.2.3."
  // Shared by the lists of LISTNUM, whatever their levels, so one list can go on from another.
  int32_t last = 0;
  bool was_legal = false;
  std::array<int32_t, 11> automatic = {};  // by the levels of headings; the last one is that of other paragraphs
};

struct Look {
  const char* before;
  NumberFormat format;
  const char* behind;
};
// How numbers look, by their levels
constexpr Look kUsual[kLevels] = {
    {"", NumberFormat::decimal, ")"},  {"", NumberFormat::lower_letter, ")"},  {"", NumberFormat::lower_roman, ")"},
    {"(", NumberFormat::decimal, ")"}, {"(", NumberFormat::lower_letter, ")"}, {"(", NumberFormat::lower_roman, ")"},
    {"", NumberFormat::decimal, "."},  {"", NumberFormat::lower_letter, "."},  {"", NumberFormat::lower_roman, "."}};
// For lists with a name other than "NumberDefault" and "LegalDefault".
constexpr Look kOutline[kLevels] = {{"", NumberFormat::upper_roman, "."},  {"", NumberFormat::upper_letter, "."},
                                    {"", NumberFormat::decimal, "."},      {"", NumberFormat::lower_letter, ")"},
                                    {"(", NumberFormat::decimal, ")"},     {"(", NumberFormat::lower_letter, ")"},
                                    {"(", NumberFormat::lower_roman, ")"}, {"(", NumberFormat::lower_letter, ")"},
                                    {"(", NumberFormat::lower_roman, ")"}};

std::string Format(int32_t number, NumberFormat format, StringRef language = {}) {
  return Layout::FormatNumber(number, static_cast<uint32_t>(format), language);
}

// Nothing if the switch is missing or no number, so callers can tell that from a stated 0.
std::optional<int32_t> FindNumber(const FieldInstruction& instruction, char name) {
  const std::string* text = instruction.Find(name);
  uint32_t number = 0;
  if (!text || !StringRef(*text).ParseUInt32(&number)) return {};
  return static_cast<int32_t>(std::min(number, kLargest));
}

// "1.2.3."
std::string CountLegal(FieldCounters& counters, int32_t level, std::optional<int32_t> start) {
  std::vector<int32_t>& numbers = counters.legal;
  const auto count = static_cast<size_t>(level);
  // Going deeper, the levels in between start at 1: after "2.", level 3 gives "2.1.1.".
  if (numbers.size() < count) {
    numbers.resize(count, 1);
    numbers.back() = start.value_or(1);
  } else {
    // After "1." and a "2)" from another list, level 1 gives "3.". With two levels or more, the
    // list's own numbers count on.
    const bool goes_on = !counters.was_legal && numbers.size() < 2;  // from a field of another list
    // Deeper levels are cut off before the last one left goes up: "1.2.3." at level 2 becomes
    // "1.3.".
    numbers.resize(count);
    numbers.back() = start.value_or((goes_on ? counters.last : numbers.back()) + 1);
  }
  std::string text;
  for (const int32_t number : numbers) text += std::to_string(number) + ".";
  counters.last = numbers.back();
  counters.was_legal = true;
  return text;
}

}  // namespace

// Counters live in the build, so fields must come in their order in the document. The level picks
// the look but not the count: "1)" at level 1 is followed by "b)" at level 2.
FieldContent ShowListNumber(const FieldCall& call) {
  FieldCounters& counters = call.build.Part<FieldCounters>();
  const std::string& given = call.instruction.GetArgument(0);
  const StringRef list = given.empty() ? "NumberDefault" : StringRef(given);
  // Held between 1 and 9, as it indexes the tables of looks below.
  const int32_t level = std::clamp(FindNumber(call.instruction, 'l').value_or(1), 1, kLevels);
  const std::optional<int32_t> start = FindNumber(call.instruction, 's');
  if (list == "LegalDefault") return {.text = CountLegal(counters, level, start)};
  counters.last = start.value_or(counters.last + 1);
  counters.was_legal = false;
  const Look& look = (list == "NumberDefault" ? kUsual : kOutline)[level - 1];
  return {.text = look.before + Format(counters.last, look.format) + look.behind};
}

// Each level of headings counts for itself, from 1 below each heading of a higher one.
FieldContent ShowAutoNumber(const FieldCall& call) {
  std::array<int32_t, 11>& numbers = call.build.Part<FieldCounters>().automatic;
  const int32_t outline = call.paragraph.style->Get<&Layout::ResolvedParagraph::outline_level>();
  // Paragraphs without an outline level from 0 to 9 share the last counter.
  const size_t level = outline >= 0 && outline < 10 ? outline : 10;
  const int32_t number = ++numbers[level];
  // Starts behind the level just counted, which for the last counter is the end, so nothing is
  // cleared there.
  std::fill(numbers.begin() + static_cast<ptrdiff_t>(level) + 1, numbers.end(), 0);

  const NumberFormat format = call.instruction.format;
  std::string separator = ".";
  if (const std::string* given = call.instruction.Find('s')) {
    StringRef rest = *given;
    // Leaves what follows the first sign, so the difference in sizes below is that sign's length
    // in bytes, even if it has several. An empty switch gives no separator at all.
    if (!rest.empty()) rest.PopFrontCodePoint();
    separator = given->substr(0, given->size() - rest.size());
  }
  const StringRef language = call.run.language.value_or(StringRef());
  return {.text = Format(number, format == NumberFormat::none ? NumberFormat::decimal : format, language) + separator};
}

}  // namespace qox::OOXML
