/*
 * Records for each object what reaches it, then turns that record into a section of the file. The
 * UsedObjects constructor walks the graph use by use; each walk adds its mark to uses, and Place
 * puts a number into order when it is first met, so the sequence of the walks decides the order.
 * FindSection needs the finished marks and so has to wait for the constructor.
 */
#include "sdf/linear/ObjectUses.h"

#include <utility>

#include "sdf/linear/PrimeData.h"

namespace qox::SDF {

// Page 0 stands for none, so the first page leaves page alone and shows in users instead. Pages 3
// and 3 stay 3; 3 and 5 become kManyPages, which no later page changes.
void ObjectUse::Add(const ObjectUse& other) noexcept {
  if (other.page) page = page == 0 || page == other.page ? other.page : kManyPages;
  users |= other.users;
}

Section FindSection(const ObjectUse& use, bool opens_with_outlines) noexcept {
  const auto has = [&use](uint8_t users) { return (use.users & users) != 0; };
  if (has(ObjectUse::e_outlines)) {
    if (opens_with_outlines) return Section::e_first_outlines;
    return has(ObjectUse::e_first_page) ? Section::e_opening : Section::e_outlines;
  }
  // An opening object that later pages use, but not the first, falls through to the test of
  // use.page and gets e_page_and_more, even with kManyPages.
  if (has(ObjectUse::e_opening) && (has(ObjectUse::e_first_page) || !use.page)) return Section::e_opening;
  if (has(ObjectUse::e_first_page)) return Section::e_first_page;
  if (use.page == ObjectUse::kManyPages && !has(ObjectUse::e_opening)) return Section::e_shared;
  if (use.page) return use.users ? Section::e_page_and_more : Section::e_page;
  if (has(ObjectUse::e_thumbnail)) return Section::e_thumbnails;
  if (has(ObjectUse::e_page_tree)) return Section::e_page_tree;
  if (has(ObjectUse::e_prime_data)) return Section::e_prime_data;
  return has(ObjectUse::e_dests) ? Section::e_dests : Section::e_rest;
}

static uint8_t UserOf(const Name& catalog_key) {
  constexpr std::pair<const char*, uint8_t> kUsers[] = {
      {"Outlines", ObjectUse::e_outlines},      {"ViewerPreferences", ObjectUse::e_opening},
      {"PageMode", ObjectUse::e_opening},       {"Threads", ObjectUse::e_opening},
      {"OpenAction", ObjectUse::e_opening},     {"AcroForm", ObjectUse::e_opening},
      {"Pages", ObjectUse::e_page_tree},        {"Dests", ObjectUse::e_dests},
      {kPrimeDataKey, ObjectUse::e_prime_data},
  };
  for (const auto& [key, user] : kUsers)
    if (catalog_key.Text() == key) return user;
  return ObjectUse::e_others;
}

UsedObjects::UsedObjects(ObjectGraph& graph, const std::vector<Indirect*>& pages)
    : uses(graph.GetSize()), m_is_placed(graph.GetSize()) {
  Obj& trailer = graph.GetObject(0);
  Obj& catalog = *trailer.FindObj(N::Root);
  const auto use_entries = [&](uint8_t user) {
    for (auto [key, value] : catalog.Entries())
      if (UserOf(*key) == user) Use(graph, value, user);
  };
  if (catalog.IsIndirect()) Place(catalog.GetObjNum());
  use_entries(ObjectUse::e_outlines);
  use_entries(ObjectUse::e_opening);
  Use(graph, trailer.FindObj(N::Encrypt), ObjectUse::e_opening);
  for (uint32_t i = 0; i < pages.size(); ++i) UsePage(graph, pages[i]->GetNumber(), i);
  use_entries(ObjectUse::e_page_tree);
  for (uint32_t i = 0; i < pages.size(); ++i) UseThumbnail(graph, pages[i]->FindObj(N::Thumb), i);
  // The walk of e_others below marks these objects again through Names. That alone does not move
  // them, since FindSection tests e_dests before it falls back to e_rest.
  if (const Obj* names = catalog.FindObj(N::Names); names && names->IsDict())
    Use(graph, names->FindObj(N::Dests), ObjectUse::e_dests);
  use_entries(ObjectUse::e_dests);
  use_entries(ObjectUse::e_others);
  use_entries(ObjectUse::e_prime_data);
  for (auto [key, value] : trailer.Entries())
    if (!(key->Text() == "Root") && !(key->Text() == "Encrypt")) Use(graph, value, ObjectUse::e_others);
  for (uint32_t number = 1; number < graph.GetSize(); ++number)  // what only pages outside of the page tree use
    if (graph.IsPresent(number)) Place(number);

  // Replaces what the walks have recorded, so that the catalog gets e_opening even if a page
  // refers to it.
  uses[catalog.GetObjNum()] = {0, ObjectUse::e_opening};
  const Obj* mode = catalog.FindObj(N::PageMode);
  opens_with_outlines = catalog.FindObj(N::Outlines) && mode && mode->IsName(N::UseOutlines);
}

void UsedObjects::UsePage(ObjectGraph& graph, uint32_t page, uint32_t index) {
  const ObjectUse use{index, index ? uint8_t{0} : uint8_t{ObjectUse::e_first_page}};
  const auto add = [&](uint32_t number) {
    uses[number].Add(use);
    Place(number);
  };
  // Walk does not enter pages, so the page itself is added here.
  add(page);
  graph.Walk(graph.ReferencesOf(page), add);
}

// What the page itself uses stays the page's.
void UsedObjects::UseThumbnail(ObjectGraph& graph, Obj* thumbnail, uint32_t index) {
  if (!thumbnail) return;
  graph.Walk(graph.ReferencesIn(*thumbnail), [&](uint32_t number) {
    // Compares with the page marks, so UsePage must have run for all pages before. Index 0 can't
    // be compared, as page 0 also means none; FindSection tests e_first_page before e_thumbnail,
    // so the first page still keeps its objects. What page 4 shares with its own thumbnail gets no
    // mark here.
    if (index == 0 || uses[number].page != index) uses[number].users |= ObjectUse::e_thumbnail;
    Place(number);
  });
}

void UsedObjects::Use(ObjectGraph& graph, Obj* value, uint8_t user) {
  if (!value) return;
  graph.Walk(graph.ReferencesIn(*value), [&](uint32_t number) {
    uses[number].users |= user;
    Place(number);
  });
}

void UsedObjects::Place(uint32_t number) {
  if (!m_is_placed[number]) order.push_back(number);
  m_is_placed[number] = true;
}

}  // namespace qox::SDF
