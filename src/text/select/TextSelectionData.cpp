/*
 * Spreads a selection over pages by keeping one SinglePageTextSelection for each page asked for.
 * Requests reach it through GetSelection, which creates it if needed, takes over text that was
 * prepared in the background and sets the current options. Extracted text and selected text live
 * apart: ReleaseTexts drops the former for pages far away, while the latter stays until it is
 * cleared or replaced. At most one background task is held, in m_task.
 */
#include "text/select/TextSelectionData.h"

#include <algorithm>
#include <cstdlib>

namespace qox::PDF::Text {
namespace {

constexpr size_t kMostTexts = 15;     // that stay in memory, besides what is selected
constexpr size_t kMostIdleTexts = 8;  // the same while nothing is selected

bool HasSelected(const std::pair<const uint32_t, std::unique_ptr<SinglePageTextSelection>>& page) {
  return !page.second->GetSelected().quads.empty();
}

}  // namespace

SinglePageTextSelection& TextSelectionData::GetSelection(uint32_t page) {
  std::unique_ptr<SinglePageTextSelection>& selection = m_pages[page];
  if (m_task && m_task->GetPageNumber() == page && !(selection && selection->IsPrepared())) {
    if (std::unique_ptr<SinglePageTextSelection> ready = m_task->TakeResult()) selection = std::move(ready);
    // The task goes even when it had no result yet; the request then reads the page itself.
    CancelWordPreparation();
  }
  if (!selection) selection = std::make_unique<SinglePageTextSelection>();
  selection->options = options;
  return *selection;
}

// The text of the farthest pages goes first; what is selected there stays.
void TextSelectionData::ReleaseTexts(uint32_t page, size_t most) {
  std::vector<Pages::value_type*> prepared;
  for (Pages::value_type& known : m_pages) {
    if (known.second->IsPrepared()) prepared.push_back(&known);
  }
  const auto distance = [page](const Pages::value_type* known) {
    // Page numbers are unsigned, so the difference is taken in signed 64 bits: from page 5, page 2
    // is 3 away instead of wrapping round.
    return std::abs(static_cast<int64_t>(known->first) - static_cast<int64_t>(page));
  };
  std::ranges::sort(prepared, {}, distance);
  // With 18 prepared pages and a limit of 15, the three farthest lose their text; with 15 or
  // fewer, nothing happens.
  for (size_t i = most; i < prepared.size(); ++i) prepared[i]->second->ReleaseText();
}

bool TextSelectionData::SelectByRect(uint32_t page, const Rect& area, bool whole_line) {
  const bool has_selected = GetSelection(page).SelectByRect(m_doc.GetPage(page), area, whole_line);
  // Comes after the request, so the page just read is counted too and, at distance 0, keeps its
  // text.
  ReleaseTexts(page, kMostTexts);
  return has_selected;
}

bool TextSelectionData::SelectByStruct(uint32_t page, Point start, Point end) {
  const bool has_selected = GetSelection(page).SelectByStruct(m_doc.GetPage(page), start, end);
  ReleaseTexts(page, kMostTexts);
  return has_selected;
}

bool TextSelectionData::SelectToPageEdge(uint32_t page, Point from, bool to_end, bool forward) {
  const bool has_selected = GetSelection(page).SelectToPageEdge(m_doc.GetPage(page), from, to_end, forward);
  ReleaseTexts(page, kMostTexts);
  return has_selected;
}

void TextSelectionData::Select(uint32_t page, SelectedText text) { GetSelection(page).Select(std::move(text)); }

void TextSelectionData::KeepOnly(uint32_t first, uint32_t last) {
  for (auto& [number, page] : m_pages)
    if (number < first || number > last) page->Clear();
}

std::optional<PageBlocks::Range> TextSelectionData::FindPlaces(uint32_t page, Point start, Point end) {
  return GetSelection(page).FindPlaces(m_doc.GetPage(page), start, end);
}

const SinglePageTextSelection* TextSelectionData::FindPrepared(uint32_t page) {
  const bool is_asked_for = m_task && m_task->GetPageNumber() == page;
  const bool is_ready = is_asked_for && (m_task->GetState() & iTask::e_finished);
  // For a task that still runs, GetSelection would also cancel it, so its state is looked at
  // first.
  if (!is_ready && (is_asked_for || !m_pages.contains(page))) return nullptr;  // GetSelection would read it now
  const SinglePageTextSelection& known = GetSelection(page);
  return known.IsPrepared() ? &known : nullptr;
}

void TextSelectionData::ClearSelection() {
  CancelWordPreparation();
  for (auto& page : m_pages) page.second->Clear();
  // Seen from 0, the lowest page numbers are the nearest, so these keep their text.
  ReleaseTexts(0, kMostIdleTexts);
  // With the selections cleared, entries without text hold nothing worth keeping.
  std::erase_if(m_pages, [](const auto& page) { return !page.second->IsPrepared(); });
}

uint32_t TextSelectionData::GetFirstPage() const {
  // The map is sorted by page number, so the first hit is the lowest page, and from the back it is
  // the highest.
  const auto first = std::find_if(m_pages.begin(), m_pages.end(), HasSelected);
  return first == m_pages.end() ? 0 : first->first;
}

uint32_t TextSelectionData::GetLastPage() const {
  const auto last = std::find_if(m_pages.rbegin(), m_pages.rend(), HasSelected);
  return last == m_pages.rend() ? 0 : last->first;
}

const SelectedText& TextSelectionData::GetSelected(uint32_t page) const {
  // Static, because a reference to it is returned. Looking up a page here adds no entry for it.
  static const SelectedText nothing;
  const auto known = m_pages.find(page);
  return known == m_pages.end() ? nothing : known->second->GetSelected();
}

void TextSelectionData::PrepareWords(uint32_t page) {
  const auto known = m_pages.find(page);
  if (known != m_pages.end() && known->second->IsPrepared()) return;
  // Asking again for the same page lets its task go on instead of starting over.
  if (m_task && m_task->GetPageNumber() == page) return;
  CancelWordPreparation();
  m_task = std::make_shared<PrepareWordsTask>(m_doc, page, options);
  if (run_task) return run_task(m_task);
  if (SoloTaskRunner* const runner = SoloTaskRunner::Instance()) runner->Run(m_task, "words of a page");
}

void TextSelectionData::CancelWordPreparation() {
  // Whoever runs the task may share it, so letting go of the pointer alone would not stop it.
  if (m_task) m_task->RequestCancel();
  m_task.reset();
}

}  // namespace qox::PDF::Text
