// The text that a user selects in a viewer with the mouse, over as many pages as it takes. One thread uses it at a
// time, and holds the document's lock.
#pragma once

#include "text/search/Highlights.h"
#include "text/select/TextSelectionData.h"
#include "viewer/core/ShownDocument.h"
#include "viewer/layout/Viewport.h"

namespace qox::View {

// What is selected on a page
struct TextPart {
  int32_t page = -1;  // -1: nothing
  std::vector<Quad> quads = {};
  UString text = {};
  std::string html = {};
};

enum TextSelectionMode : uint32_t { e_along_text, e_in_rectangle, e_along_text_from_anywhere };

struct PagePoint {
  uint32_t page;
  Point point;
};

class TextPointer {
public:
  explicit TextPointer(const std::shared_ptr<ShownDocument>& shown);

  // All that follows selects with these.
  void SetLanguage(bool right_to_left);
  void SetLayers(std::shared_ptr<const PDF::OCG::Context> layers);

  // Each is true when something is selected. With the snaps, words at that end are selected whole.
  bool SelectAlong(PagePoint start, PagePoint end, uint32_t mode, bool snaps_start, bool snaps_end);
  bool SelectSmartly(PagePoint start, PagePoint end, uint32_t mode);  // they are, until the mouse goes back
  bool SelectInRectangle(const Viewport& view, Rect screen);
  bool SelectAll(uint32_t num_pages);
  bool Select(const TextPart& part);
  bool Select(PDF::Text::Highlights highlights);
  void Clear();

  TextPart GetSelected(uint32_t page) const;  // 0: on the first page that has something
  uint32_t GetFirstPage() const { return m_text.GetFirstPage(); }
  uint32_t GetLastPage() const { return m_text.GetLastPage(); }
  // The areas on each page, for the picture of the window
  using Areas = std::map<uint32_t, std::vector<Quad>>;
  std::shared_ptr<const Areas> GetAreas() const;

  void PrepareWords(uint32_t page) { m_text.PrepareWords(page); }
  const PDF::Text::SinglePageTextSelection* FindPrepared(uint32_t page) { return m_text.FindPrepared(page); }

private:
  bool SelectWhole(uint32_t page);
  std::optional<PDF::Text::PageBlocks::Range> FindWords(const PagePoint& start, const PagePoint& end);
  void UpdateSnapping(const PDF::Text::PageBlocks::Range& words, const PagePoint& start, const PagePoint& end);

  PDF::PDFDoc m_doc;
  std::shared_ptr<const PDF::OCG::Context> m_layers;
  std::unique_ptr<PDF::OCG::Context> m_own_layers;  // reading text leaves marks in it
  PDF::Text::TextSelectionData m_text;
  std::set<uint32_t> m_whole;  // pages between the ends of a long selection: they stay as they are while it grows

  // The last ends of a selection whose words snap
  struct WordEnd {
    Rect box;
    uint32_t page = 0;
    int glyph = -1;
    bool operator==(const WordEnd& other) const { return page == other.page && box.Equals(other.box); }
  };
  struct Snapping {
    WordEnd start, end;
    bool has_begun = false;
    bool may_snap_start = true, snaps_start = false, snaps_end = false;
  } m_snapping;
};

}  // namespace qox::View
