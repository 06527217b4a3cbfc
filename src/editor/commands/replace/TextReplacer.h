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
#include "editor/commands/replace/StorySearch.h"
#include "editor/fonts/EditFonts.h"
#include "editor/reflow/Reflow.h"
#include "editor/session/EditSession.h"

namespace qox::PDF::Editor {

struct ReplaceRequest {
  UString from, to;
  MatchMode mode = MatchMode::plain;
  bool match_case = false;  // without it, the new text has capitals where the old one had some
  bool whole_words = false;
  ReflowSettings reflow{};
};

class TextReplacer {
public:
  using Warn = std::function<void(EditCode, const std::string&)>;
  TextReplacer(EditSession& session, const ReplaceRequest& request, Warn warn = {});

  void ReplaceOnPage(uint32_t page);
  // For several replacers on one page: the first that needs its text reads it for the others.
  void ReplaceOnPage(uint32_t page, std::shared_ptr<const Text::PageText>& shown);
  void ReplaceInProperties();  // the title, the author and so on

private:
  bool Replace(Story& story, const StoryHit& hit);
  const LetterFont* FindFont(const Look& look, std::u32string text);
  void ReportMissing(const std::u32string& old, const std::u32string& text) const;

  EditSession& m_session;
  const ReplaceRequest m_request;
  const Warn m_warn;
  const StorySearch m_finder;
  std::shared_ptr<EditFonts> m_fonts;  // as they were at first: adding one changes the document
  std::map<std::pair<const SDF::Obj*, std::u32string>, LetterFont> m_letters;  // by the old font and the new text
  uint32_t m_page = 0;
};

}  // namespace qox::PDF::Editor
