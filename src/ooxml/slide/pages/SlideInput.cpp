/*
 * Turns a presentation into flow documents of one page each. Read makes the document, its canvas
 * and, on the first page of a slide, the anchor and the notes; DrawSlide reads the slide and draws
 * it over its master and layout. m_next and m_steps carry the state from one call to the next:
 * m_next moves on when a slide has no steps left.
 */
#include "ooxml/slide/pages/SlideInput.h"

#include <algorithm>

#include "layout/elements/insets/Insets.h"
#include "ooxml/drawing/objects/CanvasBuilder.h"
#include "ooxml/office/OfficeInfo.h"
#include "ooxml/slide/pages/SlideHost.h"
#include "ooxml/slide/pages/SlideNotes.h"
#include "ooxml/slide/shapes/CompleteShapes.h"
#include "ooxml/values/Attempt.h"

namespace qox::Slides {

namespace {

using OOXML::DrawingObject;

// Places in a shape tree are those on the slide, whatever it says of its own.
void DrawTree(DrawingObject tree, const SlidePage& page, const Deck& deck, const SlideHost& host,
              Layout::Canvas& into) {
  // The tree is this function's own, copied from a layout or master that other slides still need,
  // or moved from the slide, so it can be changed.
  tree.look.transformation = {};
  CompleteShapes(page, deck.text_style, tree);
  DrawObject(std::move(tree), {0, 0, into.size.x, into.size.y}, host, into);
}

// Draws from back to front: background, master, layout, slide. It moves the slide's shapes away,
// so a slide read once can be drawn once.
void DrawPage(SlidePage& slide, const Deck& deck, const SlideHost& host, Layout::Canvas& into) {
  if (const DrawingObject* background = FindBackground(slide))
    DrawObject(*background, {0, 0, into.size.x, into.size.y}, host, into);
  // A slide that hides what is below hides the master too; a layout can hide the master alone.
  const SlidePage* layout = slide.shows_below ? slide.below : nullptr;
  const SlidePage* master = layout && layout->shows_below ? layout->below : nullptr;
  for (const SlidePage* below : {master, layout})
    if (below) DrawTree(below->shapes, slide, deck, host, into);
  DrawTree(std::move(slide.shapes), slide, deck, host, into);
}

}  // namespace

SlideInput::SlideInput(OOXML::OfficeFile file, OOXML::OfficeOptions options, RunInfo& info)
    : m_deck(std::move(file), std::move(options), info) {
  opc::Part* tables = m_deck.file.main->Related("/tableStyles");
  if (tables) OOXML::Attempt(info, "The styles of tables are left out", [&] { m_tables = SlideTableStyles(*tables); });
}

// If the first of two slides has two clicks that change something and animations are shown, Read
// gives three pages for it and one for the second slide without clicks; the fifth call gives null.
std::shared_ptr<const Layout::FlowDocument> SlideInput::Read(RunInfo& info) {
  const TimedSection timed(info.timer, SectionTimer::e_parsing);
  // At least 1, so that a presentation without slides still gives one page.
  const size_t count = std::max<size_t>(m_deck.slides.size(), 1);
  if (m_next == count) return nullptr;
  opc::Part* part = m_next < m_deck.slides.size() ? m_deck.slides[m_next] : nullptr;

  auto flow = std::make_shared<Layout::FlowDocument>();
  flow->made_for = Layout::DocumentKind::slides;
  flow->fonts = m_deck.fonts;
  if (m_next == 0) flow->about = OOXML::ReadDocumentInfo(*m_deck.file.package);
  flow->GetBody().page = {
      .width = m_deck.size.x, .height = m_deck.size.y, .margins = {}, .header_distance = 0, .footer_distance = 0};
  auto& canvas = flow->GetBody().Add<Layout::Canvas>(m_deck.size);
  if (part && !m_steps) {  // links lead to its first page
    auto& corner = canvas.Add<Layout::Figure>().Add<Layout::Box>().Add<Layout::Paragraph>(flow->style);
    corner.Add<Layout::Anchor>(MakeAnchorName(*part));
    if (m_deck.options.shows_notes) ReadNotes(*part, *flow, corner, info);
  }
  // A null part goes there too, so that the missing slide is reported; a presentation without
  // slides has nothing to report.
  if (!m_deck.slides.empty()) DrawSlide(part, *flow, canvas, info);
  // With steps left, m_next stays and the next call draws the same slide again.
  if (m_steps && !m_steps->IsAtEnd()) return flow;
  // The steps belong to this slide; the next one must start without them.
  m_steps.reset();
  if (part) part->Release();
  ++m_next;
  return flow;
}

void SlideInput::DrawSlide(opc::Part* part, Layout::FlowDocument& flow, Layout::Canvas& into, RunInfo& info) {
  const auto number = static_cast<int32_t>(m_deck.first_number + static_cast<int64_t>(m_next));
  const std::string name = part ? part->Name().ToStdString() : "Slide " + std::to_string(m_next + 1);
  OOXML::Attempt(info, into, name + " is left empty", [&] {
    QOX_REQUIRE(part, "It isn't in the file");
    // Read anew for each step, because hiding and drawing use up the shapes.
    SlidePage slide = ReadSlidePage(*part, m_deck.FindLayout(*part, info), m_deck.theme);
    if (m_deck.options.shows_animations) {
      // Made on the first page of the slide and kept, since they know which step comes next. They
      // hold no nodes of this reading.
      if (!m_steps) m_steps.emplace(slide.timing);
      // Advance comes before HideUnseen on the first page too, where it applies what happens
      // before any click.
      m_steps->Advance();
      m_steps->HideUnseen(slide.shapes);
    }
    DrawPage(slide, m_deck, SlideHost(m_deck, m_tables, slide, number, flow, info), into);
  });
}

// They are a comment on a blank in the corner of the slide.
void SlideInput::ReadNotes(const opc::Part& slide, Layout::FlowDocument& flow, Layout::Paragraph& into,
                           RunInfo& info) const {
  std::string notes;
  // An attempt of its own, so that bad notes don't cost the slide.
  OOXML::Attempt(info, "Notes of " + slide.Name().ToStdString() + " are left out",
                 [&] { notes = Slides::ReadNotes(slide); });
  if (notes.empty()) return;
  // Each page has a new document with no other comments from here, so one number will do. The
  // blank below refers to the comment by it.
  constexpr int32_t kNumber = 0;
  flow.comments[kNumber] = {.author = "Presenter", .text = std::move(notes)};  // readers know them by this name
  auto style = std::make_shared<Layout::Style>();
  style->Set<&Layout::ResolvedFormat::comments>(std::vector{kNumber});
  into.Add<Layout::TextRun>(" ", std::move(style));
}

// Counts finished slides, not pages: with one of four done it is 0.25, and the steps of the second
// don't move it.
double SlideInput::GetProgress() const {
  return static_cast<double>(m_next) / static_cast<double>(std::max<size_t>(m_deck.slides.size(), 1));
}

}  // namespace qox::Slides
