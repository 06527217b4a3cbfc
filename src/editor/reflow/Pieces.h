// The text of a paragraph as pieces: a line may end behind each.
#pragma once

#include <span>

#include "editor/reflow/WordDivider.h"

namespace qox::PDF::Editor {

enum class Joint : uint8_t {
  blank,
  none,        // parts of words that may be divided as they are
  hyphen,      // those that need a hyphen at the end of a line
  old_hyphen,  // which has one from there. When both parts meet in one line, it goes
};

constexpr double kFewestDots = 4;  // that lead to something: fewer are no leader

inline constexpr Letter kUsualBlank{};

struct Piece {
  std::span<const Letter> letters;     // from left to right
  Joint joint = Joint::blank;          // with the piece before it
  double width = 0;                    // at full size
  double old_hyphen = 0;               // the width of the one before it
  const Letter* blank = &kUsualBlank;  // between them
  std::vector<Letter> dots{};          // the same: they fill the way to the stop of that tab
  double least_gap = 0;                // in front of it, when that is a tab
  uint32_t codes = 0;                  // that show it
};

// Most letters are those of the lines, which have to stay as they are.
struct Pieces {
  std::vector<Piece> pieces;
  std::vector<size_t> begins;  // of the lines, as numbers of pieces, and the number of all pieces

  std::span<const Letter> Keep(std::vector<Letter> letters) {
    return *m_kept.emplace_back(std::make_unique<const std::vector<Letter>>(std::move(letters)));
  }

private:
  std::vector<std::unique_ptr<const std::vector<Letter>>> m_kept;  // of pieces that no line has so
};

// In lines that are set, what ends at a stop is one piece, and dots that lead to it are no text.
enum class PieceUse : uint8_t { reading, setting };

// From the line on, in the order in which they are read
Pieces CutIntoPieces(const Story& story, const Paragraph& paragraph, uint32_t line, WordDivider& divider,
                     PieceUse use = PieceUse::reading);

bool RunsFromRight(std::span<const Letter> word);
// What stands between the last word of a line and the first one of the next, which an edit hasn't divided
Joint GetJoint(const Story& story, std::span<const Letter> last, std::span<const Letter> next);

}  // namespace qox::PDF::Editor
