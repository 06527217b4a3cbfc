// What a presentation says of all its slides. Its slides are read one by one, its layouts and masters once for all of
// them.
#pragma once

#include <map>
#include <set>

#include "base/sys/RunInfo.h"
#include "layout/paginate/fonts/EmbeddedFonts.h"
#include "ooxml/office/OfficeFile.h"
#include "ooxml/office/OfficeOptions.h"
#include "ooxml/slide/deck/SlidePage.h"

namespace qox::Slides {

class Deck {
public:
  // A presentation that doesn't say how large its slides are is an error.
  Deck(OOXML::OfficeFile file, OOXML::OfficeOptions wanted, RunInfo& info);

  // Null when there is none, or none that can be read.
  const SlidePage* FindLayout(const opc::Part& slide, RunInfo& info) {
    return FindPage(slide.Related("/slideLayout"), true, info);
  }
  bool Shows(const opc::Part& slide) const { return m_shown.contains(&slide); }

  const OOXML::OfficeFile file;
  const OOXML::OfficeOptions options;

private:
  const SlidePage* FindPage(opc::Part* part, bool is_layout, RunInfo& info);
  void ListSlides(const XML::Node& presentation);

  std::map<const opc::Part*, std::unique_ptr<const SlidePage>> m_pages;  // layouts and masters
  std::set<const opc::Part*> m_shown;

public:
  Layout::Vec size;
  int32_t first_number = 1;
  std::vector<opc::Part*> slides;                 // without hidden ones; null for those that aren't in the file
  std::shared_ptr<const OOXML::FlowTheme> theme;  // of slides that have no layout or master
  const XML::Node* text_style = nullptr;          // p:defaultTextStyle
  std::shared_ptr<const Layout::EmbeddedFonts> fonts;
};

}  // namespace qox::Slides
