// The document that commands edit. Callers have no handle for it: the library keeps which one it is, for all threads.
//
//   CurrentDocument::Set(doc.GetHandle());
//   CurrentDocument document;                that one, kept open as long as this lives
//   document.GetSession().Items(1)
#pragma once

#include <optional>
#include <string>

#include "editor/formats/EditSettings.h"
#include "editor/session/EditSession.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"

namespace qox::PDF::Editor {

// What commands remember of a document
class CommandMemory : public SDF::DocPart {
public:
  explicit CommandMemory(SDF::Document& doc);
  ~CommandMemory() override;  // a document that closes is no longer the current one

  EditSettings settings;
  std::string page_command;      // the last one that described a page: it is repeated after a save
  bool turns_with_page = false;  // callers see the page as it is viewed, and give places so

private:
  const SDF::Document& m_doc;
};

class CurrentDocument {
public:
  // Edits of the one before are dropped, and so are those of this one that nobody has written.
  static void Set(const RefPtr<SDF::Document>& doc);
  static void Forget() { Set(nullptr); }

  CurrentDocument();
  void Open(const std::string& path, StringRef password);  // it stays open until another one is the current one

  bool IsThere() const noexcept { return m_doc.has_value(); }
  // These raise an error when there is none.
  PDFDoc& Get();
  EditSession& GetSession() { return Get().GetDocument().Part<EditSession>(); }
  CommandMemory& GetMemory() { return Get().GetDocument().Part<CommandMemory>(); }

private:
  std::optional<PDFDoc> m_doc;
};

}  // namespace qox::PDF::Editor
