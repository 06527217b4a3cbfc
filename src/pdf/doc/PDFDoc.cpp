#include "pdf/doc/PDFDoc.h"

#include "base/core/Exception.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MappedFile.h"
#include "pdf/doc/PDFDocInfo.h"
#include "pdf/doc/PageDownload.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/PageTree.h"
#include "sdf/doc/SecurityHandler.h"
#include "sdf/objects/Lookup.h"
#include "sdf/security/DocSecurity.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr size_t kHeadSize = 1024;  // a header may stand behind so much else
constexpr size_t kTailSize = 1028;

std::string ReadUpTo(Filters::Filter& source, size_t size) {
  std::string data(size, '\0');
  Filters::FilterReader reader(source);
  data.resize(reader.Read(reinterpret_cast<unsigned char*>(data.data()), size));
  return data;
}

}  // namespace

PDFDoc::PDFDoc() : mp_sdf_doc(MakeRef<SDF::Document>()) {
  const PDFDocInfo info(GetDocument().GetObj(0));
  info.SetText(N::Producer, u"Kavello Lumosa, V11.1303\n");
  Date now;
  now.SetCurrentTime();
  for (N key : {N::ModDate, N::CreationDate}) info.SetDate(key, now);
  Obj* catalog = mp_sdf_doc->CreateIndirectDict();
  catalog->PutName(N::Type, N::Catalog);
  catalog->PutName(N::Version, "1.4");
  Obj* pages = mp_sdf_doc->CreateIndirectDict();
  pages->PutName(N::Type, N::Pages);
  pages->PutNumber(N::Count, 0);
  pages->PutArray(N::Kids);
  catalog->Put(N::Pages, pages);
  GetDocument().GetObj(0)->Put(N::Root, catalog);
}

PDFDoc::PDFDoc(RefPtr<SDF::Document> doc) : mp_sdf_doc(std::move(doc)) {
  QOX_REQUIRE_AS("mp_sdf_doc", mp_sdf_doc, "cannot create an empty PDFDoc");
}

PDFDoc::PDFDoc(const PDFDoc& other) = default;
PDFDoc::PDFDoc(PDFDoc&& other) noexcept = default;
PDFDoc& PDFDoc::operator=(const PDFDoc& other) = default;
PDFDoc& PDFDoc::operator=(PDFDoc&& other) noexcept = default;
PDFDoc::~PDFDoc() = default;

PDFDoc PDFDoc::CreateFromMappedFile(const UString& path) {
  return CreateFromFilter(std::make_unique<Filters::MappedFile>(path));
}

PDFDoc PDFDoc::CreateFromBuffer(const void* data, size_t size) {
  return CreateFromFilter(Filters::ExtSharedBufInputFilter::CreateFromCopy(data, size));
}

PDFDoc PDFDoc::CreateFromFilter(std::unique_ptr<Filters::Filter> file) {
  return PDFDoc(MakeRef<SDF::Document>(std::move(file), true));
}

bool PDFDoc::IsPDF(Filters::Filter& file) {
  const bool can_seek = file.CanSeek();
  const auto reader = can_seek ? file.CreateInputIterator() : nullptr;
  if (reader) reader->Seek(0, Filters::Filter::e_begin);
  const std::string head = can_seek
                               ? ReadUpTo(*reader, kHeadSize)
                               : std::string(reinterpret_cast<char*>(file.Begin()), std::min(file.Size(), kHeadSize));
  if (head.find("%PDF") != std::string::npos) return true;
  if (head.starts_with("PK") || head.starts_with("%PNG") || head.substr(0, 16).find("JFIF") != std::string::npos)
    return false;
  if (!can_seek) return true;
  reader->Seek(0, Filters::Filter::e_end);
  const size_t size = reader->Tell();
  reader->Seek(size - std::min(size, kTailSize), Filters::Filter::e_begin);
  return ReadUpTo(*reader, kTailSize).find("startxref") != std::string::npos;
}

Obj* PDFDoc::GetRoot() const {
  PageDownload* download = PageDownload::Find(GetDocument());
  return download ? download->GetCatalog() : GetDocument().GetRoot();
}
Obj* PDFDoc::GetPages() const {
  QOX_REQUIRE(!GetDocument().IsLocked(),
              "The document is encrypted: its pages can't be read before InitStdSecurityHandler gets its password");
  return GetRoot()->Get(N::Pages).Value();
}

bool PDFDoc::InitSecurityHandler(void* custom_data) { return SDF::InitSecurityHandler(GetDocument(), custom_data); }
bool PDFDoc::InitStdSecurityHandler(const UString& password) {
  return SDF::InitStdSecurityHandler(GetDocument(), password);
}
bool PDFDoc::InitStdSecurityHandler(StringRef password) { return SDF::InitStdSecurityHandler(GetDocument(), password); }
void PDFDoc::SetSecurityHandler(std::unique_ptr<SDF::SecurityHandler> handler) {
  SDF::SetSecurityHandler(GetDocument(), std::move(handler));
}

// What was appended to the file since it was linearized makes it longer than it says.
bool PDFDoc::IsLinearizationTotalValid() const {
  const Obj* dict = GetDocument().GetLinearizationDict();
  const Obj* total = SDF::FindNumber(dict, "__qoxPrTotalBytes");
  return total && total->GetNumber() == static_cast<double>(GetDocument().GetSourceSize());
}

uint32_t PDFDoc::GetPageCount() const { return SDF::GetPageCount(*GetPages()); }
PageIterator PDFDoc::GetPageIterator(uint32_t number) const {
  PageDownload* download = PageDownload::Find(GetDocument());
  return download ? download->GetPageIterator(number) : PageIterator(GetPages(), number);
}

Page PDFDoc::FindPage(uint32_t number) const {
  const PageIterator found = GetPageIterator(number);
  return found.AtEnd() ? Page() : found.Current();
}

Page PDFDoc::GetPage(uint32_t number) const {
  const Page page = FindPage(number);
  Obj* page_obj = page.GetSDFObj();
  QOX_REQUIRE_AS("page_obj != 0", page_obj != 0, "The page does not exist");
  return page;
}

}  // namespace qox::PDF
