#include "legacy/slides/deck/OldSlides.h"

#include "base/core/Exception.h"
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

bool IsHidden(const OldSlide& slide) {
  constexpr uint16_t kHidden = 4;
  const OfficeRecord* data = slide.GetRecord().Child(SlideRecord::show_data);
  return data && ByteFields(data->body).Get<uint16_t>(10) & kHidden;
}

class DeckConverter {
public:
  DeckConverter(std::unique_ptr<const OldDeck> deck, RunInfo& info)
      : m_pages(std::make_shared<SlidePages>(std::move(deck))), m_deck(m_pages->GetDeck()), m_info(info) {}

  std::unique_ptr<opc::Package> Convert() {
    std::vector<OldDeck::Sheet> title_masters;  // they lead to main masters, which come first
    for (const OldDeck::Sheet& sheet : m_deck.GetSheets(List::masters))
      Attempt(sheet, "Master", [&](const OldSlide& master) {
        if (master.GetRecord().type == SlideRecord::slide)
          title_masters.push_back(sheet);
        else
          AddMaster(master);
      });
    for (const OldDeck::Sheet& sheet : title_masters) AddTitleMaster(OldSlide(m_deck, sheet));
    XML::Tree tree;
    const Node& presentation = tree.Insert(tree.Root(), p::el::presentation);
    tree.Set(presentation, p::Presentation::firstSlideNum, static_cast<int32_t>(m_deck.GetFirstNumber()));
    const Node& slides = tree.Insert(presentation, p::el::sldIdLst);
    for (const OldDeck::Sheet& sheet : m_deck.GetSheets(List::slides)) AddSlide(sheet, tree, slides);
    constexpr double kEmusOfUnit = 914400 / 576.0;
    const auto [width, height] = m_deck.GetSlideSize();
    const Node& size = tree.Insert(presentation, p::el::sldSz);
    tree.Set(size, p::SlideSize::cx, static_cast<XML::Emu>(width * kEmusOfUnit));
    tree.Set(size, p::SlideSize::cy, static_cast<XML::Emu>(height * kEmusOfUnit));
    m_pages->FindStyles(0).Write(tree, tree.Insert(presentation, p::el::defaultTextStyle), SlideTextType::other,
                                 m_deck);
    m_main.SetTree(std::move(tree));
    if (m_links.HasUnreadablePictures()) m_info.Warn("Pictures in the format of old Macs (PICT) are left out");
    return std::move(m_package);
  }

private:
  // What can't be read is told, and stays out.
  template <class Add>
  void Attempt(const OldDeck::Sheet& sheet, const char* what, Add add) {
    try {
      add(OldSlide(m_deck, sheet));
    } catch (const Common::BadAllocException&) {
      throw;
    } catch (const Common::Exception& error) {
      m_info.Warn(what + (" " + std::to_string(sheet.id)) + " can't be read: " + error.GetMessage());
    }
  }

  void AddMaster(const OldSlide& master) {
    const OldDeck::Sheet& sheet = master.GetSheet();
    opc::Part& part = AddPart(m_main, PartKind::slide_master);
    part.SetMaker([pages = m_pages, sheet] { return pages->MakeMaster(sheet); });
    AddPart(part, PartKind::theme).SetTree(MakeTheme(master.FindColours(), false));
    AddLayout(master, part).SetTree(MakeEmptyLayout());
    m_masters.emplace(sheet.id, &part);
    m_links.Add(part, master);
  }

  // It is a layout, which has the shapes of the main master's place.
  void AddTitleMaster(const OldSlide& master) {
    opc::Part* main = Find(m_masters, master.GetMaster());
    if (!main) return;
    opc::Part& layout = AddLayout(master, *main);
    layout.SetMaker([pages = m_pages, sheet = master.GetSheet()] { return pages->MakeTitleLayout(sheet); });
    if (!master.TakesColours()) AddColours(layout, master);
    m_links.Add(layout, master);
  }

  opc::Part& AddLayout(const OldSlide& master, opc::Part& main) {
    m_pages->AddMaster(master);
    opc::Part& layout = AddPart(main, PartKind::slide_layout);
    LinkPart(layout, main, PartKind::slide_master);
    m_layouts.emplace(master.GetSheet().id, &layout);
    return layout;
  }

  // Slides without a master take the first one.
  static opc::Part* Find(const std::map<uint32_t, opc::Part*>& parts, uint32_t id) {
    const auto found = parts.find(id);
    if (found != parts.end()) return found->second;
    return parts.empty() ? nullptr : parts.begin()->second;
  }

  static void AddColours(opc::Part& part, const OldSlide& slide) {
    if (const OfficeRecord* colours = slide.FindColours())
      AddPart(part, PartKind::theme_override).SetTree(MakeTheme(colours, true));
  }

  void AddSlide(const OldDeck::Sheet& sheet, XML::Tree& tree, const Node& slides) {
    bool is_hidden = false;
    std::string id;
    opc::Part& part = AddPart(m_main, PartKind::slide, &id);
    Attempt(sheet, "Slide", [&](const OldSlide& slide) {
      is_hidden = IsHidden(slide);
      if (is_hidden) return;
      if (opc::Part* layout = Find(m_layouts, slide.GetMaster())) LinkPart(part, *layout, PartKind::slide_layout);
      if (!slide.TakesColours()) AddColours(part, slide);
      m_links.Add(part, slide);
      if (const OldDeck::Sheet* notes = m_deck.FindSheet(List::notes, slide.GetNotes()))
        AddPart(part, PartKind::notes_slide).SetMaker([pages = m_pages, sheet = *notes] {
          return pages->MakeNotes(sheet);
        });
    });
    if (is_hidden) return m_package->RemovePart(part);
    part.SetMaker([pages = m_pages, sheet] { return pages->MakeSlide(sheet); });
    const Node& entry = tree.Insert(slides, p::el::sldId);
    tree.Set(entry, p::SlideIdListEntry::r_id, id);
    tree.Set(entry, p::Slide::show, true);  // readers needn't ask the slide, which would be made for that
  }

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
