// The text of a page in the order in which people type it. The page's own text holds words of right-to-left scripts as
// they are drawn.
//
// A position names a code among the bytes of all text that the page shows, so it stays good as long as the content
// does.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "text/page/PageText.h"

namespace qox::PDF::Text {

class LogicalText {
public:
  LogicalText(std::shared_ptr<const PageText> page, bool right_to_left);

  const std::u16string& GetUnits() const noexcept { return m_units; }
  int32_t GetPosition(size_t unit) const noexcept { return m_page->positions[m_places[unit]]; }  // below 0: none
  Quad GetQuad(size_t unit) const noexcept;

  // What stands at the positions, with the blanks and line feeds between it.
  std::u16string GetText(int64_t first, int64_t count) const;
  // Adds the areas of the text at the positions, one for what stands together in a line, to those that `quads` has.
  void AddQuads(int64_t first, int64_t count, std::vector<Quad>& quads) const;
  bool HasTextBetween(int32_t position, int32_t other) const;  // and not at them

private:
  void Append(std::u16string_view line, size_t begin, bool right_to_left);
  std::vector<uint32_t> FindUnits(int64_t first, int64_t count) const;  // in their order

  std::shared_ptr<const PageText> m_page;
  std::u16string m_units;
  std::vector<uint32_t> m_places;       // a unit: where it stands in the page's own text
  std::vector<uint32_t> m_by_position;  // units that have one
};

}  // namespace qox::PDF::Text
