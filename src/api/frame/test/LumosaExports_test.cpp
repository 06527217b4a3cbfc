// Settings that change what the library finds: security handlers of the client, resource files of the client.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "api/frame/Handles.h"
#include "base/core/BuiltinData.h"
#include "base/sys/Settings.h"
#include "io/streams/test/TempFolder.h"
#include "lumosa/lumosa.h"
#include "pdf/font/LumosaResources.h"
#include "sdf/doc/Document.h"
#include "sdf/security/StdSecurityHandler.h"

namespace qox {
namespace {

// The factory that the library calls for an encrypted document. The expected 256 and 5 belong to
// the 256-bit encryption that qpdf applies below, and the password is the pointer given to
// QOX_SDFDocInitSecurityHandler.
QOX_SecurityHandler MakeHandler(const char* name, int32_t key_bits, int32_t encoding_code, void* password) {
  EXPECT_TRUE(std::string(name) == "Standard" && key_bits == 256 && encoding_code == 5);
  auto* handler = new SDF::StdSecurityHandler(6, encoding_code, key_bits, name);
  handler->InitPassword(StringRef(static_cast<const char*>(password)));
  return api::Lend(handler);
}

// "name: display name; " of all
std::string Registered() {
  // The original is destroyed before the walk, so the copy has to stand on its own.
  QOX_Iterator all = nullptr, copy = nullptr;
  EXPECT_EQ(QOX_LumosaGetSecHdlrInfoIterator(&all), nullptr);
  EXPECT_EQ(QOX_IteratorAssign(all, &copy), nullptr);
  EXPECT_EQ(QOX_IteratorDestroy(all), nullptr);
  std::string text;
  // A null return means that HasNext succeeded, and only then is `more` read, since it has no
  // value before the call.
  for (bool more; !QOX_IteratorHasNext(copy, &more) && more; QOX_IteratorNext(copy)) {
    void* item = nullptr;
    EXPECT_EQ(QOX_IteratorCurrent(copy, &item), nullptr);
    const auto& info = *static_cast<QOX_SecurityHandlerInfo*>(item);
    EXPECT_NE(info.factory, nullptr);
    text += std::string(info.name) + ": " + info.display_name + "; ";
  }
  EXPECT_EQ(QOX_IteratorDestroy(copy), nullptr);
  return text;
}

TEST(LumosaExports, AClientsSecurityHandlerOpensDocuments) {
  Filters::TempFolder folder;
  const auto data = BuiltinResourceFile();
  folder.File("in.pdf", std::string(data.begin(), data.end()));
  // The user password is "secret" and the owner password "owner". The test needs the qpdf program,
  // whose empty output means success.
  ASSERT_EQ(folder.Run("qpdf --encrypt secret owner 256 -- in.pdf --replace-input"), "");

  ASSERT_EQ(QOX_LumosaInitialize(nullptr), nullptr);
  EXPECT_EQ(QOX_LumosaAddKavelloCustomHandler(7), nullptr);
  EXPECT_EQ(QOX_LumosaRegisterSecurityHandler("Standard", "Ours", MakeHandler), nullptr);
  EXPECT_NE(QOX_LumosaRegisterSecurityHandler("Standard", "None", nullptr), nullptr);
  // The number 7 became part of the name "QOX_Custom7". Registering "Standard" again replaced the
  // built-in entry instead of adding a second, and the refused call without a factory left "Ours"
  // in place.
  EXPECT_EQ(Registered(), "QOX_Custom7: Kavello Custom Security; Standard: Ours; ");

  const auto doc = MakeRef<SDF::Document>(folder.Path("in.pdf"));
  // A wrong password is no error: the call returns null and only is_open tells. The same document
  // can then be opened with the right one.
  for (const char* password : {"wrong", "secret"}) {
    bool is_open = false;
    EXPECT_EQ(QOX_SDFDocInitSecurityHandler(api::Lend(doc.get()), const_cast<char*>(password), &is_open), nullptr);
    EXPECT_EQ(is_open, password == std::string("secret"));
  }
  EXPECT_EQ(QOX_LumosaTerminate(), nullptr);
  // The stop dropped the client's handlers, so the built-in one is listed again.
  EXPECT_EQ(Registered(), "Standard: Standard Security; ");
}

TEST(LumosaExports, ResourceDataThatAreNoneChangeNothing) {
  const auto data = BuiltinResourceFile();
  const std::vector<uint8_t> own(data.begin(), data.end());
  EXPECT_EQ(QOX_LumosaSetResourceData(own.data(), static_cast<uint32_t>(own.size())), nullptr);
  const SDF::Obj* font = PDF::Resource::GetFontDict("Helvetica");
  const std::string garbage = "%PDF-1.7 garbage";
  // The text is exactly 16 bytes long and begins like a PDF, but holds no document.
  EXPECT_NE(QOX_LumosaSetResourceData(reinterpret_cast<const uint8_t*>(garbage.data()), 16), nullptr);
  EXPECT_NE(QOX_LumosaSetResourceData(nullptr, 16), nullptr);
  // The same pointer as before shows that the earlier resource document was neither replaced nor
  // loaded anew.
  EXPECT_EQ(PDF::Resource::GetFontDict("Helvetica"), font);
  EXPECT_EQ(QOX_LumosaSetResourceData(nullptr, 0), nullptr);
}

TEST(LumosaExports, ANewTemporaryFolderIsSwept) {
  Filters::TempFolder folder;
  const QOX_UString path = api::NewHandle(UString(folder.Path("").ConvertToUtf8()));
  EXPECT_EQ(QOX_LumosaSetTempPath(path), nullptr);
  // The folder is asked for only after the first call has set it, so the stale file lands where
  // the second call sweeps.
  const std::string stale = Lumosa::GetTempFilesFolder() + "Qox-999999999-1700000000-x";
  std::ofstream(stale) << "x";
  EXPECT_EQ(QOX_LumosaSetTempPath(path), nullptr);
  EXPECT_FALSE(std::filesystem::exists(stale));
  EXPECT_EQ(QOX_UStringDestroy(path), nullptr);
  // The library was not started here, so no stop will forget the path, and it would carry over
  // into later tests.
  Lumosa::ReleasePaths();
}

}  // namespace
}  // namespace qox
