// The text of a page while it is edited: letters in lines, lines in paragraphs, paragraphs in frames. Edits change
// letters and where these stand; what shows them in the content is found by their positions once all is done.
//
// A line has a direction of its own. Places are measured along it and across it, from the origin of the page.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "editor/fonts/LetterCode.h"
#include "editor/page/write/TextEdits.h"
#include "editor/story/Cover.h"
#include "pdf/doc/Page.h"
#include "pdf/font/Font.h"

namespace qox::PDF::Editor {

// What a blank does when its line is set anew
enum class Gap : uint8_t {
  word,         // becomes wider or narrower where lines are justified
  fixed,        // stays as it is
  tab,          // ends at its stop, where the text behind it begins
  right_tab,    // that text ends at the stop
  centre_tab,   // has its middle there
  decimal_tab,  // or, as a number, the sign in front of its decimals
};

constexpr char32_t kNameless = 0xFFFD;  // of glyphs that no character is known for: see NamelessGlyphs.h

struct Letter {
  static constexpr int32_t kNowhere = -1;
  static constexpr uint32_t kOld = UINT32_MAX;
  static constexpr int32_t kPlaced = 1 << 30;  // and the identifier of an item: text that no content has yet

  char32_t unit = ' ';
  // Of the code that shows it, as in PageText.h; several letters may share one. Of a new letter: of the code that it
  // looks like, and beside which it is written. Nowhere: a blank that separates words
  int32_t position = kNowhere;
  uint32_t added = kOld;  // of a new letter: its place in Story::added
  uint32_t covers = 0;    // what lies over it: a place in Story::cover_sets
  uint32_t dress = 0;     // what edits have changed in how it looks: a place in Story::dresses
  Gap gap = Gap::word;    // of a blank
  Point origin{};         // on the page, where the code began before all edits; of a tab: see GetStop
  double x = 0;           // where it begins on its line now
  double advance = 0;     // from there to the next letter, at full size

  bool IsNew() const noexcept { return added != kOld; }
  bool IsBlank() const noexcept { return position == kNowhere; }
  bool CanStretch() const noexcept { return IsBlank() && gap == Gap::word; }
  bool IsTab() const noexcept { return IsBlank() && gap >= Gap::tab; }
  bool AlignsText() const noexcept { return IsBlank() && gap > Gap::tab; }  // that behind it, by more than its begin
  double GetStop() const noexcept { return origin.x; }  // of a tab: the place on the line that it leads to
};

constexpr double kLeastBlank = 0.2;  // of the size: where no code shows a blank, readers see none in a narrower gap

// Along a line, as it is read: of text that runs from the right, all places are negative.
struct Stretch {
  double begin = 0, end = 0;
};

struct TextLine {
  std::vector<Letter> letters;   // from left to right
  std::optional<Letter> hyphen;  // where the line divides a word that has none of its own there
  Point along{1, 0};             // its direction, of length 1
  double y = 0;                  // of its baseline
  double drop = 0;               // from the line above it in its frame, at full size
  double begin = 0, end = 0;     // as it was last set
  double size = 0;               // of its text, as the page shows it
  double scale = 1;              // of its letters
  double old_scale = 1;          // the same when the page was read, as earlier edits had made them smaller
  double tracking = 0;           // how much further its letters stand apart, at full size
  uint32_t flow = 0;             // lines of one column have the same
  bool runs_from_right = false;
  bool is_changed = false;  // since it was last set
  bool is_moved = false;    // since the page was read

