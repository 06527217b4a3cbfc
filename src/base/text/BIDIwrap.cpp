/*
 * Converts text between logical order, in which it is read, and visual order, in which it stands
 * on the line, by means of ICU. The functions that return text work through a Reorderer, some of
 * them line by line with Arabic letters shaped or unshaped on the way. BidiConverter reports runs
 * instead: SetText prepares a stretch of the source, and CalculateAndAppendVisualRuns then appends
 * its runs as positions in that source. Direction controls left open by one stretch carry over to
 * the next SetText.
 */
#include "base/text/BIDIwrap.h"

#include <unicode/ubidi.h>
#include <unicode/uchar.h>
#include <unicode/ushape.h>
#include <unicode/utf16.h>

#include <algorithm>
#include <optional>
#include <string_view>

#include "base/text/LatinLetters.h"

namespace qox::ICU {
namespace {

using std::u16string;
using std::u16string_view;

// Brackets in right-to-left text are exchanged for their mirror images, and the controls are
// dropped once they have had their effect, so a result can be shorter than its text.
constexpr uint16_t kMirrored = UBIDI_DO_MIRRORING | UBIDI_REMOVE_BIDI_CONTROLS;

// Lets ICU's warnings pass. That matters because a result that fills its buffer exactly, without
// room for a final zero, is reported as a warning.
void Check(UErrorCode error) {
  QOX_REQUIRE_AS("U_FAILURE(error_code) == 0", !U_FAILURE(error), "%s", u_errorName(error));
}

// The same units that UBIDI_REMOVE_BIDI_CONTROLS drops, including the joiners 0x200C and 0x200D.
bool IsBidiControl(char16_t unit) noexcept {
  return (unit >= 0x200C && unit <= 0x200F) || (unit >= 0x202A && unit <= 0x202E) || (unit >= 0x2066 && unit <= 0x2069);
}

// Reversing units turns the halves of surrogate pairs round.
void RestorePairs(u16string& text, std::vector<uint32_t>& places) {
  for (size_t i = 0; i + 1 < text.size(); ++i) {
    if ((text[i] & 0xFC00) != 0xDC00 || (text[i + 1] & 0xFC00) != 0xD800) continue;
    std::swap(text[i], text[i + 1]);
    std::swap(places[i], places[i + 1]);
    // Steps past the mended pair. Otherwise its low half, now second, would be swapped with the
    // high half of a proper pair behind it.
    ++i;
  }
}

// A line that has more letters from right to left than others is read from there, whatever its page is.
uint8_t FindLevel(u16string_view line, uint8_t paragraph_level) noexcept {
  ptrdiff_t backwards = 0, forwards = 0;
  for (size_t i = 0; i < line.size();) {
    UChar32 letter;
    U16_NEXT(line, i, line.size(), letter);
    const UCharDirection direction = u_charDirection(letter);
    forwards += direction == U_LEFT_TO_RIGHT;
    backwards += direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC;
  }
  // A tie, as in a line without letters, keeps the level of the paragraph.
  return backwards > forwards ? 1 : paragraph_level;
}

// One ICU handle for all lines of a conversion.
class Reorderer {
public:
  Reorderer(UBiDiReorderingMode mode, uint8_t level) : m_level(level), m_bidi(ubidi_open()) {
    QOX_REQUIRE_AS("bidi != NULL", m_bidi, "ubidi_open failed");
    ubidi_setReorderingMode(m_bidi, mode);
  }
  Reorderer(const Reorderer&) = delete;
  Reorderer& operator=(const Reorderer&) = delete;
  ~Reorderer() { ubidi_close(m_bidi); }

  u16string Reorder(u16string_view text, uint16_t options, std::optional<uint8_t> level = {}) const {
    UErrorCode error = U_ZERO_ERROR;
    // ICU keeps a pointer to the text and no copy, so the text must stay in place until the result
    // is written.
    ubidi_setPara(m_bidi, text.data(), static_cast<int32_t>(text.size()), level.value_or(m_level), nullptr, &error);
    Check(error);
    u16string result(text.size(), u'\0');
    result.resize(ubidi_writeReordered(m_bidi, result.data(), static_cast<int32_t>(text.size()), options, &error));
    Check(error);
    return result;
  }

