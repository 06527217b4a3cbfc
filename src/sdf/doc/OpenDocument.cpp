// Opening a document: its tables are read, and when they are damaged the whole file is.
#include "base/core/Exception.h"
#include "io/streams/CWrapFilterBase.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "io/streams/ThreadSafeFilter.h"
#include "sdf/doc/PageTree.h"
#include "sdf/doc/SDFDoc.h"
#include "sdf/read/ObjParser.h"
#include "sdf/read/XRefParser.h"
#include "sdf/read/XRefRebuilder.h"
#include "sdf/security/SecurityHandler.h"

namespace qox::SDF {
namespace {

constexpr char kFile[] = "SDF/SDFDocImpl";
constexpr char kFunction[] = "qox::SDF::DocImpl::DocImpl";

// All that a stream has to say, when it can't go back in it. A client's stream has one position, which all who read the
// document would share.
std::unique_ptr<Filters::Filter> ForManyReaders(std::unique_ptr<Filters::Filter> source) {
  if (source->CanSeek()) {
    if (!dynamic_cast<Filters::CWrapFilterBase*>(source.get())) return source;
    return std::make_unique<Filters::ThreadSafeFilter>(std::move(source));
  }
  auto copy = std::make_unique<Filters::MemoryFilter>(20000, false);
  Filters::CopyToFilter(*source, *copy);
  copy->SetAsInputFilter();
  return copy;
}

void CheckPageTree(DocImpl& doc) {
  const Obj* pages = doc.GetRoot()->FindObj(N::Pages);
  if (!pages) Common::Throw("pages", __LINE__, kFile, kFunction, "Bad Root");
  if (HasSoundPages(*doc.GetRoot())) return;
  Common::Throw("first_page_ok && pitr->GetSDFObj() != trailer", __LINE__, kFile, kFunction, "Invalid Page Tree");
}

// It can't be read before the document has its password.
bool HasPackedCatalog(DocImpl& doc) {
  const Obj* catalog = doc.GetObj(0)->Get(N::Root).Value();
  return catalog->IsIndirect() && static_cast<const Indirect*>(catalog)->GetState() == Indirect::e_compressed;
}

}  // namespace

void DocImpl::Open(std::unique_ptr<Filters::Filter> file, bool check_pages) {
  QOX_REQUIRE(file, "There is no file to open");
  if (!file->IsInputFilter())
    Common::Throw("stream->IsInputFilter()", __LINE__, kFile, kFunction, "The filter must be of the input type");
  file_name = file->GetFilePath();
  Attach(ForManyReaders(std::move(file)));
  crypt.is_locked.reset();
  try {
    XRefParser(*this, *loader_view).ReadAll();
    const bool is_open = SetUpSecurity();
    if (check_pages && (is_open || !HasPackedCatalog(*this))) GetRoot();
    if (check_pages && is_open) CheckPageTree(*this);
  } catch (const Common::Exception&) {
    Rebuild();
  }
}

void DocImpl::Attach(std::unique_ptr<Filters::Filter> file) {
  std::unique_ptr<Filters::Filter> view = file->CreateInputIterator();
  loader = std::make_unique<ObjParser>(*this, *view);
  loader_view = std::move(view);
  source = std::move(file);
}

void DocImpl::Rebuild() {
  if (conformance) compliance.AddError(11);
  crypt = {};  // what the damaged tables told of it
  crypt.is_locked.reset();
  loader = std::make_unique<ObjParser>(*this, *loader_view);
  rebuilder = std::make_unique<XRefRebuilder>(*this, *loader_view);
  rebuilder->ReadFile();
  has_repaired_xref = true;
  if (SetUpSecurity()) FinishRebuild();
}

// Once the objects in object streams can be read.
void DocImpl::FinishRebuild() {
  if (!rebuilder) return;
  rebuilder->Finish();
  rebuilder.reset();
}

}  // namespace qox::SDF
