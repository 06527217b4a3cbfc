// What a page's text is put together from: glyphs, fragments of words, runs of one style, lines, blocks.
//
// All text of one direction has a frame of its own, in which it runs from left to right and lines follow downwards, so
// that nothing here knows of turned pages. Boxes are in the frame, quads on the page.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/values/Rect.h"
#include "graphics/vector/Quad.h"

namespace qox::SDF {
class Obj;
}

namespace qox::PDF::Text {

// What a caller asks for. The values are those of QOX_TextExtractorBegin.
enum Option : uint32_t {
  e_keep_ligatures = 1,
  e_keep_duplicates = 2,
  e_break_at_punctuation = 4,
  e_drop_hidden = 8,      // what clips cut off, and what is covered later
  e_drop_invisible = 16,  // what is drawn without ink
  e_raw_codes = 64,
  e_drop_watermarks = 128,
  e_content_order = 256,  // only neighbours in the content join
  e_ignore_adjustment = 512,
  e_drawn_text = 1024,  // without the texts that stand in for it
};

struct Style {
  SDF::Obj* font = nullptr;  // its dictionary
  double size = 0;           // as the page shows it, in points
  uint8_t red = 0, green = 0, blue = 0;
};

struct Glyph {
  double x;          // where it begins in the frame
  Quad quad;         // from the beginning of the baseline on, against the clock
  char16_t unit;     // one of those that the glyph stands for
  int32_t position;  // of its code among the bytes of all shown text
};

// Glyphs without a blank between them
struct Fragment {
  std::vector<Glyph> glyphs;
  bool after_blank = false, before_blank = false;
};

// A cell of a recognized table. Table -1: text of the page
struct CellPlace {
  int32_t table = -1, cell = -1;
  friend bool operator==(const CellPlace&, const CellPlace&) = default;
};

struct Run {
  std::vector<Fragment> fragments;
  Rect box;
  Style style;
  double size = 0;  // as it shows
  double baseline = 0;
  uint32_t number = 0;    // in the order of the content
  uint32_t previous = 0;  // number of the run that was placed before it; 0 for the first one
  uint32_t glyph_count = 0;
  double adjustment = 0;  // that its text began with
  bool is_actual_text = false;
  bool is_inset = false;  // no text, but what stands for a figure or a table: it joins nothing
  CellPlace cell;

  double GlyphWidth() const noexcept { return glyph_count ? (box.x2 - box.x1) / glyph_count : 0; }
};
using RunPtr = std::unique_ptr<Run>;

struct Line {
  std::vector<RunPtr> runs;  // from left to right
  Rect box;
  double size = 0;      // the mean of its runs
  double baseline = 0;  // of its longest run, so that raised digits don't move it
  uint32_t longest = 0;

  Line() = default;
  explicit Line(RunPtr run) { Add(std::move(run)); }
  void Add(RunPtr run);    // behind those that don't begin further right
  void Take(Line& other);  // all of its runs, on the side where they are
  void Insert(size_t place, RunPtr run);

private:
  void Measure(const Run& run);
};

// One run, one line, or a paragraph of several lines
struct Block {
  std::vector<Line> lines;  // from top to bottom
  Rect box;
  double size = 0;
  double spacing = 0;              // between baselines, downwards; 0 for a single line
  uint32_t first = ~0u, last = 0;  // numbers of its runs
  bool IsParagraph() const noexcept { return lines.size() > 1; }
  bool IsInset() const noexcept { return lines[0].runs[0]->is_inset; }

  Block() = default;
  explicit Block(Line line) { Add(std::move(line)); }
  void Add(Line line);
};

// Text of one direction, block after block
struct Flow {
  std::vector<Block> blocks;
};

}  // namespace qox::PDF::Text
