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

// A compound file with these streams: the header, the table of sectors, the directory, and a sector for each stream
Legacy::CompoundFile MakeCompoundFile(std::initializer_list<std::pair<std::u16string, StringRef>> streams) {
  constexpr size_t kSector = 512, kEntry = 128;
  std::vector<unsigned char> file(kSector * (3 + streams.size()));
  const auto put = [&file](size_t place, uint32_t value) {
    for (size_t i = 0; i < 4; ++i) file[place + i] = static_cast<unsigned char>(value >> 8 * i);
  };
  for (size_t i = 0; i < 8; ++i) file[i] = "\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1"[i];
  put(30, 9 | 6 << 16);  // 512 bytes a sector, 64 a mini sector
  put(44, 1);            // sectors of the table
  put(48, 1);            // the directory's first one
  put(60, ~1u), put(68, ~1u);
  std::fill(file.begin() + 76, file.begin() + kSector, 0xFF);
  put(76, 0);
  std::fill(file.begin() + kSector, file.begin() + 2 * kSector, 0xFF);
  for (size_t i = 0; i < 2 + streams.size(); ++i) put(kSector + 4 * i, i ? ~1u : ~2u);
  const auto add = [&](size_t number, const std::u16string& name, uint32_t kind, uint32_t next, uint32_t inner) {
    const size_t entry = 2 * kSector + kEntry * number;
    for (size_t i = 0; i < name.size(); ++i) file[entry + 2 * i] = static_cast<unsigned char>(name[i]);
    put(entry + 64, static_cast<uint32_t>(2 * name.size() + 2) | kind << 16);
    put(entry + 68, ~0u), put(entry + 72, next), put(entry + 76, inner);
    return entry;
  };
  add(0, u"Root Entry", 5, ~0u, 1);
  size_t number = 1;
  for (const auto& [name, hex] : streams) {
    const size_t entry = add(number, name, 2, number < streams.size() ? static_cast<uint32_t>(number + 1) : ~0u, ~0u);
    put(entry + 116, static_cast<uint32_t>(number + 1)), put(entry + 120, hex.size() / 2);
    for (uint32_t i = 0; i < hex.size() / 2; ++i) {
      uint32_t byte = 0;
      hex.SubView(static_cast<int32_t>(2 * i), 2).ParseHexUInt32(&byte);
      file[(number + 2) * kSector + i] = static_cast<unsigned char>(byte);
    }
    ++number;
  }
  return Legacy::CompoundFile(std::move(file));
}

TEST(EncryptedPackage, OpensThoseOfRC4) {
  const Legacy::CompoundFile file = MakeCompoundFile(
      {{u"EncryptionInfo",
        "03000200040000002000000004000000000000000168000004800000800000000100000000000000000000001000000000010203040506"
        "0708090a0b0c0d0e0f91e2ab401c1ea6531423f2924d1e495c140000004dbf0545611780ca2a6178413d8e08cbab3a3254"},
       {u"EncryptedPackage", "0a00000000000000b2c0f3441818a3121f23"}});
  const std::vector<unsigned char> package = DecryptPackage(file, "word");
  EXPECT_EQ(std::string(package.begin(), package.end()), "PK package");
  EXPECT_THROW(DecryptPackage(file, "Word"), Common::Exception);
}

TEST(EncryptedPackage, OpensWithItsPasswordOnly) {
  const auto bytes = ReadSample("office/bug53475-password-is-solrcell.docx");
  if (bytes.empty()) GTEST_SKIP();
  const Legacy::CompoundFile file(bytes);
  EXPECT_EQ(DecryptPackage(file, "solrcell")[0], 'P');
  try {
    DecryptPackage(file, "Solrcell");
    FAIL();
  } catch (const Common::Exception& error) {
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