  // Tells in `places` where each unit of the result comes from.
  u16string Reorder(u16string_view text, bool reverse, std::vector<uint32_t>& places) const {
    UErrorCode error = U_ZERO_ERROR;
    ubidi_setPara(m_bidi, text.data(), static_cast<int32_t>(text.size()), m_level, nullptr, &error);
    Check(error);
    std::vector<int32_t> order(text.size());
    // Gives for each visual position the index of its unit in the text.
    ubidi_getVisualMap(m_bidi, order.data(), &error);
    Check(error);
    if (reverse) std::reverse(order.begin(), order.end());
    u16string result;
    places.clear();
    for (const int32_t from : order) {
      // The map still contains the controls, so they are left out by hand, and no place is noted
      // for them.
      if (IsBidiControl(text[from])) continue;
      // Odd levels run from right to left.
      const bool is_mirrored = ubidi_getLevelAt(m_bidi, from) & 1;
      result.push_back(is_mirrored ? static_cast<char16_t>(u_charMirror(text[from])) : text[from]);
      places.push_back(from);
    }
    RestorePairs(result, places);
    return result;
  }

  // The result may be longer or shorter than the text. `room` is the most it may take, and needing
  // more is an error.
  u16string Shape(u16string_view text, size_t room, uint32_t options) const {
    UErrorCode error = U_ZERO_ERROR;
    u16string result(room, u'\0');
    const int32_t length = u_shapeArabic(text.data(), static_cast<int32_t>(text.size()), result.data(),
                                         static_cast<int32_t>(room), options, &error);
    Check(error);
    result.resize(length);
    return result;
  }

private:
  uint8_t m_level;
  UBiDi* m_bidi;
};

// Converts each line on its own; line feeds, form feeds and carriage returns stay where they are. `convert` gets the
// line and whether a separator follows.
template <class Convert>
u16string ConvertLines(u16string_view text, Convert convert) {
  u16string result;
  result.reserve(text.size());
  while (!text.empty()) {
    // Without a separator the search gives npos, which becomes the length of the rest.
    const size_t end = std::min(text.find_first_of(u"\n\f\r"), text.size());
    const bool separated = end < text.size();
    // Empty lines never reach `convert`.
    if (end > 0) result += convert(text.substr(0, end), separated);
    if (separated) result += text[end];
    // Takes the separator along: for "ab\ncd" the end is 2 and three units go.
    text.remove_prefix(end + separated);
  }
  return result;
}

// Shaping joins vowel marks to presentation forms, which few fonts have: back to the plain marks. A mark at the very
// end, or before a fatha form, is dropped.
u16string PlainMarks(const u16string& text, bool separated) {
  u16string result;
  for (size_t i = 0; i < text.size(); ++i) {
    const char16_t unit = text[i];
    if (unit < 0xFE70 || unit > 0xFE7F) {
      result += unit;
    } else if (i + 1 < text.size() ? text[i + 1] != 0xFE76 : separated) {
      // The forms lie in pairs, so half the distance finds the mark: 0xFE76 and 0xFE77 both give
      // 0x064B + 3 = 0x064E.
      result += static_cast<char16_t>(0x064B + (unit - 0xFE70) / 2);
    }
  }
  return result;
}

u16string VisualToLogicalHelper(u16string_view text, uint8_t level, bool reverse) {
  if (text.empty()) return {};
  const Reorderer reorderer(UBIDI_REORDER_INVERSE_LIKE_DIRECT, level);
  const uint16_t options = reverse ? kMirrored | UBIDI_OUTPUT_REVERSE : kMirrored;
  return ConvertLines(text, [&](u16string_view line, bool) {
    // The level is chosen anew for each line and overrides the one given to the reorderer.
    const u16string ordered = reorderer.Reorder(line, options, FindLevel(line, level));
    return reorderer.Shape(ordered, 2 * ordered.size(), U_SHAPE_LETTERS_UNSHAPE);  // a ligature gives two letters
  });
}

}  // namespace

// Condition and method name are fixed, so this suits only errors from
// CalculateAndAppendVisualRuns; the other ICU calls report through Check.
ICUException::ICUException(const char* message)
    : Exception("U_FAILURE(error_code) == 0", __LINE__, __FILE__,
                "qox::ICU::BidiConverter::CalculateAndAppendVisualRuns", message, 0) {}

// False means only that the text may need reordering: a single control such as 0x200E is enough.
// Beyond the basic plane the high surrogate alone decides, so whole blocks count as others.
bool IsLeftToRightOnly(u16string_view text) noexcept {
  constexpr char16_t kOthers[][2] = {{0x590, 0x8FF},   {0x200C, 0x200F}, {0x202A, 0x202E}, {0x2066, 0x2069},
                                     {0xD802, 0xD803}, {0xD83A, 0xD83B}, {0xFB1D, 0xFDFF}, {0xFE70, 0xFEFF}};
  return std::all_of(text.begin(), text.end(), [&](char16_t u) {
    return u < kOthers[0][0] || std::none_of(std::begin(kOthers), std::end(kOthers),
                                             [u](const auto& range) { return u >= range[0] && u <= range[1]; });
  });
}

bool RunsFromRight(u16string_view paragraph) noexcept {
  // The scan spares plain text the call to ICU, which goes by the first letter with a strong
  // direction. A paragraph without one does not run from the right.
  return !IsLeftToRightOnly(paragraph) &&
         ubidi_getBaseDirection(paragraph.data(), static_cast<int32_t>(paragraph.size())) == UBIDI_RTL;
}

UString LogicalToVisual(const UString& text, uint8_t paragraph_level) {
  if (text.Empty()) return {};
  const Reorderer reorderer(UBIDI_REORDER_DEFAULT, paragraph_level);
  return UString(ConvertLines(text.Body(), [&](u16string_view line, bool separated) {
    const u16string ordered = reorderer.Reorder(line, kMirrored);
    // The line is already in visual order. Without the second option the shaper would take it for
    // logical order and join letters to the wrong neighbours.
    constexpr uint32_t kOptions = U_SHAPE_LETTERS_SHAPE | U_SHAPE_TEXT_DIRECTION_VISUAL_LTR;
    // The length of the line is room enough, since shaping can merge lam and alef into one unit
    // but does not split any.
    return PlainMarks(reorderer.Shape(ordered, ordered.size(), kOptions), separated);
  }));
}

UString VisualToLogical(const UString& text, uint8_t paragraph_level) {
  return UString(VisualToLogicalHelper(text.Body(), paragraph_level, false));
}

std::vector<char16_t> VisualToLogical(const std::vector<char16_t>& text, uint8_t paragraph_level, bool reverse) {
  const u16string result = VisualToLogicalHelper({text.data(), text.size()}, paragraph_level, reverse);
  return {result.begin(), result.end()};
}

u16string VisualToLogical(u16string_view line, uint8_t paragraph_level, bool reverse, std::vector<uint32_t>& places) {
  // Comes before the early return so that an empty line leaves no old places behind.
  places.clear();
  if (line.empty()) return {};
  // Arabic forms are not unshaped here, so each unit of the result keeps exactly one place.
  return Reorderer(UBIDI_REORDER_INVERSE_LIKE_DIRECT, FindLevel(line, paragraph_level)).Reorder(line, reverse, places);
}

UString ToLogicalOrder(const UString& text, uint8_t paragraph_level) {
  if (text.Empty()) return {};
  // Takes the text in one piece at the given level: no splitting at line feeds, no choice of level
  // by its letters and no unshaping.
  return UString(Reorderer(UBIDI_REORDER_INVERSE_LIKE_DIRECT, paragraph_level).Reorder(text.Body(), kMirrored));
}

// Returns 0 for left to right, 1 for right to left and 2 for what has no side of its own.
int GetDirectionClass(uint32_t code_point) {
  // The subtraction is unsigned, so code points below '0' wrap to huge values and one comparison
  // covers both ends.
  if (Uni::IsLatinLetter(code_point) || code_point - '0' < 10) return 0;
  const bool is_punctuation = code_point < 0x80 || (code_point >= 0x2010 && code_point < 0x2028);  // quotes, dashes
  if (is_punctuation) return 2;
  switch (u_charDirection(static_cast<UChar32>(code_point))) {
    case U_LEFT_TO_RIGHT:
    case U_EUROPEAN_NUMBER:
    case U_LEFT_TO_RIGHT_EMBEDDING:
    case U_LEFT_TO_RIGHT_OVERRIDE:
    case U_LEFT_TO_RIGHT_ISOLATE:
      return 0;
    case U_RIGHT_TO_LEFT:
    case U_RIGHT_TO_LEFT_ARABIC:
    case U_RIGHT_TO_LEFT_EMBEDDING:
    case U_RIGHT_TO_LEFT_OVERRIDE:
    case U_RIGHT_TO_LEFT_ISOLATE:
      return 1;
    default:
      // Arabic-Indic digits end up here too, as ICU gives them a class apart from the European
      // ones.
      return 2;
  }
}

void BidiConverter::CloseBidi::operator()(UBiDi* bidi) const noexcept { ubidi_close(bidi); }

void BidiConverter::SetText(const UString& source, int start, uint32_t count) {
  // Starts with the controls still open from earlier stretches, so that their effect goes on in
  // this one. The prefix length lets the runs be counted without them later.
  m_text.assign(m_open_controls.data(), m_open_controls.size());
  m_prefix_length = m_open_controls.size();
  m_space_runs.Clear();
  // A count beyond the end is cut to the rest, but a start beyond the end throws.
  const u16string_view stretch = u16string_view(source.Body()).substr(start, count);
  bool after_space = false;
  for (uint32_t i = 0; i < stretch.size(); ++i) {
    const char16_t unit = stretch[i];
    const bool space = unit == u' ' || unit == 0xF020;
    if (space && after_space) {
      // Only the first space of a row goes into m_text. For "a   b" ICU gets "a b", and the run
      // {1, 3} remembers position and count.
      ++m_space_runs.back().m_count;
      continue;
    }
    if (space) m_space_runs.push_back({i, 1});
    after_space = space;
    m_text += unit;
    const bool opens = unit == 0x202A || unit == 0x202B || unit == 0x202D || unit == 0x202E;
    if (opens) m_open_controls.push_back(unit);
    // The control 0x202C closes the one opened last; with none open it changes nothing here.
    if (unit == 0x202C && !m_open_controls.empty()) m_open_controls.pop_back();
  }
}

// Needs a preceding SetText. Runs from earlier calls stay in m_visual_runs, and `base_offset`
// moves the new ones to their place in the whole text.
void BidiConverter::CalculateAndAppendVisualRuns(uint32_t base_offset, uint8_t paragraph_level) {
  if (!m_bidi) m_bidi.reset(ubidi_open());
  UErrorCode error = U_ZERO_ERROR;
  ubidi_setPara(m_bidi.get(), m_text.data(), static_cast<int32_t>(m_text.size()), paragraph_level, nullptr, &error);
  const int32_t count = ubidi_countRuns(m_bidi.get(), &error);
  // One check is enough for both calls, since ICU functions do nothing once the error is set.
  if (U_FAILURE(error)) throw ICUException(u_errorName(error));
  for (int32_t i = 0; i < count; ++i) {
    int32_t logical_start, logical_length;
    const auto direction = static_cast<uint8_t>(ubidi_getVisualRun(m_bidi.get(), i, &logical_start, &logical_length));
    // without the controls in front
    const uint32_t end = std::max<uint32_t>(logical_start + logical_length, m_prefix_length) - m_prefix_length;
    // With a prefix of 2, ICU's run from 0 to 5 becomes 0 to 3, and a run inside the prefix gets
    // length 0.
    uint32_t start = std::max<uint32_t>(logical_start, m_prefix_length) - m_prefix_length;
    uint32_t length = end - start;
    // with all the spaces
    for (const SpaceRun& spaces : m_space_runs) {
      // Space rows in front of the run move its start, those inside lengthen it. Their positions
      // count in the source, so they must be taken in ascending order, with `start` already
      // corrected for the earlier ones. In "a   b" a run from 0 of length 3 grows to 5, and one
      // starting at 2 moves to 4.
      if (spaces.m_position < start) {
        start += spaces.m_count - 1;
      } else if (spaces.m_position < start + length) {
        length += spaces.m_count - 1;
      } else {
        break;
      }
    }
    start += base_offset;
    // Joins a run to the last one if both go from left to right and it continues exactly where
    // that one ends, also across calls.
    if (!m_visual_runs.empty() && direction == 0 && m_visual_runs.back().m_direction == 0 &&
        m_visual_runs.back().m_start + m_visual_runs.back().m_length == start) {
      m_visual_runs.back().m_length += length;
    } else {
      m_visual_runs.push_back({direction, start, length});
    }
  }
}

}  // namespace qox::ICU
