// The links and marks that lie over the text of a page. While the text is written, they learn which of its letters they
// cover; by these, callers ask for marks and change them.
#pragma once

#include <string>
#include <vector>

#include "graphics/vector/Quad.h"
#include "pdf/annot/Annot.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::HTML {

struct ReflowMark {
  PDF::Annot::Type type;
  std::vector<Rect> areas;
  std::string target{};  // of a link

  // Of highlights, underlines, squiggly lines and strike-outs
  int32_t id = 0;       // from 1, in the order of the text; 0: it covers none
  int32_t index = -1;   // among the page's annotations; -1: it was removed
  UString unique_id{};  // may be empty
  uint32_t color = 0;   // 0xRRGGBB
  double opacity = 1;
  std::vector<int32_t> ranges{};  // the first and the last letter of each stretch
};

class ReflowMarks {
public:
  explicit ReflowMarks(const PDF::Page& page);

  const ReflowMark& Get(size_t mark) const { return m_marks[mark]; }
  std::vector<uint32_t> FindOn(const Rect& line) const;
  std::vector<uint32_t> FindAt(const std::vector<uint32_t>& marks, Point middle) const;  // of a letter
  // The letter with this number has other marks than the one before it.
  void Change(const std::vector<uint32_t>& before, const std::vector<uint32_t>& now, int32_t letter);

  // The marks as JSON: all, or the one with the number; empty when there is none.
  std::string Describe(StringRef number) const;
  // Makes a mark, or changes or removes one, as the JSON text says, and answers with its number; empty when it can't be
  // done. `quads` are the areas of each letter; those of blanks are all zeros.
  std::string Edit(StringRef json, const std::vector<Quad>& quads);

private:
  struct Wish;
  void AddAnnots();
  void AddAddresses();  // that the text names
  int32_t Create(const Wish& wish, const std::vector<Quad>& areas);
  void Change(ReflowMark& mark, const Wish& wish, const std::vector<Quad>& areas);
  void Remove(ReflowMark& mark);

  PDF::Page m_page;
  std::vector<ReflowMark> m_marks;
  std::vector<uint32_t> m_by_id;  // from 1 on
};

}  // namespace qox::HTML
