// The text of a page while it is edited: letters in lines, lines in paragraphs. Edits change letters and where these
// stand; what shows them in the content is found by their positions once all is done.
//
// A line has a direction of its own. Places are measured along it and across it, from the origin of the page.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "pdf/doc/Page.h"
#include "pdf/font/Font.h"

namespace qox::PDF::Editor {

struct Letter {
  static constexpr int32_t kNowhere = -1;
  static constexpr uint32_t kOld = UINT32_MAX;

  char32_t unit = ' ';
  // Of the code that shows it, as in PageText.h; several letters may share one. Of a new letter: of the code that it
  // looks like, and beside which it is written. Nowhere: a blank that separates words
  int32_t position = kNowhere;
  uint32_t added = kOld;  // of a new letter: its place in Story::added
  Point origin{};         // on the page, where the code began before all edits
  double x = 0;           // where it begins on its line now
  double advance = 0;     // from there to the next letter, at full size

  bool IsNew() const noexcept { return added != kOld; }
  bool IsBlank() const noexcept { return position == kNowhere; }
};

constexpr double kTabWidth = 1.5;    // a wider gap than so many sizes is no blank: what follows has a place of its own
constexpr double kLeastBlank = 0.2;  // of the size: where no code shows a blank, readers see none in a narrower gap

struct TextLine {
  std::vector<Letter> letters;  // from left to right
  Point along{1, 0};            // its direction, of length 1
  double y = 0;                 // of its baseline
  double begin = 0, end = 0;    // as it was last set
  double size = 0;              // of its text, as the page shows it
  double scale = 1;             // by which its letters are smaller than they were
  uint32_t flow = 0;            // lines of one column have the same
  bool runs_from_right = false;
  bool is_changed = false;  // since it was last set
  bool is_moved = false;    // since the page was read

  bool HasTab() const noexcept;
  Point ToPage(double x) const noexcept { return along * x + Point{-along.y, along.x} * y; }
};

enum class Alignment : uint8_t { left, centre, right, full };

struct Paragraph {
  uint32_t begin = 0, end = 0;  // its lines
  Alignment alignment = Alignment::left;
  double left = 0, right = 0;  // the edges that its lines keep to
  double spacing = 0;          // between baselines
  double blank = 0;            // how wide blanks are when nothing stretches them
};

// How text is shown from a position on
struct Look {
  int32_t position;
  Font font;
  double size;     // along the line, as the page shows it
  double spacing;  // behind each letter
};

struct AddedLetter {
  Font font;
  std::string codes;
};

struct Story {
  Page page;
  std::vector<TextLine> lines;
  std::vector<Paragraph> paragraphs;  // in the order of their lines, which they share out among them
  std::vector<Look> looks;            // by their positions
  std::vector<AddedLetter> added;
  std::vector<int32_t> removed;  // positions whose codes go
  bool is_changed = false;

  const Look* FindLook(int32_t position) const noexcept;  // null when the text can't be edited, as it runs downwards
};

}  // namespace qox::PDF::Editor
