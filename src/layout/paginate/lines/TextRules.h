// The lines under, through and around text. Pieces of text next to each other get one line when it looks the same.
#pragma once

#include "graphics/font/FreeTypeFace.h"
#include "layout/drawing/ContentHandler.h"
#include "layout/styles/ResolvedFormat.h"
#include "layout/values/Fine.h"

namespace qox::Layout {

class TextRules {
public:
  explicit TextRules(iContentHandler& drawing) : m_drawing(drawing) {}
  ~TextRules() {
    Draw();
    DrawBox();
  }
  TextRules(const TextRules&) = delete;
  TextRules& operator=(const TextRules&) = delete;

  void AddBorder(const Border& border, Area area);

  // Lines through letters that are raised go up with them.
  void Add(const ResolvedFormat& format, const FT::FreeTypeFace& face, Unit raise, Fine x, Fine width);

private:
  struct Rule {
    Unit middle = 0, thickness = 0;  // below the baseline; without thickness there is none
    Underline kind = Underline::none;
    uint32_t color = 0;
    friend bool operator==(const Rule&, const Rule&) = default;
  };
  struct Rules {
    Rule under, through;
    friend bool operator==(const Rules&, const Rules&) = default;
  };

  static Rules GetRules(const ResolvedFormat& format, const FT::FreeTypeFace& face, Unit raise);
  void Draw();
  void Draw(const Rule& rule);
  void DrawWave(const Rule& rule, Unit middle);
  void DrawBox();

  iContentHandler& m_drawing;
  Rules m_rules;
  Fine m_begin, m_end;
  Border m_border;
  Area m_box;
};

}  // namespace qox::Layout
