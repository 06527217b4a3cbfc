// A writer of small documents, and password encryption of every kind, for tests that let other programs read the
// result.
#pragma once

#include <string>

#include "base/values/Md5.h"
#include "base/values/Sha2.h"
#include "io/codecs/Ciphers.h"
#include "io/streams/FilterRW.h"
#include "sdf/doc/SDFDoc.h"
#include "sdf/security/SecurityHandler.h"

namespace qox::SDF {

// Documents that open without a password. Version 1: RC4 of 40 bits; 2: RC4 of 128; 4 and 5: AES of 128 and 256.
class TestEncryption : public SecurityHandler {
public:
  explicit TestEncryption(int version) : SecurityHandler(version), m_version(version) {}

  void FillTrailer(Obj& trailer) {
    const std::string id = "0123456789abcdef", owner(48, 'o');
    Obj* ids = trailer.PutArray("ID");
    ids->PushBackString(id);
    ids->PushBackString(id);
    Obj* encrypt = trailer.PutDict("Encrypt");
    encrypt->PutName("Filter", "Standard");
    encrypt->PutNumber("V", m_version);
    encrypt->PutNumber("R", m_version == 5 ? 5 : m_version == 1 ? 2 : m_version == 4 ? 4 : 3);
    encrypt->PutNumber("P", -4);
    encrypt->PutNumber("Length", m_version == 1 ? 40 : m_version == 5 ? 256 : 128);
    encrypt->PutString("O", owner.substr(0, m_version == 5 ? 48 : 32));
    if (m_version >= 4) {
      Obj* filter = encrypt->PutDict("CF")->PutDict("StdCF");
      filter->PutName("CFM", m_version == 4 ? "AESV2" : "AESV3");
      filter->PutNumber("Length", m_version == 4 ? 16 : 32);
      encrypt->PutName("StmF", "StdCF");
      encrypt->PutName("StrF", "StdCF");
    }
    m_version == 5 ? FillLongKey(*encrypt) : FillKey(*encrypt, owner.substr(0, 32), id);
  }

  std::unique_ptr<Filters::Filter> CreateEncryptFilter(std::unique_ptr<Filters::Filter> source, uint32_t number,
                                                       uint16_t generation) override {
    if (m_version < 4) return CreateDecryptFilter(std::move(source), number, generation);
    const std::string key = ObjectKey(number, generation);
    return std::make_unique<Filters::AESEncryptFilter>(std::move(source), Bytes(key), key.size());
  }
  std::unique_ptr<Filters::Filter> CreateDecryptFilter(std::unique_ptr<Filters::Filter> source, uint32_t number,
                                                       uint16_t generation) override {
    const std::string key = ObjectKey(number, generation);
    if (m_version < 4) return std::make_unique<Filters::CryptoFilter>(std::move(source), Bytes(key), key.size());
    return std::make_unique<Filters::AESDecryptFilter>(std::move(source), Bytes(key), key.size());
  }
  uint64_t GetEncryptedSize(uint64_t size) const override {
    return m_version < 4 ? size : Filters::AESEncryptFilter::EncryptedSize(size);
  }
  void EncryptString(std::vector<unsigned char>& bytes, uint32_t number, uint16_t generation) override {
    auto source = std::make_unique<Filters::ExtBufInputFilter>(bytes.data(), bytes.size());
    auto filter = CreateEncryptFilter(std::move(source), number, generation);
    std::vector<unsigned char> encrypted(GetEncryptedSize(bytes.size()));
    Filters::FilterReader(*filter).Read(encrypted.data(), encrypted.size());
    bytes = encrypted;
  }
  void DecryptString(std::vector<unsigned char>&, uint32_t, uint16_t) override {}

private:
  static const unsigned char* Bytes(const std::string& text) {
    return reinterpret_cast<const unsigned char*>(text.data());
  }
  static std::string Digest(const std::string& text) {
    uint8_t digest[16];
    MD5(Bytes(text), text.size(), digest);
    return {digest, std::end(digest)};
  }
  static std::string LongDigest(const std::string& text) {
    Sha256Context context;
    uint8_t digest[32];
    Sha256Init(&context);
    Sha256Update(&context, Bytes(text), text.size());
    Sha256Final(&context, digest);
    return {digest, std::end(digest)};
  }
  static void Crypt(std::string& text, std::string key, int change) {
    for (char& c : key) c ^= change;
    RC4Context cipher;
    RC4Init(&cipher, Bytes(key), key.size());
    RC4Crypt(&cipher, Bytes(text), reinterpret_cast<uint8_t*>(text.data()), text.size());
  }