  bool HasTab() const noexcept;
  // Dots that lead from one text to the next, as in tables of contents: their first letter, and the one behind them.
  // The same number twice: there are none.
  std::pair<size_t, size_t> FindLeader() const noexcept;
  double GetChange() const noexcept { return scale / old_scale; }  // of the size that the page shows
  Point ToPage(double x) const noexcept { return along * x + Point{-along.y, along.x} * y; }
  Stretch GetStretch() const noexcept { return runs_from_right ? Stretch{-end, -begin} : Stretch{begin, end}; }
};

// From the side on which lines begin
enum class Alignment : uint8_t { left, centre, right, full };

struct Paragraph {
  uint32_t begin = 0, end = 0;  // its lines
  Alignment alignment = Alignment::left;
  Stretch column{};                                 // the edges that its lines keep to
  double spacing = 0;                               // between baselines
  double blank = 0;                                 // how wide blanks are when nothing stretches them
  double least_blank = 0.8, most_blank = 1.5;       // as shares of that: how they may be stretched before it shows
  bool goes_on = false;                             // on another page: its last line is as long as the others
  bool ends_at_far = false;                         // justified, but for the last line, which is set to the other side
  std::string name{};                               // by which marks in the content call it; empty: it has none yet
  std::optional<Letter> look{};                     // that new text of an empty one has
  std::shared_ptr<const SDF::ObjHolder> entries{};  // that callers have put into its style
};

// A frame that may become as high as its text
struct Growth {
  double least_height = 4;
  double step = 0;             // the height of the page stays a multiple of it; 0: any
  bool moves_objects = false;  // what stands below goes down with the lower edge, and the page grows
};

// Text that is read without jumping. When one of its paragraphs grows, the others move along.
struct Frame {
  uint32_t begin = 0, end = 0;  // its paragraphs
  uint32_t id = 0;              // of the document, once it is saved
  uint32_t item = 0;            // by which callers name it, as they name items of the page; 0: nobody knows it
  double scale = 1;             // of all its text
  double leading = 1;           // of the distance between its lines
  bool is_overset = false;      // more text than has room. It is shown nevertheless
  bool is_regrouped = false;    // since it was last set: its lines belong to other paragraphs, or stand further apart
  double above = 0, below = 0;  // room that its text leaves
  std::optional<Stretch> edges{};  // from left to right, which its text needn't reach. None: it does
  char place = 'T';                // of text that leaves room: 'T' at the top, 'M' in the middle, 'B' at the bottom
  std::optional<Growth> growth{};
  std::shared_ptr<const SDF::ObjHolder> mark{};  // what the document said of it when the page was read
};

// The lower edge of a frame that went down, and what stands below it
struct Lowering {
  uint32_t frame;
  Point along;      // the direction of its lines
  double edge, by;  // where it was, across them, and how far it went
  bool has_moved_objects = false;
};

// How text is shown from a position on
struct Look {
  int32_t position;
  Font font;
  double size;          // along the line, as the page shows it
  double spacing;       // behind each letter
  double height;        // its size across the line
  double tracking = 0;  // behind each letter, too, as earlier edits have moved them
};

struct AddedLetter {
  uint32_t font = 0;  // a place in Story::added_fonts
  LetterCode code;
  bool is_behind = false;  // the letter that it looks like, in the content; else in front of it
};

// Which covers lie over letters, each choice once. Number 0 is none.
class CoverSets {
public:
  uint32_t GetNumber(const std::vector<uint32_t>& covers) {  // in ascending order
    const auto [known, is_new] = m_numbers.try_emplace(covers, static_cast<uint32_t>(m_sets.size()));
    if (is_new) m_sets.push_back(covers);
    return known->second;
  }
  const std::vector<uint32_t>& operator[](uint32_t number) const { return m_sets[number]; }

private:
  std::vector<std::vector<uint32_t>> m_sets{1};
  std::map<std::vector<uint32_t>, uint32_t> m_numbers{{{}, 0}};
};

// What callers want of the way in which text is read
struct TextRules {
  bool has_lists = true;            // their items are paragraphs
  bool has_paragraphs = true;       // else each line is one
  bool is_one_paragraph = false;    // all lines that follow each other
  bool has_frames = true;           // else each paragraph is one
  bool has_centred_columns = true;  // texts that are centred on each other stay so
  bool runs_around = true;          // pictures, and other texts
  bool joins_divided_words = true;  // hyphens at the ends of lines go when a word comes into one line
};

struct Story {
  Page page;
  TextRules rules{};
  std::vector<TextLine> lines;
  std::vector<Paragraph> paragraphs;  // in the order of their lines, which they share out among them
  std::vector<Frame> frames;          // the same with paragraphs
  std::vector<Look> looks;            // by their positions
  std::vector<Rect> drawings;         // that the page shows besides text
  std::vector<Rect> pictures;         // among them
  std::vector<AddedLetter> added;
  std::vector<Font> added_fonts;
  std::vector<std::shared_ptr<const Dress>> dresses{1};  // the first one is none
  std::vector<int32_t> removed;                          // positions whose codes go
  std::vector<Lowering> lowered;
  std::vector<Cover> covers;
  CoverSets cover_sets;
  bool is_changed = false;
  bool is_damaged = false;       // the content of the page: nothing can be edited
  bool lacks_invisible = false;  // text that is drawn without ink, such as that of scans: it is left alone
  bool has_copies = false;       // the content has codes that are no letters, such as those of text that is drawn twice

  const Look* FindLook(int32_t position) const noexcept;     // null when the text can't be edited, as it runs downwards
  const Font& GetFont(const Letter& letter) const noexcept;  // empty when the text can't be edited
  const Dress& GetDress(const Letter& letter) const noexcept;
  uint32_t AddDress(const Dress& dress);                                         // the same number for the same one
  uint32_t AddLetter(const Font& font, const LetterCode& code, bool is_behind);  // its place in `added`
};

// Of the width of the text behind a tab: how much of it stands in front of the stop
double GetShareBeforeStop(Gap tab, std::span<const Letter> text);

// Of a line that no longer divides a word there
void DropHyphen(Story& story, TextLine& line);

}  // namespace qox::PDF::Editor
