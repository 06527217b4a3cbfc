// What a save completes in the objects before it writes them.
#include "io/codecs/Codecs.h"
#include "sdf/save/SaveFlags.h"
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

TEST_F(PreSaveTest, FontsLearnTheirNewCodes) {
  const std::string head = "1 begincodespacerange\n<0000> <FFFF>\nendcodespacerange\n";
  const std::string range = "1 beginbfrange\n<0100> <0101> <0041>\nendbfrange\n";
  const std::string more = "1 beginbfchar\n<0200> <0044>\nendbfchar\nendcmap\n";
  const struct {
    std::string before, after;
  } maps[] = {
      {head + range + " 1 beginbfchar\r\n <0041> <0041>\r\nendbfchar\n" + more,
       head + range + " 3 beginbfchar\n <0020> <0020>\n <0041> <0041>\n<0042> <D83DDE00>\nendbfchar\n" + more},
      {head + range + "endcmap\n",
       head + range + "2 beginbfchar\n<0020> <0020>\n<0042> <D83DDE00>\nendbfchar\nendcmap\n"},
  };
  const RefPtr<SDFDoc> doc = Open(Path("a.pdf"));
  for (const auto& [before, after] : maps) {
    Obj* font = doc->CreateIndirectDict();
    font->PutCopy(N::ToUnicode, *doc->CreateIndirectStream(before.data(), before.size(), nullptr));
    font->PutNumber("__qoxScaling", 2);
    Obj* supplement = font->PutDict("__toUnicodeSup");
    supplement->PutNumber("0042", 0x1F600);
    supplement->PutNumber("0020", 32);
    doc->GetImpl().PutFontInTable("F", *font);
    EXPECT_EQ(doc->GetImpl().GetFontFromTable("F"), font);
    doc->GetImpl().SaveToBuffer(e_incremental, "");
    EXPECT_EQ(Data(*font->FindObj(N::ToUnicode)), after);
    EXPECT_EQ(font->Size(), 1u);
  }
}

// Once, however often the document is saved, and only while it is true.
TEST_F(PreSaveTest, ReadableMetadataSaySo) {
  const std::string xmp = "<x:xmpmeta xmlns:x='adobe:ns:meta/'/>";
  const RefPtr<SDFDoc> doc = Open(Path("a.pdf"));
  Obj* metadata = doc->CreateIndirectStream(xmp.data(), xmp.size(), std::make_unique<Filters::FlateEncode>(nullptr));
  metadata->PutName(N::Type, N::Metadata);
  doc->GetImpl().GetRoot()->PutCopy(N::Metadata, *metadata);
  auto handler = std::make_unique<StdSecurityHandler>(StdSecurityHandler::e_aes_256);
  handler->ChangeUserPassword(StringRef("u"));
  handler->SetEncryptMetadata(false);
  doc->GetImpl().SetSecurityHandler(std::move(handler));
  for (const char* title : {"one", "two"}) {
    SetTitle(*doc, title);
    doc->GetImpl().SaveToPath(Path("b.pdf"), e_prune_unreachable, "%PDF-1.7");
    EXPECT_EQ(metadata->FindObj(N::Filter)->Size(), 2u);
    EXPECT_TRUE(metadata->FindObj(N::DecodeParms)->GetAt(0)->FindObj(N::Name)->IsName("Identity"));
    EXPECT_EQ(Shell("qpdf --password=u --decrypt b.pdf c.pdf"), 0) << Contents("log");
    ExpectSound("c.pdf", title);
    const RefPtr<SDFDoc> decrypted = Open(Path("c.pdf"));
    EXPECT_EQ(Data(*decrypted->GetImpl().GetRoot()->FindObj(N::Metadata)), xmp);
  }
  doc->GetImpl().SetSecurityHandler(nullptr);
  doc->GetImpl().SaveToPath(Path("b.pdf"), e_prune_unreachable, "%PDF-1.7");
  EXPECT_EQ(metadata->FindObj(N::Filter)->Size(), 1u);
  EXPECT_EQ(Data(*metadata), xmp);
}

}  // namespace qox::SDF
