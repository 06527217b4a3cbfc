/*
 * Builds a package from an old deck: first the masters with their layouts and themes, then the
 * slides with their notes. Parts and the links between them are set up at once, while the trees of
 * masters, title layouts, slides and notes are left to makers that run when the content is asked
 * for. The makers share ownership of SlidePages, and with it of the deck, so they still work after
 * the converter is gone. Slides look up their layout by the identifier of their master, so masters
 * must be added before them.
 */
#include "legacy/slides/deck/OldSlides.h"

#include "io/schema/office/p.h"
#include "legacy/parts/OfficeParts.h"
#include "legacy/parts/OldProperties.h"
#include "legacy/slides/deck/SlideLinks.h"
#include "legacy/slides/deck/SlidePages.h"

namespace qox::Legacy {

namespace {

namespace p = XML::p;
using List = OldDeck::List;
using XML::Node;

// Without a record of show settings a slide counts as shown. Otherwise the flags are the two bytes
// at offset 10, of which bit 4 decides: flags of 5 hide the slide, flags of 3 don't.
bool IsHidden(const OldSlide& slide) {
  constexpr uint16_t kHidden = 4;
  const OfficeRecord* data = slide.GetRecord().Child(SlideRecord::show_data);
  return data && ByteFields(data->body).Get<uint16_t>(10) & kHidden;
}

class DeckConverter {
public:
  // The deck moves into SlidePages, and m_deck refers to it there. The argument is empty after
  // that.
  DeckConverter(std::unique_ptr<const OldDeck> deck, RunInfo& info)
      : m_pages(std::make_shared<SlidePages>(std::move(deck))), m_deck(m_pages->GetDeck()), m_info(info) {}

  std::unique_ptr<opc::Package> Convert() {
    // Title masters lead to main masters, which come first.
    for (const uint16_t kind : {SlideRecord::main_master, SlideRecord::slide})
      for (const OldDeck::Sheet& sheet : m_deck.GetSheets(List::masters))
        if (OldSlide::FindKind(m_deck, sheet) == kind) AddMaster(m_pages->AddMaster(sheet));
    // A pass of its own, so that a master gets one warning and not one for each kind in the loop
    // above.
    for (const OldDeck::Sheet& sheet : m_deck.GetSheets(List::masters))
      if (!OldSlide::IsThere(m_deck, sheet)) m_info.Warn("Master " + std::to_string(sheet.id) + " can't be read");
    XML::Tree tree;
    const Node& presentation = tree.Insert(tree.Root(), p::el::presentation);
    tree.Set(presentation, p::Presentation::firstSlideNum, static_cast<int32_t>(m_deck.GetFirstNumber()));
    const Node& slides = tree.Insert(presentation, p::el::sldIdLst);
    for (const OldDeck::Sheet& sheet : m_deck.GetSheets(List::slides)) AddSlide(sheet, tree, slides);
    // Old files count 576 units to the inch, the new format 914400, which makes 1587.5 for each
    // unit. A slide of 5760 by 4320 units becomes 9144000 by 6858000, ten inches by seven and a
    // half.
    constexpr double kEmusOfUnit = 914400 / 576.0;
    const auto [width, height] = m_deck.GetSlideSize();
    const Node& size = tree.Insert(presentation, p::el::sldSz);
    tree.Set(size, p::SlideSize::cx, static_cast<XML::Emu>(width * kEmusOfUnit));
    tree.Set(size, p::SlideSize::cy, static_cast<XML::Emu>(height * kEmusOfUnit));
    m_pages->FindStyles(0).Write(tree, tree.Insert(presentation, p::el::defaultTextStyle), SlideTextType::other,
                                 m_deck);
    // The tree is moved away here, so all that belongs to the presentation must be written before,
    // the list of slides included.
    m_main.SetTree(std::move(tree));
    // Known only now, as the pictures of masters and slides are looked for while their parts are
    // added.
    if (m_links.LacksPictures())
      m_info.Warn("Pictures that are damaged or in the format of old Macs (PICT) are left out");
    return std::move(m_package);
  }

private:
  // A title master is a layout, which has shapes in the place of the main master's.
  void AddMaster(const OldSlide& master) {
    const bool is_title = master.GetRecord().type == SlideRecord::slide;
    // A title master is hung on the part of its main master. If no main master was added there is
    // nothing to hang it on, and it is left out.
    opc::Part* main = is_title ? Find(m_masters, master.GetMaster()) : &AddPart(m_main, PartKind::slide_master);
    if (!main) return;
    opc::Part& layout = AddPart(*main, PartKind::slide_layout);
    LinkPart(layout, *main, PartKind::slide_master);
    // Slides refer to a master by its identifier but link to a layout, so each master has one
    // here, be it empty as for main masters.
    m_layouts.emplace(master.GetSheet().id, &layout);
    if (is_title) {
      // The reference to the master stays good because SlidePages owns it behind a pointer, and
      // the maker keeps SlidePages alive.
      layout.SetMaker([pages = m_pages, &master] { return pages->MakeTitleLayout(master); });
      if (!master.TakesColours()) AddColours(layout, master);
    } else {
      layout.SetTree(MakeEmptyLayout());
      main->SetMaker([pages = m_pages, &master] { return pages->MakeMaster(master); });
      AddPart(*main, PartKind::theme).SetTree(MakeTheme(master.FindColours(), false));
      m_masters.emplace(master.GetSheet().id, main);
    }
    m_links.Add(is_title ? layout : *main, master);
  }

