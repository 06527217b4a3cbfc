// What a save completes in the objects before it writes them.
#include "io/codecs/Codecs.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"
#include "sdf/security/DocSecurity.h"
#include "sdf/security/StdSecurityHandler.h"
#include "sdf/test/SavedDocument.h"

namespace qox::SDF {
namespace {

class PreSaveTest : public SavedDocument {
protected:
  static std::string Data(const Obj& stream) {
    const auto data = stream.GetDecodedStream();
    return {reinterpret_cast<const char*>(data->Begin()), data->Size()};
  }
};

}  // namespace

// Once, however often the document is saved, and only while it is true.
TEST_F(PreSaveTest, ReadableMetadataSaySo) {
  const std::string xmp = "<x:xmpmeta xmlns:x='adobe:ns:meta/'/>";
  const RefPtr<Document> doc = Open(Path("a.pdf"));
  Obj* metadata = doc->CreateIndirectStream(xmp.data(), xmp.size(), std::make_unique<Filters::FlateEncode>(nullptr));
  metadata->PutName(N::Type, N::Metadata);
  doc->GetRoot()->PutCopy(N::Metadata, *metadata);
  auto handler = std::make_unique<StdSecurityHandler>(StdSecurityHandler::e_aes_256);
  handler->ChangeUserPassword(StringRef("u"));
  handler->SetEncryptMetadata(false);
  SetSecurityHandler(*doc, std::move(handler));
  for (const char* title : {"one", "two"}) {
    SetTitle(*doc, title);
    SaveToPath(*doc, Path("b.pdf"), e_prune_unreachable, "%PDF-1.7");
    EXPECT_EQ(metadata->FindObj(N::Filter)->Size(), 2u);
    EXPECT_TRUE(metadata->FindObj(N::DecodeParms)->GetAt(0)->FindObj(N::Name)->IsName("Identity"));
    EXPECT_EQ(Shell("qpdf --password=u --decrypt b.pdf c.pdf"), 0) << Contents("log");
    ExpectSound("c.pdf", title);
    const RefPtr<Document> decrypted = Open(Path("c.pdf"));
    EXPECT_EQ(Data(*decrypted->GetRoot()->FindObj(N::Metadata)), xmp);
  }
  SetSecurityHandler(*doc, nullptr);
  SaveToPath(*doc, Path("b.pdf"), e_prune_unreachable, "%PDF-1.7");
  EXPECT_EQ(metadata->FindObj(N::Filter)->Size(), 1u);
  EXPECT_EQ(Data(*metadata), xmp);
}

}  // namespace qox::SDF
