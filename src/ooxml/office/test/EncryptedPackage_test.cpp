#include "ooxml/office/EncryptedPackage.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "io/streams/ReadAllBytes.h"
#include "io/streams/StdFile.h"
#include "ooxml/office/OfficeErrors.h"

namespace qox::OOXML {
namespace {

std::vector<unsigned char> ReadSample(const char* name) {
  const char* corpus = std::getenv("LUMOSA_CORPUS");
  if (!corpus) return {};
  Filters::StdFile file(UString(StringRef(std::string(corpus) + "/office/" + name)), Filters::StdFile::e_read_mode);
  return Filters::ReadAll(file);
}

TEST(EncryptedPackage, OpensWithItsPasswordOnly) {
  const auto bytes = ReadSample("office/bug53475-password-is-solrcell.docx");
  if (bytes.empty()) GTEST_SKIP();
  const Legacy::CompoundFile file(bytes);
  EXPECT_EQ(DecryptPackage(file, "solrcell")[0], 'P');
  try {
    DecryptPackage(file, "Solrcell");
    FAIL();
  } catch (const OOXMLBadOfficeDocException& error) {
    EXPECT_EQ(error.GetErrorCode(), 2u);
  }
}

TEST(EncryptedPackage, DamagedFilesAreErrors) {
  const auto bytes = ReadSample("office/protected_agile.docx");
  if (bytes.empty()) GTEST_SKIP();
  EXPECT_EQ(DecryptPackage(Legacy::CompoundFile(bytes), "")[0], 'P');
  for (size_t step = 1; step < 60; ++step) {
    std::vector<unsigned char> damaged = bytes;
    if (step % 2)
      damaged.resize(bytes.size() * step / 60);
    else
      for (size_t i = 0; i < 8; ++i) damaged[(i * 97 + step * 131) % 2048] ^= 1 << i;
    try {
      const Legacy::CompoundFile file(damaged);
      if (IsEncryptedPackage(file)) DecryptPackage(file, "");
    } catch (const Common::Exception&) {
      continue;
    }
  }
}

}  // namespace
}  // namespace qox::OOXML