  void FillKey(Obj& encrypt, const std::string& owner, const std::string& id) {
    const std::string padding(
        "\x28\xBF\x4E\x5E\x4E\x75\x8A\x41\x64\x00\x4E\x56\xFF\xFA\x01\x08"
        "\x2E\x2E\x00\xB6\xD0\x68\x3E\x80\x2F\x0C\xA9\xFE\x64\x53\x69\x7A",
        32);
    m_key = Digest(padding + owner + "\xFC\xFF\xFF\xFF" + id);
    for (int i = 0; m_version > 1 && i < 50; ++i) m_key = Digest(m_key);
    std::string user = m_version == 1 ? padding : Digest(padding + id);
    if (m_version == 1) m_key.resize(5);
    for (int i = 0; i < (m_version == 1 ? 1 : 20); ++i) Crypt(user, m_key, i);
    user.resize(32);
    encrypt.PutString("U", user);
  }

  void FillLongKey(Obj& encrypt) {
    m_key = "the key that encrypts this file.";
    auto encrypted = [](const std::string& key, const std::string& data) {
      AesKeySchedule schedule;
      AesExpandKey256(Bytes(key), &schedule);
      std::vector<unsigned char> out(data.size());
      uint8_t iv[16] = {};
      AesCbcEncrypt(&schedule, Bytes(data), out.data(), data.size(), iv);
      return std::string(out.begin(), out.end());
    };
    encrypt.PutString("U", LongDigest("validate") + "validate" + "make key");
    encrypt.PutString("UE", encrypted(LongDigest("make key"), m_key));
    encrypt.PutString("OE", std::string(32, 'e'));
    encrypt.PutString("Perms", encrypted(m_key, "\xFC\xFF\xFF\xFF\xFF\xFF\xFF\xFFTadb1234"));
  }

  std::string ObjectKey(uint32_t number, uint16_t generation) const {
    if (m_version == 5) return m_key;
    std::string key = m_key;
    for (int shift : {0, 8, 16}) key += static_cast<char>(number >> shift);
    for (int shift : {0, 8}) key += static_cast<char>(generation >> shift);
    return Digest(key + (m_version == 4 ? "sAlT" : "")).substr(0, std::min<size_t>(m_key.size() + 5, 16));
  }

  int m_version;
  std::string m_key;
};

// All objects, a cross-reference table and the trailer.
inline void WriteDocument(SDFDoc& doc, Filters::Filter& file, SaveJournal* journal) {
  DocImpl& impl = doc.GetImpl();
  WriteContext context;
  context.journal = journal;
  Filters::FilterWriter out(file);
  out.WriteString("%PDF-1.7\n%\xE2\xE3\xCF\xD3\n");
  for (uint32_t number = 1; number < impl.xref.GetSize(); ++number) {
    Indirect& object = *impl.GetObj(number);
    object.SetLocation(out.Tell());
    out.WriteUInt32(number);
    out.WriteString(" 0 obj\r");
    object.GetDirect()->Write(out, &context);
    out.WriteString("\rendobj\r");
  }
  const uint64_t table = out.Tell();
  out.WriteString("xref\n0 ");
  out.WriteUInt64(impl.xref.GetSize());
  out.WriteUChar('\n');
  for (const Indirect* entry : impl.xref) entry->WriteXRefEntry(out);
  out.WriteString("trailer\n");
  Obj& trailer = *impl.GetObj(0)->GetDirect();
  trailer.PutNumber("Size", impl.xref.GetSize());
  auto encryption = std::move(impl.crypt.writing);
  trailer.Write(out);
  impl.crypt.writing = std::move(encryption);
  out.WriteString("\nstartxref\n");
  out.WriteUInt64(table);
  out.WriteString("\n%%EOF\n");
  out.Flush();
}

}  // namespace qox::SDF
