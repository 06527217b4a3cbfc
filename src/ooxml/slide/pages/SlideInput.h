// Presentations as flow documents, one a page: the door to the rooms of this folder.
#pragma once

#include "layout/document/FlowDocument.h"
#include "layout/elements/insets/Canvas.h"
#include "ooxml/slide/deck/Deck.h"
#include "ooxml/slide/pages/SlideSteps.h"
#include "ooxml/slide/tables/SlideTableStyle.h"

namespace qox::Slides {

class SlideInput {
public:
  SlideInput(OOXML::OfficeFile file, OOXML::OfficeOptions options, RunInfo& info);

  // The next page; null behind the last one. A slide has one, or one for each step of its animations. A presentation
  // without slides has an empty page.
  std::shared_ptr<const Layout::FlowDocument> Read(RunInfo& info);
  double GetProgress() const;  // from 0 to 1

private:
  void DrawSlide(opc::Part* part, Layout::FlowDocument& flow, Layout::Canvas& into, RunInfo& info);
  void ReadNotes(const opc::Part& slide, Layout::FlowDocument& flow, Layout::Paragraph& into, RunInfo& info) const;

  Deck m_deck;
  SlideTableStyles m_tables;
  size_t m_next = 0;                  // the slide that the next page shows
  std::optional<SlideSteps> m_steps;  // of one that has begun
};

}  // namespace qox::Slides
