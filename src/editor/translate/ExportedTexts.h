// What paragraphs said when they were exported. Templates of one's own needn't have the sources, and what comes back
// still finds its paragraph after others were added or removed.
//
//   catalog /Ulvex << /ExportedTexts << /3 (a number of four bytes for each paragraph of page 3) >> >>
#pragma once

#include <map>
#include <string>
#include <vector>

#include "sdf/objects/Objects.h"

namespace qox::PDF::Editor {

// By which translations find their paragraphs: programs may change blanks, and ligatures are exported as letters.
std::u32string GetParagraphKey(const std::u32string& text);

class ExportedTexts {
public:
  explicit ExportedTexts(SDF::Document& doc);

  // Pages and paragraphs count from 1.
  void Note(uint32_t page, uint32_t paragraph, const std::u32string& key);
  bool IsText(uint32_t page, uint32_t paragraph, const std::u32string& key) const;
  bool HasText(uint32_t page, const std::u32string& key) const;  // any of its paragraphs
  void Save();

private:
  SDF::Document& m_doc;
  std::map<uint32_t, std::vector<uint32_t>> m_pages;  // 0: the paragraph wasn't exported
  bool m_is_changed = false;
};

}  // namespace qox::PDF::Editor
