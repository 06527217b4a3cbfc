/*
 * Makes the trees of slides, notes, masters and layouts from the records of the deck. WritePage
 * does the part they have in common, background and shapes, and the makers add what is special to
 * each. Masters are kept by identifier together with their text styles, which slides then look up;
 * so AddMaster has to run for them before a slide is made. The makers are const and build a new
 * tree for each call.
 */
#include "legacy/slides/deck/SlidePages.h"

#include "io/schema/office/a.h"
#include "io/schema/office/p.h"
#include "legacy/slides/parts/OldSlideSteps.h"
#include "legacy/slides/shapes/OldSlideShapes.h"
#include "legacy/slides/shapes/SlidePlaceholder.h"

namespace qox::Legacy {

namespace {

namespace a = XML::a;
namespace p = XML::p;
using XML::Node;

constexpr uint16_t kFillType = 384, kFillColour = 385, kIsFilled = 443;

// Writes nothing where the slide takes the background of its master, so that the page inherits it.
// A sheet without a master has nowhere to take one from and writes its own, whatever its flag
// says.
void WriteBackground(XML::Tree& tree, const Node& data, const OldSlide& slide) {
  const OfficeRecord* shape = slide.FindBackground();
  if (!shape || (slide.GetMaster() && slide.TakesBackground())) return;
  const ShapeOptions options(*shape);
  if (!options.Has(kFillType) && !options.Has(kFillColour)) return;
  WriteFill(tree, tree.Insert(tree.Insert(data, p::el::bg), p::el::bgPr), options, slide.GetLookSource());
}

// Returns p:spTree.
const Node& WritePage(XML::Tree& tree, const Node& page, const SlideTextSource& source) {
  const Node& data = tree.Insert(page, p::el::cSld);
  WriteBackground(tree, data, source.slide);
  const Node& shapes = tree.Insert(data, p::el::spTree);
  WriteSlideShapes(tree, shapes, source);
  return shapes;
}

// Looks at the direct children of the slide's group of shapes; a placeholder within a nested group
// isn't found.
const OfficeRecord* FindMark(const OldSlide& slide, SlideMark mark) {
  const OfficeRecord* group = slide.FindShapes();
  if (!group) return nullptr;
  for (const OfficeRecord& shape : group->Children(RecordType::shape_container))
    if (const auto placeholder = SlidePlaceholder::Read(shape); placeholder && placeholder->Is(mark)) return &shape;
  return nullptr;
}

}  // namespace

const OldSlide& SlidePages::AddMaster(const OldDeck::Sheet& sheet) {
  auto slide = std::make_unique<const OldSlide>(*m_deck, sheet);
  const auto main = m_masters.find(slide->GetMaster());
  // A title master shares the styles of its main master, found by the identifier it refers to. A
  // main master finds none and reads its own. If a title master came first, it would be taken for
  // one with styles of its own.
  auto styles = main != m_masters.end() ? main->second.styles
                                        : std::make_shared<const OldTextStyles>(*m_deck, &slide->GetRecord());
  // With a duplicate identifier the first master stays, and it is the one returned. The slide lies
  // behind a pointer, so its address holds while the map grows.
  return *m_masters.try_emplace(sheet.id, Master{std::move(slide), std::move(styles)}).first->second.slide;
}

const OldTextStyles& SlidePages::FindStyles(uint32_t master) const {
  // Unlike WriteMarks, this has an answer for each identifier: an unknown one gets the styles of
  // the master with the lowest, and a deck without masters the usual ones.
  if (m_masters.empty()) return m_usual_styles;
  const auto found = m_masters.find(master);
  return *(found == m_masters.end() ? m_masters.begin() : found)->second.styles;
}

// Date, number and footer stand on the master. Slides show them when their settings say so.
void SlidePages::WriteMarks(XML::Tree& tree, const Node& shapes, const SlideTextSource& source) const {
  const OldSlide& slide = source.slide;
  const SlideFooters& footers = source.footers;
  const auto master = m_masters.find(slide.GetMaster());
  if (master == m_masters.end()) return;
  // The number also needs the shapes of the master to be shown, and the date needs a text. Date
  // and footer are written even if the slide hides the master's shapes.
  const std::pair<SlideMark, bool> kMarks[] = {{SlideMark::number, footers.has_number && slide.ShowsMaster()},
                                               {SlideMark::date, footers.has_date && !footers.date.empty()},
                                               {SlideMark::footer, footers.has_footer}};
  for (const auto& [mark, is_shown] : kMarks) {
    // A slide that has its own placeholder for the mark keeps it. The master's would be a second
    // one on the page.
    const OfficeRecord* shape = is_shown && !FindMark(slide, mark) ? FindMark(*master->second.slide, mark) : nullptr;
    if (!shape) continue;
    // A footer without text is still worth writing when its shape is filled, since the fill can be
    // seen.
    const bool is_seen =
        mark != SlideMark::footer || !footers.footer.empty() || ShapeOptions(*shape).GetFlag(kIsFilled, false);
    // The shape comes from the master but the source is the slide's, so the texts are those of
    // this slide.
    if (is_seen) WriteSlideShape(tree, shapes, *shape, source);
  }
}

XML::Tree SlidePages::MakeSlide(const OldDeck::Sheet& sheet) const {
  const OldSlide slide(*m_deck, sheet);
  const SlideFooters footers = SlideFooters::Read(slide);
  const SlideTextSource source{slide, FindStyles(slide.GetMaster()), footers};
  XML::Tree tree;
  const Node& page = tree.Insert(tree.Root(), p::el::sld);
  // Written only when false, as true is what the format assumes when the attribute is missing.
  if (!slide.ShowsMaster()) tree.Set(page, p::Slide::showMasterSp, false);
  // The marks are appended to the tree that WritePage returns. They come behind the slide's own
  // shapes and so lie on top of them.
  WriteMarks(tree, WritePage(tree, page, source), source);
  WriteSlideSteps(tree, page, slide);
  return tree;
}

XML::Tree SlidePages::MakeNotes(const OldDeck::Sheet& sheet) const {
  const OldSlide notes(*m_deck, sheet);
  const SlideFooters footers = SlideFooters::Read(notes);
  XML::Tree tree;
  // Notes get the usual styles and not those of a slide master.
  WritePage(tree, tree.Insert(tree.Root(), p::el::notes), {notes, m_usual_styles, footers});
  return tree;
}

XML::Tree SlidePages::MakeMaster(const OldSlide& master) const {
  // AddMaster has stored the styles under this identifier, so the fallback to another master isn't
  // needed here.
  const OldTextStyles& styles = FindStyles(master.GetSheet().id);
  XML::Tree tree;
  const Node& page = tree.Insert(tree.Root(), p::el::sldMaster);
  WritePage(tree, page, {master, styles, {}});
  const Node& list = tree.Insert(page, p::el::txStyles);
  styles.Write(tree, tree.Insert(list, p::el::titleStyle), SlideTextType::title, *m_deck);
  styles.Write(tree, tree.Insert(list, p::el::bodyStyle), SlideTextType::body, *m_deck);
  styles.Write(tree, tree.Insert(list, p::el::otherStyle), SlideTextType::other, *m_deck);
  return tree;
}

XML::Tree SlidePages::MakeTitleLayout(const OldSlide& master) const {
  XML::Tree tree;
  const Node& page = tree.Insert(tree.Root(), p::el::sldLayout);
  // Otherwise the shapes of the main master would be drawn as well, beneath those of the title
  // master.
  tree.Set(page, p::SlideLayout::showMasterSp, false);
  WritePage(tree, page, {master, FindStyles(master.GetSheet().id), {}});
  return tree;
}

// A layout between a main master and its slides that adds no shapes. The master's own show through
// it.
XML::Tree MakeEmptyLayout() {
  XML::Tree tree;
  tree.Insert(tree.Insert(tree.Insert(tree.Root(), p::el::sldLayout), p::el::cSld), p::el::spTree);
  return tree;
}

// Eight colours of four bytes each have to fill twelve places, so some are used again: accent3 is
// the background, and accent4 to accent6 repeat accent2. The number beside a name is the place in
// the record; accent1 has 4 and is read at byte 16. Without colours only the bare root is
// returned.
XML::Tree MakeTheme(const OfficeRecord* colours, bool is_override) {
  // Background, text, shadows, titles, fills, accent, links, visited links
  constexpr std::pair<XML::Name, size_t> kColours[] = {{a::el::dk1, 1},     {a::el::lt1, 0},     {a::el::dk2, 3},
                                                       {a::el::lt2, 2},     {a::el::accent1, 4}, {a::el::accent2, 5},
                                                       {a::el::accent3, 0}, {a::el::accent4, 5}, {a::el::accent5, 5},
                                                       {a::el::accent6, 5}, {a::el::hlink, 6},   {a::el::folHlink, 7}};
  XML::Tree tree;
  const Node& root = tree.Insert(tree.Root(), is_override ? a::el::themeOverride : a::el::theme);
  if (!colours) return tree;
  // An override holds the scheme directly, a theme within a:themeElements.
  const Node& scheme = tree.Insert(is_override ? root : tree.Insert(root, a::el::themeElements), a::el::clrScheme);
  const ByteFields fields(colours->body);
  for (const auto& [name, place] : kColours)
    WriteSlideColour(tree, tree.Insert(scheme, name), fields.Get<uint32_t>(4 * place) & 0xFFFFFF);
  return tree;
}

}  // namespace qox::Legacy
