// Text between logical order, as it is typed and read, and visual order, as it is drawn from left to right.
// A paragraph level is 0 for a left-to-right paragraph and 1 for a right-to-left one, or one of ICU's default levels.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/core/Exception.h"
#include "base/core/FlexVector.h"
#include "base/text/UString.h"

struct UBiDi;

namespace qox::ICU {

class ICUException : public Common::Exception {
public:
  explicit ICUException(const char* message);
  const char* GetName() const noexcept override { return "ICUException"; }
};

// Whether the text is the same in both orders: no character in it has to do with the other direction. This is told
// without ICU, which takes time to load.
bool IsLeftToRightOnly(std::u16string_view text) noexcept;
// Whether a paragraph runs from right to left, as its first letter does; false without one.
bool RunsFromRight(std::u16string_view paragraph) noexcept;

// Line by line, with Arabic letters in the shapes they take, or back to plain letters. What was drawn is read from
// right to left, whatever the level, where all of its letters are.
UString LogicalToVisual(const UString& text, uint8_t paragraph_level);
UString VisualToLogical(const UString& text, uint8_t paragraph_level);
std::vector<char16_t> VisualToLogical(const std::vector<char16_t>& text, uint8_t paragraph_level, bool reverse);
// The same for a line of plain letters, and where each unit of the result stood in it.
std::u16string VisualToLogical(std::u16string_view line, uint8_t paragraph_level, bool reverse,
                               std::vector<uint32_t>& places);

// Takes the text as one line. Letters keep their forms.
UString ToLogicalOrder(const UString& text, uint8_t paragraph_level);

// 0 for left-to-right characters, European digits among them, 1 for right-to-left ones, 2 for all others.
int GetDirectionClass(uint32_t code_point);

// Finds the visual runs of a line, stretch by stretch. Embeddings that a stretch leaves open go on in the next one.
class BidiConverter {
public:
  struct VisualRun {
    uint8_t m_direction;  // 1: right-to-left
    uint32_t m_start;
    uint32_t m_length;
  };

  BidiConverter() = default;
  BidiConverter(const BidiConverter&) = delete;
  BidiConverter& operator=(const BidiConverter&) = delete;

  void SetText(const UString& source, int start, uint32_t count);
  // Runs count their start from `base_offset`, the place of the stretch in its line. Raises ICUException.
  void CalculateAndAppendVisualRuns(uint32_t base_offset, uint8_t paragraph_level);

  FlexVector<VisualRun, 16> m_visual_runs;  // in visual order; emptied by the user before each line
  FlexVector<char16_t, 4> m_open_controls;  // embeddings and overrides that are open, the oldest first

private:
  // A run of spaces, of which the text given to ICU holds only one.
  struct SpaceRun {
    uint32_t m_position;
    uint32_t m_count;
  };
  struct CloseBidi {
    void operator()(UBiDi* bidi) const noexcept;
  };

  std::unique_ptr<UBiDi, CloseBidi> m_bidi;
  std::u16string m_text;
  FlexVector<SpaceRun, 16> m_space_runs;
  uint32_t m_prefix_length = 0;  // open controls at the start of m_text
};

}  // namespace qox::ICU
