// What typing needs again and again: the fonts of a document, which take long to find, and what was copied from its
// text.
#pragma once

#include <map>
#include <memory>

#include "editor/commands/text/Typist.h"
#include "editor/reflow/WordDivider.h"
#include "editor/session/EditSession.h"

namespace qox::PDF::Editor {

class TypingTools : public SDF::DocPart {
public:
  explicit TypingTools(SDF::Document& doc) : m_doc(doc) {}

  // Found anew when the session has begun to read its pages again
  FontChoice& GetFonts(const EditSession& session) { return Refresh(session).fonts; }
  WordDivider& GetDivider(const EditSession& session) { return Refresh(session).divider; }

  std::map<std::string, std::vector<TypedRun>> clippings;  // by the names that callers got for them

  void Reopened() override { Forget(); }
  void Restored() override { Forget(); }

private:
  struct Found {
    explicit Found(SDF::Document& doc) : fonts(doc), divider(doc, fonts) {}
    FontChoice fonts;
    WordDivider divider;
  };

  Found& Refresh(const EditSession& session) {
    if (const uint64_t reading = session.GetReading(); !m_found || m_reading != reading) {
      m_found = std::make_unique<Found>(m_doc);
      m_reading = reading;
    }
    return *m_found;
  }

  void Forget() {
    m_found.reset();
    clippings.clear();
  }

  SDF::Document& m_doc;
  std::unique_ptr<Found> m_found;
  uint64_t m_reading = 0;
};

}  // namespace qox::PDF::Editor
