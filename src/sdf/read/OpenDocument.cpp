/*
 * Opens a document by reading its tables, setting up its security and, on request, testing the
 * page tree. An exception from any of these steps leads to a rebuild, which goes through the whole
 * file instead. If the document is still locked by then, the rebuild is parked with the document
 * and finished when the password arrives. Loader, view and source belong together and are replaced
 * as a set.
 */
#include "sdf/read/OpenDocument.h"

#include "base/core/Exception.h"
#include "io/streams/CWrapFilterBase.h"
#include "io/streams/MappedFile.h"
#include "io/streams/ReadAllBytes.h"
#include "io/streams/ThreadSafeFilter.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/PageTree.h"
#include "sdf/doc/SecurityHandler.h"
#include "sdf/read/ObjParser.h"
#include "sdf/read/PDFAComplianceImpl.h"
#include "sdf/read/XRefParser.h"
#include "sdf/read/XRefRebuilder.h"
#include "sdf/security/DocSecurity.h"

namespace qox::SDF {
namespace {

// A client's stream has one position, which all who read the document would share.
std::unique_ptr<Filters::Filter> ForManyReaders(std::unique_ptr<Filters::Filter> source) {
  source = Filters::MakeSeekable(std::move(source));
  // Only a client's wrapped stream gets the locking layer; other sources are returned as they are.
  if (!dynamic_cast<Filters::CWrapFilterBase*>(source.get())) return source;
  return std::make_unique<Filters::ThreadSafeFilter>(std::move(source));
}

void CheckPageTree(Document& doc) {
  const Obj* pages = doc.GetRoot()->FindObj(N::Pages);
  QOX_REQUIRE_AS("pages", pages, "Bad Root");
  if (HasSoundPages(*doc.GetRoot())) return;
  // Throws whenever it is reached, which makes Open rebuild the document.
  QOX_REQUIRE_AS("first_page_ok && pitr->GetSDFObj() != trailer", false, "Invalid Page Tree");
}

// It can't be read before the document has its password.
bool HasPackedCatalog(Document& doc) {
  const Obj* catalog = doc.GetObj(0)->Get(N::Root).Value();
  return catalog->IsIndirect() && static_cast<const Indirect*>(catalog)->GetState() == Indirect::e_compressed;
}

// A rebuilt document needs its password before what lies in object streams can be found.
struct WaitingRebuild : DocPart {
  explicit WaitingRebuild(Document&) {}
  void Unlocked() override {
    if (rebuilder) rebuilder->Finish();
    // Dropped after use, so that unlocking again doesn't finish the rebuild twice.
    rebuilder.reset();
  }

  std::unique_ptr<XRefRebuilder> rebuilder;
};

void Rebuild(Document& doc) {
  SyntaxFindings(&doc).OnCorrupt();
  doc.crypt = {};  // what the damaged tables told of it
  doc.crypt.is_locked.reset();
  // A new loader also forgets the offsets and object streams that the old one had collected.
  doc.loader = std::make_unique<ObjParser>(doc, *doc.loader_view);
  auto rebuilder = std::make_unique<XRefRebuilder>(doc, *doc.loader_view);
  rebuilder->ReadFile();
  doc.has_repaired_xref = true;
  if (SetUpSecurity(doc))
    rebuilder->Finish();
  else
    doc.Part<WaitingRebuild>().rebuilder = std::move(rebuilder);
}

}  // namespace

void Open(Document& doc, std::unique_ptr<Filters::Filter> file, bool check_pages) {
  QOX_REQUIRE(file, "There is no file to open");
  QOX_REQUIRE_AS("stream->IsInputFilter()", file->IsInputFilter(), "The filter must be of the input type");
  doc.file_name = file->GetFilePath();
  Attach(doc, ForManyReaders(std::move(file)));
  const Filters::FileWork work(doc.source.get());
  doc.crypt.is_locked.reset();
  try {
    XRefParser(doc, *doc.loader_view).ReadAll();
    const bool is_open = SetUpSecurity(doc);
    // While the document is locked, a catalog in an object stream can't be read. Asking for it
    // would throw and have an intact file rebuilt.
    if (check_pages && (is_open || !HasPackedCatalog(doc))) doc.GetRoot();
    if (check_pages && is_open) CheckPageTree(doc);
  } catch (const Common::Exception&) {
    // Outside the try block's reach, so what the rebuild throws goes to the caller.
    Rebuild(doc);
  }
}

RefPtr<Document> OpenForCheck(std::unique_ptr<Filters::Filter> file, int level) {
  RefPtr<Document> doc = MakeRef<Document>();
  doc->xref.Clear();  // the file has a trailer of its own
  doc->Part<PDF::PDFA::PDFAComplianceImpl>().level = level;
  Open(*doc, std::move(file), true);
  return doc;
}

void Attach(Document& doc, std::unique_ptr<Filters::Filter> file) {
  // The new view is made first, so that a failure here leaves the document as it was. Then the old
  // loader goes before the view it reads from, and that view before its source.
  std::unique_ptr<Filters::Filter> view = file->CreateInputIterator();
  doc.loader = std::make_unique<ObjParser>(doc, *view);
  doc.loader_view = std::move(view);
  doc.source = std::move(file);
  doc.OnNewFile();
}

Document::Document(const UString& path) : Document(std::make_unique<Filters::MappedFile>(path)) {}

Document::Document(std::unique_ptr<Filters::Filter> file, bool check_pages) : Document(WithoutTrailer()) {
  Open(*this, std::move(file), check_pages);
}

}  // namespace qox::SDF
