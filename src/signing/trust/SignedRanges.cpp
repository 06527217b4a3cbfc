/*
 * Finds the two byte ranges around a signature and feeds them to a digest or to OpenSSL without
 * loading the whole file. FindSignedRanges compares the ranges that the field claims with the
 * place where /Contents really stands. SignedBytes then joins both ranges into one stream, which
 * DigestSignedBytes reads directly and OpenSignedBytes wraps in a BIO. Readers take a piece with
 * Next and must give its size to Consume before they ask for another.
 */
#include "signing/trust/SignedRanges.h"

#include <cstring>

#include "crypto/EVPMessageDigestAlgorithmWrapper.h"
#include "crypto/certs/DigSigLog.h"
#include "sdf/doc/Document.h"
#include "sdf/save/SignaturePlace.h"

namespace qox::PDF {
namespace {

class SignedBytes {
public:
  SignedBytes(SDF::Document& doc, const SignedRanges& ranges)
      : m_file(doc.source->CreateInputIterator()), m_rest(ranges.before.size), m_behind(ranges.behind) {
    m_file->Seek(0, Filters::Filter::e_begin);
  }

  // The next piece; empty at the end, also when the file ends too early.
  std::span<const unsigned char> Next(size_t most) {
    // When the first range is used up, the reader jumps over the signature. Setting the size of
    // the second range to 0 makes this happen once, and the next time the rest is 0 the stream
    // ends.
    if (m_rest == 0 && m_behind.size > 0) {
      m_file->Seek(static_cast<ptrdiff_t>(m_behind.offset), Filters::Filter::e_begin);
      m_rest = std::exchange(m_behind.size, 0);
    }
    // A piece is limited by the range, by what the filter has at hand and by what the caller can
    // take. With 5000 left, 4096 at hand and room for 1024, it has 1024 bytes.
    const size_t size = m_rest ? std::min<uint64_t>({m_rest, m_file->Size(), most}) : 0;
    return {size ? m_file->Begin() : nullptr, size};
  }
  void Consume(size_t size) {
    m_file->Consume(size);
    m_rest -= size;
  }

private:
  std::unique_ptr<Filters::Filter> m_file;
  uint64_t m_rest;  // of the current range
  ByteRange m_behind;
};

// No exception may pass through OpenSSL: a file that can't be read just ends, and the digest is wrong then.
int Read(BIO* bio, char* to, int size) noexcept {
  try {
    auto& bytes = *static_cast<SignedBytes*>(BIO_get_data(bio));
    const auto piece = bytes.Next(static_cast<size_t>(std::max(size, 0)));
    // 0 tells OpenSSL that the data has ended, while the -1 below reports a failure.
    if (piece.empty()) return 0;
    std::memcpy(to, piece.data(), piece.size());
    bytes.Consume(piece.size());
    return static_cast<int>(piece.size());
  } catch (...) {
    return -1;
  }
}

const BIO_METHOD* GetMethod() {
  // Made once and kept for the life of the process, because each BIO made with it goes on pointing
  // to it.
  static BIO_METHOD* const method = [] {
    BIO_METHOD* const made = BIO_meth_new(BIO_get_new_index() | BIO_TYPE_SOURCE_SINK, "signed bytes");
    BIO_meth_set_read(made, Read);
    // Only a flush is answered with success; other commands get 0.
    BIO_meth_set_ctrl(made, [](BIO*, int command, long, void*) -> long { return command == BIO_CTRL_FLUSH; });
    BIO_meth_set_destroy(made, [](BIO* bio) {
      delete static_cast<SignedBytes*>(BIO_get_data(bio));
      return 1;
    });
    return made;
  }();
  return method;
}

}  // namespace

std::optional<SignedRanges> FindSignedRanges(const DigitalSignatureField& field, DocumentStatus& status) {
  SDF::Document& doc = field.GetDocument();
  // Set in advance, so that each early return and each caught exception reports it. Only a full
  // match below replaces it.
  status = DocumentStatus::corrupt_byte_ranges;
  const SDF::Indirect* const object = field.GetSigDict().GetIndirect();
  // The signature is looked up in the source by the position of its object, so it must be an
  // indirect object that was read from there.
  if (!doc.source || !object || object->GetState() != SDF::Indirect::e_in_use) return std::nullopt;
  try {
    const std::vector<ByteRange> ranges = field.GetByteRanges();
    const uint64_t size = doc.GetSourceSize();
    const SDF::SignaturePlace place = SDF::FindSignature(*doc.source->CreateInputIterator(), object->GetLocation());
    // The place covers the digits only, and the brackets belong to the hole. With 200 digits at
    // 1001 the hole goes from 1000 to 1202, so the ranges must be [0 1000 1202 n].
    const uint64_t start = place.contents.offset - 1, end = place.contents.offset + place.contents.size + 1;
    Crypto::DigSigLog("Contents: %llu to %llu", static_cast<unsigned long long>(start),
                      static_cast<unsigned long long>(end));
    // The size is compared with what is left instead of being added to the offset, where a huge
    // number could wrap round.
    if (ranges[0].offset != 0 || ranges[0].size != start || ranges[1].offset != end || ranges[1].size > size - end)
      return std::nullopt;
    status = DocumentStatus::no_error;
    // Bytes behind the second range are no error here. In a file of 1500 bytes with the hole
    // above, n = 298 covers it whole, and a smaller n means that something was appended.
    return SignedRanges{ranges[0], ranges[1], end + ranges[1].size == size};
  } catch (const Common::Exception& e) {
    Crypto::DigSigLog("%s", e.GetMessage().c_str());
    return std::nullopt;
  }
}

Crypto::BioPtr OpenSignedBytes(SDF::Document& doc, const SignedRanges& ranges) {
  auto bytes = std::make_unique<SignedBytes>(doc, ranges);
  Crypto::BioPtr bio(BIO_new(GetMethod()));
  QOX_REQUIRE(bio, "OpenSSL can't read the document");
  // From here the BIO owns the reader and deletes it in its destroy callback. OpenSSL refuses to
  // read from a BIO until it is marked as initialised.
  BIO_set_data(bio.get(), bytes.release());
  BIO_set_init(bio.get(), 1);
  return bio;
}

std::vector<unsigned char> DigestSignedBytes(SDF::Document& doc, const SignedRanges& ranges,
                                             Crypto::DigestAlgorithm::Type type) {
  SignedBytes bytes(doc, ranges);
  EVPMessageDigestAlgorithmWrapper digest(type);
  digest.InitDigest();
  for (auto piece = bytes.Next(SIZE_MAX); !piece.empty(); piece = bytes.Next(SIZE_MAX)) {
    digest.UpdateDigest(piece.data(), piece.size());
    bytes.Consume(piece.size());
  }
  return digest.FinalizeAndGetDigest();
}

std::vector<unsigned char> DigestSignedBytes(const DigitalSignatureField& field, Crypto::DigestAlgorithm::Type type) {
  field.GetSigDict();
  QOX_REQUIRE(type <= Crypto::DigestAlgorithm::e_sha512, "Unsupported digest algorithm");
  SDF::Document& doc = field.GetDocument();
  QOX_REQUIRE(doc.source, "NULL file filter");
  const std::vector<ByteRange> ranges = field.GetByteRanges();
  QOX_REQUIRE(ranges[0].offset == 0, "Corrupt first ByteRange");
  // The place of /Contents isn't looked up here: the second range only has to start behind the
  // first and end within the file.
  QOX_REQUIRE(ranges[1].offset > ranges[0].size && ranges[1].offset + ranges[1].size <= doc.GetSourceSize(),
              "Corrupt second ByteRange");
  return DigestSignedBytes(doc, {ranges[0], ranges[1], false}, type);
}

}  // namespace qox::PDF
