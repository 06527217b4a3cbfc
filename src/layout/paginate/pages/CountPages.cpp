/*
 * Paginates the whole document in advance, for text that depends on what is known only after that.
 * NeedsTotals tells whether a document has such text. CountPages runs a Pagination to the end with
 * a PageCounter as its handler, which gathers tags, anchors and running texts as they come;
 * EndPage must follow each page to close it. If references lack an old number, a second and last
 * run starts from the totals of the first.
 */
#include "layout/paginate/pages/CountPages.h"

#include <algorithm>

#include "layout/elements/insets/Formula.h"
#include "layout/elements/insets/Note.h"
#include "layout/paginate/pages/Pagination.h"

namespace qox::Layout {
namespace {

bool ShowsTotals(const ContentNode& node) {
  for (const Element* element = &node; element; element = NextInTree(*element, node)) {
    const Field* field = As<Field>(element);
    constexpr Field::Shows kKnown[] = {Field::Shows::page, Field::Shows::note_number, Field::Shows::fitted_number};
    const Formula* formula = As<Formula>(element);
    if (formula && formula->has_page_text) return true;
    // A kind that isn't listed counts as showing totals, so a new kind is covered until it is
    // added to the list.
    if (field && std::ranges::find(kKnown, field->shows) == std::end(kKnown)) return true;
  }
  return false;
}

bool ShowsTotals(const RepeatedContent& content) {
  return std::ranges::any_of(std::array{content.first, content.even, content.other},
                             [](const auto& group) { return group && ShowsTotals(*group); });
}

bool HasNotesByPage(const Section& section) {
  if (!section.notes.begins_on_each_page) return false;
  for (const Element* element = &section; element; element = NextInTree(*element, section))
    if (element->GetKind() == Kind::note) return true;
  return false;
}

// References without an old number leave no room for the new one, so that lines may be longer once it is known.
bool HasNewReferences(const FlowDocument& document) {
  for (const Element* element = &document; element; element = NextInTree(*element, document)) {
    const Field* field = As<Field>(element);
    if (field && field->shows == Field::Shows::page_of_anchor && field->otherwise.empty()) return true;
  }
  return false;
}

// Takes down on which pages the anchors and the notes stand.
class PageCounter final : public iContentHandler {
public:
  explicit PageCounter(PageTotals& totals) : m_totals(totals) {}
  void AddAnchor(const std::string& name, const std::string&) override { m_anchors.push_back(name); }
  void BeginTag(const Tag& tag) override {
    // The page in hand isn't counted yet, hence the 1. A note that goes on on a later page begins
    // its tag there again, and try_emplace keeps the first page.
    if (tag.type == StringRef("Note")) m_totals.of_note.try_emplace(tag.serial, m_totals.pages + 1);
  }
  void AddRunningText(const std::string& name, const std::string& text) override {
    // The first text on a page becomes both first and last; later ones replace only the last.
    const auto [place, is_first] = m_totals.running_texts[name].try_emplace(m_totals.pages + 1, text, text);
    if (!is_first) place->second.last = text;
  }

  void EndPage(const PageName& page) {
    ++m_totals.pages;
    ++m_totals.of_section[page.section];
    // Anchors wait until here because the name of their page comes with its end. Of several with
    // the same name, the first one stays.
    for (std::string& name : m_anchors) m_totals.of_anchor.try_emplace(std::move(name), m_totals.pages, page);
    m_anchors.clear();
  }

private:
  PageTotals& m_totals;
  std::vector<std::string> m_anchors;  // of the page in hand
};

PageTotals Count(const FlowDocument& document, RunInfo& info, const PageTotals& known,
                 const std::shared_ptr<FontChooser>& fonts) {
  PageTotals totals;
  PageCounter counter(totals);
  Pagination pages(document, counter, info, known, fonts);
  while (pages.PaginateNextPage()) counter.EndPage(pages.GetPageName());
  // The run has moved the progress on; the next one begins at 0 again.
  info.progress = 0;
  return totals;
}

}  // namespace

bool NeedsTotals(const FlowDocument& document) {
  if (ShowsTotals(document)) return true;
  for (const Element* section = document.First(); section; section = section->Next())
    if (const Section* one = As<Section>(section);
        one && (!one->chapter.empty() || ShowsTotals(one->header) || ShowsTotals(one->footer) || HasNotesByPage(*one)))
      return true;
  return false;
}

PageTotals CountPages(const FlowDocument& document, RunInfo& info, const std::shared_ptr<FontChooser>& fonts) {
  const PageTotals totals = Count(document, info, {}, fonts);
  return HasNewReferences(document) ? Count(document, info, totals, fonts) : totals;
}

}  // namespace qox::Layout
