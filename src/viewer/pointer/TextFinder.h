// Searches the document of a viewer in the background: each call goes on behind the last hit, around the end of the
// document if need be, and tells once what it has found.
#pragma once

#include "text/search/TextSearch.h"
#include "viewer/pointer/TextPointer.h"

namespace qox::View {

class TextFinder : public std::enable_shared_from_this<TextFinder> {
public:
  // Without quads when nothing was found. It is called on the thread of the search, which holds no lock of the
  // document.
  using Report = std::function<void(bool is_found, TextPart part)>;

  struct Question {
    UString text;
    uint32_t mode;  // see SearchMode
    int32_t page;   // where it begins, unless it goes on behind the last hit
    bool right_to_left = false;
    std::shared_ptr<const PDF::OCG::Context> layers = nullptr;
    Report report = nullptr;  // may be null
  };
  void Start(ShownDocument& shown);  // once, before the first search
  void Find(ShownDocument& shown, Question question);
  void Cancel();
  void ForgetPlace() noexcept { m_begins_anew = true; }       // the next search begins at the top of its page
  double GetProgress() const noexcept { return m_progress; }  // of the search that runs: up to 1

private:
  void Run(ShownDocument& shown, const Question& question);
  bool Begin(ShownDocument& shown, const Question& question);
  std::optional<TextPart> FindNext(ShownDocument& shown);

  std::mutex m_lock;  // one search at a time
  PDF::Text::TextSearch m_search;
  std::unique_ptr<PDF::OCG::Context> m_layers;
  UString m_text;
  bool m_has_begun = false;
  int32_t m_asked_page = -1;         // by the last search
  int32_t m_page_without_more = -1;  // where a search began that found nothing: the next one covers all pages
  std::atomic<bool> m_begins_anew{false}, m_is_cancelled{false};
  std::atomic<double> m_progress{1};
};

}  // namespace qox::View
