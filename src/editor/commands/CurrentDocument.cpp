/*
 * Keeps one current document for the whole process behind a lock. Replace is the one way to change
 * it: it drops unsaved edits of the old and the new document, then swaps the pointer. A
 * CurrentDocument takes its own reference when it is made, so a later change doesn't affect it.
 * The document's CommandMemory clears the pointer when the document closes.
 */
#include "editor/commands/CurrentDocument.h"

#include <mutex>
#include <utility>

#include "base/sys/PathOps.h"
#include "base/sys/Settings.h"
#include "editor/EditError.h"
#include "editor/formats/Preferences.h"

namespace qox::PDF::Editor {
namespace {

constexpr char kSettingsFile[] = "dozAzozIred.cfg";  // in a folder where resources are looked for

// The plain pointer doesn't keep a document open; only the second member does, for documents that
// Open has read.
struct Place {
  std::mutex lock;
  SDF::Document* document = nullptr;
  RefPtr<SDF::Document> opened;  // by a command, so that nobody else keeps it
};

Place& GetPlace() {
  static Place place;
  return place;
}

// The first folder that has the file wins; without one, the defaults hold.
EditSettings ReadSettings() {
  for (const std::string& folder : Lumosa::GetResourceSearchPaths())
    if (const std::string path = folder + '/' + kSettingsFile; PathOps::Exists(path))
      return EditSettings(Preferences::ReadFile(path));
  return {};
}

RefPtr<SDF::Document> GetCurrent() {
  Place& place = GetPlace();
  const std::lock_guard lock(place.lock);
  return RefPtr<SDF::Document>(place.document);
}

void Replace(const RefPtr<SDF::Document>& doc, RefPtr<SDF::Document> opened) {
  // The reference ends with this statement, before the lock is taken: if it was the last one,
  // closing the document needs the lock itself.
  if (const RefPtr<SDF::Document> old = GetCurrent())
    if (EditSession* session = old->FindPart<EditSession>()) session->Drop();
  if (doc) {
    if (EditSession* session = doc->FindPart<EditSession>()) session->Drop();
    doc->Part<CommandMemory>();  // tells when the document closes
  }
  Place& place = GetPlace();
  const std::lock_guard lock(place.lock);
  place.document = doc.get();
  std::swap(place.opened, opened);  // the old one may close when the lock is free again, which it needs
}

}  // namespace

CommandMemory::CommandMemory(SDF::Document& doc) : settings(ReadSettings()), m_doc(doc) {}

CommandMemory::~CommandMemory() {
  Place& place = GetPlace();
  const std::lock_guard lock(place.lock);
  // A document that closes after it was replaced must leave its successor in place.
  if (place.document == &m_doc) place.document = nullptr;
}

void CurrentDocument::Set(const RefPtr<SDF::Document>& doc) { Replace(doc, nullptr); }

CurrentDocument::CurrentDocument() {
  if (RefPtr<SDF::Document> current = GetCurrent()) m_doc.emplace(std::move(current));
}

void CurrentDocument::Open(const std::string& path, StringRef password) {
  if (!PathOps::Exists(path)) FailEdit(EditCode::open_failed, "There is no file '%s'", path.c_str());
  PDFDoc doc = FailAs(EditCode::open_failed, [&] {
    PDFDoc opened = PDFDoc::CreateFromMappedFile(UString(path));
    // This error passes FailAs unchanged, while others from opening become open_failed with their
    // own message.
    if (!opened.InitStdSecurityHandler(password))
      FailEdit(EditCode::open_failed, "Wrong password for '%s'", path.c_str());
    return opened;
  });
  // Reached only once the file is open, so a failure leaves the former document current. The first
  // handle makes it current, the second keeps it open.
  Replace(doc.GetHandle(), doc.GetHandle());
  m_doc = std::move(doc);
}

PDFDoc& CurrentDocument::Get() {
  if (!m_doc) FailEdit(EditCode::system, "No current document");
  return *m_doc;
}

}  // namespace qox::PDF::Editor
