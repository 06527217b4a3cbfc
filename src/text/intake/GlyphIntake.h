// Reads the content of a page and makes runs of its text. A run ends where something else is shown, at two blanks in a
// row, and where its letters are spaced out.
#pragma once

#include <atomic>
#include <functional>
#include <optional>
#include <unordered_map>
#include <vector>

#include "pdf/content/ElementReaderImpl.h"
#include "pdf/glyphs/GlyphBoxes.h"
#include "text/layout/Blocks.h"
#include "text/zones/CellFinder.h"

namespace qox::PDF::Text {

// The frame in which text of one direction runs from left to right
struct Direction {
  uint32_t code = 0;  // in steps of 9 degrees, against the clock
  Matrix2D to_frame;
};

class GlyphIntake {
public:
  struct Settings {
    uint32_t options = 0;
    Rect box{};  // text outside of it is left out
    bool right_to_left = false;
    OCG::Context* layers = nullptr;
    CellFinder* cells = nullptr;  // of the recognized tables, if there are any
    const std::atomic<bool>* cancel = nullptr;
  };
  using Taker = std::function<void(RunPtr, uint32_t direction)>;

  GlyphIntake(const Settings& settings, Taker taker);
  void Read(const Page& page);

  const Direction* FindDirection(uint32_t code) const noexcept;
  // What shapes and pictures cover of the runs up to a number
  struct Cover {
    Rect box;
    uint32_t last_run;
  };
  const std::vector<Cover>& GetCovers() const noexcept { return m_covers; }
  // Whether a blank that is drawn without letters stands there, in the frame of the direction. Some programs draw all
  // blanks of a line first, and then the words.
  bool HasBlank(uint32_t direction, double baseline, double left, double right) const;
  bool HasLeftOutInvisible() const noexcept { return m_has_left_out; }

private:
  // What a font says of a code, asked once a page
  struct Character {
    double width = 0;  // in text space at size 1
    uint8_t count = 0;
    char16_t units[10];
    bool is_blank = false;
  };
  struct FontMeasures {
    Font font;
    FontHeight height;
    bool is_upright = true;
    std::vector<Character> simple;  // of codes of one byte; width -1: not asked yet
    std::unordered_map<uint32_t, Character> others;
  };
  struct TextPlace {  // of one element
    Matrix2D to_page;
    uint32_t direction;
    std::optional<Matrix2D> to_frame;  // none: the text runs there as on the page
    Style style;
    double size;
  };

  struct PlacedQuad {
    Quad quad;
    Rect box;  // around it
    Point origin;
  };

  struct InkColor {
    ColorSpace::Type type = ColorSpace::e_null;
    const SDF::Obj* space = nullptr;
    ColorPt color;
    uint8_t red = 0, green = 0, blue = 0;
  };

  struct Blank {
    uint32_t direction;
    int64_t row;  // a quarter of a point high
    double x;
    auto operator<=>(const Blank&) const = default;
  };
  static int64_t RowOf(double baseline) noexcept { return std::llround(baseline * 4); }

  void Walk();
  void Add(const Element& element);
  void AddForm(const Element& form);
  void AddText(const Element& text);
  void AddShape(const Element& element);
  void BeginMark(const Element& mark);
  void EndMark();
  void EndActualText();

  FontMeasures& GetMeasures(const Font& font);
  Character& GetCharacter(FontMeasures& measures, uint32_t code) const;
  std::optional<TextPlace> FindPlace(const Element& text, const FontMeasures& measures);
  uint32_t FindDirectionOf(double x, double y);
  Style GetStyle(const GState& state, double size) const;
  const InkColor& GetColor(const GState& state) const;
  static bool HasInk(const GState& state);
  void AddGlyph(const TextPlace& place, const Character& character, const PlacedQuad& glyph);
  void AddBlank();
  void AddLoneBlank(const TextPlace& place, Point middle);
  bool IsAtPen(const Element& text, const TextPlace& place) const;
  bool GoesOn(const Element& text, const TextPlace& place) const;
  void BeginRun(const TextPlace& place, double adjustment);
  void GoToCell(const TextPlace& place, const Rect& glyph);
  void EndWord();
  void EndRun();

  Settings m_settings;
  Taker m_take;
  ElementReaderImpl m_reader;
  std::vector<Rect> m_clips;
  size_t m_first_clip = 1;  // that the content which is open may end
  std::vector<const SDF::Obj*> m_forms;
  std::unordered_map<const SDF::Obj*, FontMeasures> m_fonts;
  std::vector<Direction> m_directions;
  std::vector<Cover> m_covers;
  std::vector<Blank> m_blanks;
  mutable InkColor m_color{};  // of the last text

  int m_skipped_marks = 0;  // open ones, from that of a watermark on
  int m_actual_marks = 0;   // the same from the one whose text stands for what it holds
  std::u16string m_actual_text;
  RunPtr m_actual_run;
  uint32_t m_actual_direction = 0;

  RunPtr m_run;
  std::vector<Glyph> m_word;  // its last one, while it is read
  uint32_t m_direction = 0;
  Point m_pen;    // behind the last text, on the page
  Point m_blank;  // where the last blank began
  bool m_after_blank = false;
  bool m_begins_text = false;   // a blank before it counts only where the text goes on from it
  bool m_has_left_out = false;  // text without ink
  int32_t m_position = 0;
  uint32_t m_run_number = 0;
};

bool IsBlank(char16_t unit) noexcept;

}  // namespace qox::PDF::Text
