/*
 * Gathers what all slides of a presentation share: size, first number, theme, default text style,
 * fonts and the list of slides to show. The constructor reads all of this once. Layouts and
 * masters are read when a slide first asks for one, and m_pages then keeps them, so pointers to
 * them hold as long as the deck does.
 */
#include "ooxml/slide/deck/Deck.h"

#include <algorithm>

#include "io/packages/XMLParser.h"
#include "io/schema/office/p.h"
#include "ooxml/office/OfficeErrors.h"
#include "ooxml/slide/deck/SlideFonts.h"
#include "ooxml/values/Attempt.h"
#include "ooxml/values/Lengths.h"

namespace qox::Slides {

namespace {

namespace p = XML::p;
using XML::Node;

// Each side is kept between 1 and 56 inches, and a missing one counts as 1 inch. A cx of 12192000
// stays as it is; a cx of 0 becomes 914400.
Layout::Vec ReadSize(const Node& size) {
  constexpr XML::Emu kInch = 914400, kLeast = kInch, kMost = 56 * kInch;  // that programs let users choose
  const auto get = [&](auto length) {
    return OOXML::ToUnits(std::clamp(size.Get(length).value_or(kLeast), kLeast, kMost));
  };
  return {get(p::SlideSize::cx), get(p::SlideSize::cy)};
}

// Reads no more than the beginning of a slide. Whoever reads all of it will tell what is wrong.
bool IsHidden(const opc::Part& slide) try {
  const std::unique_ptr<Filters::Filter> file = slide.Open();
  if (!file) return false;
  Filters::FilterReader reader(*file);
  XML::XMLParser parser(reader, false);
  // The attribute belongs to the root element, so one step of the parser is enough. A slide
  // without it is shown.
  const char* shows = parser.Advance() ? parser.FindAttribute("show") : nullptr;
  return shows && (StringRef(shows) == "0" || StringRef(shows) == "false");
} catch (const Common::Exception&) {
  return false;
}

}  // namespace

Deck::Deck(OOXML::OfficeFile office_file, OOXML::OfficeOptions wanted, RunInfo& info)
    : file(std::move(office_file)), options(std::move(wanted)) {
  const Node* presentation = file.main->Content().Root().Child(p::el::presentation);
  const Node* slide_size = Descend(presentation, p::el::sldSz);
  if (!slide_size) QOX_FAIL_BAD_DOCUMENT("The presentation doesn't say how large its slides are.");
  size = ReadSize(*slide_size);
  first_number = presentation->Get(p::Presentation::firstSlideNum).value_or(1);
  text_style = presentation->Child(p::el::defaultTextStyle);
  // Pages take this theme when they have no other and GetColors dereferences it, so it must never
  // be null. If reading the presentation's own theme throws, the assignment doesn't happen and
  // this one stays.
  theme = std::make_shared<const OOXML::FlowTheme>();
  if (opc::Part* own = file.main->Related("/theme"))
    OOXML::Attempt(info, "The theme of the presentation is left out",
                   [&] { theme = std::make_shared<const OOXML::FlowTheme>(own->Content().Root(), own); });
  fonts = ReadFonts(*presentation, *file.main);
  ListSlides(*presentation);
}

void Deck::ListSlides(const Node& presentation) {
  const Node* list = presentation.Child(p::el::sldIdLst);
  if (!list) return;
  for (XML::Walk walk(*list); const Node* entry = walk.Next();) {
    opc::Part* slide = file.main->Related(entry->Get(p::SlideIdListEntry::r_id).value_or(StringRef()));
    const bool is_known = entry->Get(p::Slide::show).has_value();  // packages of old files list only what is shown
    if (slide && !is_known && IsHidden(*slide)) continue;
    // Null is listed too, so that a slide that isn't in the file keeps its place and its number.
    // Hidden slides take no number: with the second of three hidden, the third becomes entry 1
    // and, counting from 1, slide 2.
    slides.push_back(slide);
    if (slide) m_shown.insert(slide);
  }
}

const SlidePage* Deck::FindPage(opc::Part* part, bool is_layout, RunInfo& info) {
  if (!part) return nullptr;
  // The entry is made before the page is read. A part that can't be read stays null there and
  // isn't tried again.
  const auto [known, is_new] = m_pages.try_emplace(part);
  if (!is_new) return known->second.get();
  // This may add the master to m_pages while `known` is in use; iterators of a std::map survive
  // that. The master is asked for with is_layout false, so the recursion ends there.
  const SlidePage* master = is_layout ? FindPage(part->Related("/slideMaster"), false, info) : nullptr;
  OOXML::Attempt(info, part->Name().ToStdString() + " is left out", [&] {
    SlidePage page = ReadSlidePage(*part, master, theme);
    TakePatterns(page);
    known->second = std::make_unique<const SlidePage>(std::move(page));
  });
  return known->second.get();
}

}  // namespace qox::Slides
