// The signatures of a document as a whole, and who signs it.
#include "api/frame/PolyIterator.h"
#include "api/frame/SameValues.h"
#include "api/pdfdoc/Doc.h"
#include "api/signing/SignatureFields.h"
#include "sdf/doc/Document.h"
#include "sdf/save/SignatureManager.h"
#include "signing/field/SignatureLock.h"
#include "signing/field/StdSignatureHandler.h"
#include "signing/verify/Verification.h"

using namespace qox;
using namespace qox::api;
using PDF::DigitalSignatureFieldIterator;

// Compares the two lists pair by pair at compile time, because
// QOX_PDFDocVerifySignedDigitalSignatures merely casts the summary; a changed value in one enum
// alone stops the build.
static_assert(SameValues({QOX_SignaturesNone, QOX_SignaturesFailure, QOX_SignaturesUntrusted, QOX_SignaturesUnsupported,
                          QOX_SignaturesVerified},
                         {PDF::SignaturesSummary::unsigned_document, PDF::SignaturesSummary::failure,
                          PDF::SignaturesSummary::untrusted, PDF::SignaturesSummary::unsupported_features,
                          PDF::SignaturesSummary::verified}));

namespace qox {

// Puts the typed field iterator behind the general PolyIterator interface, so that C callers walk
// signature fields through a plain QOX_Iterator.
class PolyDigitalSignatureFieldIterator final : public PolyIterator {
public:
  explicit PolyDigitalSignatureFieldIterator(DigitalSignatureFieldIterator at) noexcept : m_at(std::move(at)) {}

  void Next() override { m_at.Next(); }
  // True while the iterator stands on a field, so it answers whether Current may be called, not
  // whether another field follows: with 2 fields it is true, true, then false after the second
  // Next.
  bool HasNext() const override { return !m_at.AtEnd(); }
  void* Current() override {
    // The same member is refilled on each call, so a pointer from an earlier Current then shows
    // the new field, and it ends with the iterator. Callers copy the struct to keep it.
    m_field = {Lend(m_at.Current().GetSDFObj())};
    return &m_field;
  }
  void Assign(const PolyIterator& source) override {
    // m_field is left alone, as the next Current fills it from the new position.
    m_at = SameKind<PolyDigitalSignatureFieldIterator>(source, "qox::PolyDigitalSignatureFieldIterator::Assign").m_at;
  }
  std::unique_ptr<PolyIterator> Clone() const override {
    return std::make_unique<PolyDigitalSignatureFieldIterator>(m_at);
  }

private:
  DigitalSignatureFieldIterator m_at;
  QOX_DigitalSignatureField m_field{};  // what the caller sees
};

}  // namespace qox

namespace {

SDF::SignatureManager& Signatures(QOX_PDFDoc doc) { return Doc(doc).GetDocument().Part<SDF::SignatureManager>(); }

// The id is optional: with a null result the handler is still added.
void Add(QOX_PDFDoc doc, std::unique_ptr<SDF::SignatureHandler> handler, uint64_t* result) {
  const uint64_t id = Signatures(doc).AddSignatureHandler(std::move(handler));
  if (result) *result = id;
}

}  // namespace

// Ownership passes to the document: Take runs before Add, so the handle must not go to
// QOX_SignatureHandlerDestroy afterwards, even if adding fails.
QOX_Exception QOX_PDFDocAddSignatureHandler(QOX_PDFDoc doc, QOX_SignatureHandler handler, uint64_t* result) {
  return Guard([&] { Add(doc, Take<SDF::SignatureHandler>(handler), result); });
}
QOX_Exception QOX_PDFDocAddStdSignatureHandlerFromFile(QOX_PDFDoc doc, QOX_UString key_file, QOX_UString password,
                                                       uint64_t* result) {
  return Guard([&] {
    // The key file is parsed before the document is touched, so a parse error adds nothing.
    Add(doc, std::make_unique<SDF::StdSignatureHandler>(Common::ParsePKCS12(Text(key_file), Text(password))), result);
  });
}
QOX_Exception QOX_PDFDocAddStdSignatureHandlerFromBuffer(QOX_PDFDoc doc, const uint8_t* key_file, uint64_t size,
                                                         QOX_UString password, uint64_t* result) {
  return Guard([&] {
    Add(doc, std::make_unique<SDF::StdSignatureHandler>(Common::ParsePKCS12(Values(key_file, size), Text(password))),
        result);
  });
}
QOX_Exception QOX_PDFDocRemoveSignatureHandler(QOX_PDFDoc doc, uint64_t handler) {
  return Guard([&] { Signatures(doc).RemoveSignatureHandler(handler); });
}
QOX_Exception QOX_PDFDocGetSignatureHandler(QOX_PDFDoc doc, uint64_t handler, QOX_SignatureHandler* result) {
  return Guard([&] {
    SDF::SignatureHandler* const found = Signatures(doc).GetSignatureHandler(handler);
    // The document still owns this handler, so the handle is not for destroying. If it came from a
    // key file, the client functions refuse it, as it has no callbacks.
    if (result) *result = reinterpret_cast<QOX_SignatureHandler>(found);
  });
}

QOX_Exception QOX_PDFDocCreateDigitalSignatureField(QOX_PDFDoc doc, QOX_UString name,
                                                    QOX_DigitalSignatureField* result) {
  return Guard([&] {
    *result = {Lend(PDF::CreateDigitalSignatureField(Doc(doc).GetDocument(), UString(Text(name).View())).GetSDFObj())};
  });
}
QOX_Exception QOX_PDFDocGetDigitalSignatureFieldIteratorBegin(QOX_PDFDoc doc, QOX_Iterator* result) {
  return Guard([&] {
    *result = NewHandle(
        std::make_unique<PolyDigitalSignatureFieldIterator>(DigitalSignatureFieldIterator(Doc(doc).GetDocument())));
  });
}
QOX_Exception QOX_PDFDocVerifySignedDigitalSignatures(QOX_PDFDoc doc, QOX_VerificationOptions options,
                                                      QOX_SignaturesSummary* result) {
  return Guard([&] {
    *result =
        static_cast<QOX_SignaturesSummary>(PDF::VerifySignedDigitalSignatures(Doc(doc).GetDocument(), Value(options)));
  });
}
// Speaks for the whole document, while QOX_DigitalSignatureFieldGetDocumentPermissions asks one
// field.
QOX_Exception QOX_PDFDocGetDigitalSignaturePermissions(QOX_PDFDoc doc, QOX_SignaturePermissions* result) {
  return Guard([&] {
    *result = static_cast<QOX_SignaturePermissions>(PDF::GetDigitalSignaturePermissions(Doc(doc).GetDocument()));
  });
}
