// What a save completes in the objects before it writes them.
#include "io/codecs/Codecs.h"
#include "sdf/objects/VariantForms.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"
#include "sdf/security/DocSecurity.h"
#include "sdf/security/PasswordEntries.h"
#include "sdf/security/StdSecurityHandler.h"
#include "sdf/test/SavedDocument.h"

namespace qox::SDF {
namespace {

// Checks what a save adds to or takes from the objects when encryption is involved. The tests save
// a document and judge the result from outside, by decrypting it with another program or by
// opening the file again. Data reads a stream through its filters, so it gives the original text
// only while the filters that the stream names fit its bytes.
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
  // The second save finds the entries of the first and must not add them again.
  for (const char* title : {"one", "two"}) {
    SetTitle(*doc, title);
    SaveToPath(*doc, Path("b.pdf"), e_prune_unreachable, "%PDF-1.7");
    // The compression and, before it, the Identity crypt filter, which tells readers to leave
    // these data undecrypted.
    EXPECT_EQ(metadata->FindObj(N::Filter)->Size(), 2u);
    EXPECT_TRUE(metadata->FindObj(N::DecodeParms)->GetAt(0)->FindObj(N::Name)->IsName("Identity"));
    EXPECT_EQ(Shell("qpdf --password=u --decrypt b.pdf c.pdf"), 0) << Contents("log");
    ExpectSound("c.pdf", title);
    const RefPtr<Document> decrypted = Open(Path("c.pdf"));
    EXPECT_EQ(Data(*decrypted->GetRoot()->FindObj(N::Metadata)), xmp);
  }
  SetSecurityHandler(*doc, nullptr);
  SaveToPath(*doc, Path("b.pdf"), e_prune_unreachable, "%PDF-1.7");
  // Without encryption the extra filter is no longer true, so it has to go, and the data must
  // still decode.
  EXPECT_EQ(metadata->FindObj(N::Filter)->Size(), 1u);
  EXPECT_EQ(Data(*metadata), xmp);
}

// The identifier is a part of their key, so the one that they get must not count for it.
TEST_F(PreSaveTest, EncryptedFilesWithoutAnIdentifierKeepTheirKeys) {
  // As a signed number of 32 bits, 0xFFFFFFFC is the -4 that the file gives for P. The two must
  // agree, since the key is derived from it.
  PasswordEntries entries{.revision = 2, .key_length = 5, .permissions = 0xFFFFFFFC, .file_id = ""};
  PasswordEntries::FileKey key;
  // The owner entry goes into the file key, so it must be set before the user entry is computed.
  entries.SetOwner("", "");
  entries.SetUser("", key);
  const auto hex = [](const auto& bytes) { return "<" + ToHex(StringRef(bytes.data(), 32)) + ">"; };
  // The file has no cross-reference table, so opening it means finding the objects by their
  // headers.
  std::ofstream(m_folder / "old.pdf", std::ios::binary)
      << "%PDF-1.3\n1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj\n"
         "2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj 3 0 obj <</Type /Page /Parent 2 0 R>> endobj\n"
         "trailer <</Root 1 0 R /Size 4 /Encrypt <</Filter /Standard /V 1 /R 2 /P -4 /O "
      << hex(entries.owner) << " /U " << hex(entries.user) << ">>>>\n";
  for (uint32_t flags : {0u, uint32_t{e_prune_unreachable}, uint32_t{e_linear_layout}}) {
    // Each way of saving starts from the old file, since a save also changes the open document.
    const RefPtr<Document> doc = Open(Path("old.pdf"));
    ASSERT_FALSE(doc->IsLocked());
    SetTitle(*doc, "readable");
    SaveToPath(*doc, Path("saved.pdf"), flags, "%PDF-1.7");
    ExpectSound("saved.pdf", "readable");
  }
}

}  // namespace qox::SDF