  // Slides without a master take the first one.
  static opc::Part* Find(const std::map<uint32_t, opc::Part*>& parts, uint32_t id) {
    // An unknown identifier falls back to the part with the lowest one, as the map is sorted by
    // them. Null is returned only when the map is empty.
    const auto found = parts.find(id);
    if (found != parts.end()) return found->second;
    return parts.empty() ? nullptr : parts.begin()->second;
  }

  static void AddColours(opc::Part& part, const OldSlide& slide) {
    if (const OfficeRecord* colours = slide.FindColours())
      AddPart(part, PartKind::theme_override).SetTree(MakeTheme(colours, true));
  }

  // What can't be read is an empty page, so that links and numbers stay right.
  void AddSlide(const OldDeck::Sheet& sheet, XML::Tree& tree, const Node& slides) {
    const auto slide = OldSlide::IsThere(m_deck, sheet) ? std::make_unique<const OldSlide>(m_deck, sheet) : nullptr;
    // Leaves before a part is added, so a hidden slide has neither a part nor an entry in the
    // list, and the next one takes its place.
    if (slide && IsHidden(*slide)) return;
    std::string id;
    opc::Part& part = AddPart(m_main, PartKind::slide, &id);
    // Takes the sheet by value and reads the slide anew when asked, because the slide read above
    // is gone at the end of this function.
    part.SetMaker([pages = m_pages, sheet] { return pages->MakeSlide(sheet); });
    const Node& entry = tree.Insert(slides, p::el::sldId);
    tree.Set(entry, p::SlideIdListEntry::r_id, id);
    tree.Set(entry, p::Slide::show, true);  // readers needn't ask the slide, which would be made for that
    if (slide)
      AddRelated(part, *slide);
    else
      m_info.Warn("Slide " + std::to_string(sheet.id) + " can't be read");
  }

  void AddRelated(opc::Part& part, const OldSlide& slide) {
    if (opc::Part* layout = Find(m_layouts, slide.GetMaster())) LinkPart(part, *layout, PartKind::slide_layout);
    if (!slide.TakesColours()) AddColours(part, slide);
    m_links.Add(part, slide);
    // Notes that aren't found or can't be read are left out without a warning, and the slide stays
    // as it is.
    const OldDeck::Sheet* notes = m_deck.FindSheet(List::notes, slide.GetNotes());
    if (notes && OldSlide::IsThere(m_deck, *notes))
      AddPart(part, PartKind::notes_slide).SetMaker([pages = m_pages, sheet = *notes] {
        return pages->MakeNotes(sheet);
      });
  }

  // The order of these members matters, as they are initialized from top to bottom: m_main needs
  // the package, m_deck needs m_pages, and m_links needs m_deck.
  std::unique_ptr<opc::Package> m_package = std::make_unique<opc::Package>();
  opc::Part& m_main = AddPart(*m_package, PartKind::presentation);
  const std::shared_ptr<SlidePages> m_pages;
  const OldDeck& m_deck;
  RunInfo& m_info;
  SlideLinks m_links{m_deck};
  std::map<uint32_t, opc::Part*> m_masters, m_layouts;
};

}  // namespace

std::unique_ptr<opc::Package> ConvertOldSlides(CompoundFile file, StringRef password, RunInfo& info) {
  std::unique_ptr<opc::Package> package =
      DeckConverter(std::make_unique<const OldDeck>(file, password, info), info).Convert();
  AddProperties(*package, file);
  return package;
}

}  // namespace qox::Legacy
