// Replaces a text on the pages of a document. The session has the new one until it commits.
//
//   TextReplacer replacer(session, {.from = UString("colour"), .to = UString("color")});
//   replacer.ReplaceOnPage(1);
//   session.Commit();
#pragma once

#include <functional>
#include <map>
#include <memory>

#include "editor/EditError.h"
#include "editor/commands/TextArguments.h"
#include "editor/commands/replace/LetterFilter.h"
#include "editor/commands/replace/StorySearch.h"
#include "editor/reflow/PageChains.h"
#include "editor/session/EditSession.h"

namespace qox::PDF::Editor {

struct ReplaceRequest {
  UString from{}, to{};
  bool keeps_text = false;  // only the look changes
  TextCriteria criteria{};  // without a text, they choose all that looks so
  NewLook look{};
  MatchMode mode = MatchMode::plain;
  bool match_case = false;  // without it, the new text has capitals where the old one had some
  bool whole_words = false;
  ReflowSettings reflow{};
};

class TextReplacer {
public:
  using Warn = std::function<void(EditCode, const std::string&)>;
  TextReplacer(EditSession& session, const ReplaceRequest& request, Warn warn = {});

  void UseHyphens(const Layout::Hyphenator* hyphenator) noexcept { m_divider.UseHyphens(hyphenator); }
  struct Count {
    size_t replaced = 0, skipped = 0;
  };
  Count ReplaceOnPage(uint32_t page);
  // For several replacers on one page: the first that needs one of its texts reads it for the others.
  struct PageTexts {
    std::shared_ptr<const Text::PageText> shown{}, all{};  // the second one with what is invisible
  };
  Count ReplaceOnPage(uint32_t page, PageTexts& texts);
  // Once all pages are done: text that goes on on other pages flows there and back. Takes the pages that have changed,
  // and returns those on which text doesn't fit.
  std::set<uint32_t> FlowBetweenPages(std::set<uint32_t> pages) {
    return PageChains(m_session, m_fonts, m_divider).Flow(m_request.reflow, std::move(pages));
  }
  void ReplaceInProperties();  // the title, the author and so on

private:
  Count ReplaceAll(Story& story, std::vector<StoryHit> hits);
  bool Replace(Story& story, const StoryHit& hit);
  std::u32string GetNewText(const std::u32string& old) const;
  std::shared_ptr<const Dress> GetDress(const Look& look);
  void ReportKept(const std::u32string& old, const char* reason) const;
  void ReportInvisible(PageTexts& texts) const;
  void ReportMissing(const std::u32string& old, const std::u32string& text) const;

  EditSession& m_session;
  const ReplaceRequest m_request;
  const Warn m_warn;
  const StorySearch m_finder;
  FontChoice m_fonts;
  WordDivider m_divider;
  std::map<double, std::shared_ptr<const Dress>> m_dresses;  // by the size of the old text
  uint32_t m_page = 0;
};

}  // namespace qox::PDF::Editor
