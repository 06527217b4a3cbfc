// What all that place content share while a document becomes pages.
#pragma once

#include <map>
#include <unordered_map>

#include "base/sys/RunInfo.h"
#include "graphics/font/TextShaper.h"
#include "layout/document/FlowDocument.h"
#include "layout/drawing/Drawing.h"
#include "layout/paginate/core/NoteNumbers.h"
#include "layout/paginate/core/Obstacles.h"
#include "layout/paginate/core/PlacementContext.h"
#include "layout/paginate/core/ResolvedStyles.h"
#include "layout/paginate/fonts/FontChooser.h"
#include "layout/paginate/lists/ListMarkers.h"

namespace qox::Layout {

class Box;
struct FormulaDrawing;

using LinkedBoxes = std::map<std::pair<uint64_t, uint32_t>, const Box*>;  // by their texts and numbers

// All that placing content can change. Who places something to see whether it fits takes it back by this, so lists that
// grow are told by their lengths.
struct PageState {
  size_t drawn = 0;      // records of the drawing
  uint32_t page = 1;     // the one in hand
  uint32_t content = 0;  // paragraphs that are placed
  size_t floats = 0, obstacles = 0, notes = 0;
  Unit note_height = 0;                                        // that the notes take at the end of the column
  Unit expected_note_height = 0;                               // with those of cells that come later in the same row
  int32_t lines_on_page = 0, lines_in_section = 0, lines = 0;  // that are numbered
};

// The texts of one name on one page
struct RunningTexts {
  std::string first, last;
};

// How a page is called
struct PageName {
  int32_t number = 1;
  NumberFormat format = NumberFormat::decimal;
  uint64_t section = 0;  // its serial
  std::string chapter;   // see Section
};

struct NumberedPage {
  uint32_t number;  // in the document, from 1
  PageName name;
};

// What is known once all pages are made. A document whose fields show it is made into pages twice.
struct PageTotals {
  uint32_t pages = 0;
  std::unordered_map<uint64_t, uint32_t> of_section;  // by their serials
  NoteNumbers::Pages of_note;
  std::map<std::string, NumberedPage> of_anchor;                          // their pages, by their names
  std::map<std::string, std::map<uint32_t, RunningTexts>> running_texts;  // by their names and pages
};

struct WaitingNote {
  const Note* note;
  RestPtr rest = nullptr;
};

// A box that floats on the page, with all that stands in it
struct FloatLayer {
  int32_t level;  // it lies above those with lower ones
  bool is_behind_text;
  bool comes_again;  // on other pages; what belongs to this page lies above it
  Drawing drawing = {};
};

// The text of several boxes
struct LinkedText {
  const ContentNode* content = nullptr;
  std::vector<RestPtr> rests = {};  // behind each box that is placed; null: nothing
  bool is_open = false;             // one of them is being placed
};

struct PaginationRun {
  // Without fonts that somebody lends, the document has its own.
  PaginationRun(const FlowDocument& source, RunInfo& run_info, const PageTotals& known,
                std::shared_ptr<FontChooser> lent = nullptr)
      : document(source),
        info(run_info),
        totals(known),
        kept_fonts(lent ? std::move(lent) : std::make_shared<FontChooser>(run_info, source)),
        fonts(*kept_fonts),
        lists(source),
        note_numbers(source, known.of_note) {}

  const FlowDocument& document;
  RunInfo& info;
  const PageTotals& totals;
  PageName page_name;
  ResolvedStyles styles;
  const std::shared_ptr<FontChooser> kept_fonts;
  FontChooser& fonts;
  TextShaper shaper;
  // By their serials and pages, while they're fresh
  std::map<std::pair<uint64_t, uint32_t>, std::shared_ptr<const FormulaDrawing>> formulas;
  ListMarkers lists;
  NoteNumbers note_numbers;
  std::map<const Element*, LinkedBoxes> linked_boxes;  // of each tree in which one was missing
  std::map<uint64_t, bool> steady_boxes;               // whether boxes with text are, by their serials

  // Of the page in hand
  const PageFormat* paper = nullptr;
  Unit body_begin = 0, body_end = 0;          // between its header and its footer, as soon as these are placed
  const LineNumbers* line_numbers = nullptr;  // null where lines aren't numbered
  Drawing drawing;
  std::vector<FloatLayer> floats;
  std::map<uint64_t, LinkedText> linked_texts;  // by their serials; each box tells anew what the next one needs
  Obstacles obstacles;                          // for its lines
  std::vector<WaitingNote> notes;               // of the column in hand
  bool collects_notes = false;                  // without room for them; they are placed later
  Unit note_width = 0;
  bool has_old_notes = false;  // from the column before
  bool is_only_seen = false;   // what is placed now comes on other pages, too
  bool is_in_float = false;
  bool is_vertical = false;  // as the box around it says
  PageState state;

  // What was found out about it, as it has changed.
  void ForgetDocument() {
    styles = {};
    formulas.clear();
    lists = ListMarkers(document);
    note_numbers = NoteNumbers(document, totals.of_note);
    linked_boxes.clear();
    steady_boxes.clear();
  }

  Unit GetLeftMargin(const PageFormat& page) const {
    const bool is_mirrored = document.mirrors_margins && page_name.number % 2 == 0;
    return page.margins[is_mirrored ? Direction::right : Direction::left];
  }

  Unit GetNoteRoom() const { return std::max(state.note_height, state.expected_note_height); }

  PageState Save() const {
    PageState saved = state;
    saved.drawn = drawing.GetSize();
    saved.floats = floats.size();
    saved.obstacles = obstacles.GetSize();
    saved.notes = notes.size();
    return saved;
  }
  void TakeBack(const PageState& saved) {
    drawing.CutTo(saved.drawn);
    floats.erase(floats.begin() + static_cast<ptrdiff_t>(saved.floats), floats.end());
    obstacles.CutTo(saved.obstacles);
    notes.erase(notes.begin() + static_cast<ptrdiff_t>(saved.notes), notes.end());
    state = saved;
  }
};

}  // namespace qox::Layout
