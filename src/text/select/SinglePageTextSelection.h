// What a user selects on one page with the mouse. Each request replaces what was selected before.
#pragma once

#include <atomic>

#include "text/page/TextExtractor.h"
#include "text/select/PageBlocks.h"
#include "text/select/SelectionOutput.h"

namespace qox::PDF::Text {

class SinglePageTextSelection {
public:
  // How the next requests select
  struct Options {
    uint32_t extraction = 0;  // see Option; ligatures always stay
    bool right_to_left = false;
    OCG::Context* layers = nullptr;  // must last as long as requests are made
    bool has_own_layers = false;     // else the document's own configuration says what shows
    bool with_html = false;
    bool snaps_start = false, snaps_end = false;  // to the next punctuation, so that words are selected whole
    bool starts_anywhere = false;                 // also beside the text
  };
  Options options;

  // Reads the text, unless it is there. False when it was cancelled.
  bool PreparePage(const Page& page, const std::atomic<bool>* cancel = nullptr);
  bool IsPrepared() const noexcept { return m_page.GetSDFObj(); }
  void ReleaseText();  // what is selected stays

  // These read the page when they must, and are true when something is selected. Places are on the page.
  bool SelectByRect(const Page& page, const Rect& area, bool whole_line = false);
  bool SelectByStruct(const Page& page, Point start, Point end);  // along the text
  // To the beginning or the end of the page. `forward` is the direction of the whole selection, which goes on there.
  bool SelectToPageEdge(const Page& page, Point from, bool to_end, bool forward);
  void Select(SelectedText text) { m_selected = std::move(text); }  // found in another way
  void Clear() { m_selected = {}; }

  const SelectedText& GetSelected() const noexcept { return m_selected; }
  bool IntersectsText(const Rect& area) const;
  // The places next to two points; see PageBlocks. None when there is no text around.
  std::optional<PageBlocks::Range> FindPlaces(const Page& page, Point start, Point end);

private:
  void ExtendBeyond(Point end, bool is_backward, PageBlocks::Range& range) const;
  void Write(const PageBlocks::Range& range);

  Page m_page;  // that is prepared
  TextExtractor m_extractor;
  PageBlocks m_blocks;
  SelectedText m_selected;
};

}  // namespace qox::PDF::Text
