#include "sdf/security/DocSecurity.h"

#include <cmath>

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/KeptObjects.h"
#include "sdf/security/DefaultSecurityHandler.h"
#include "sdf/security/KavelloCustomSecurityHandler.h"
#include "sdf/security/SecurityManager.h"

namespace qox::SDF {
namespace {

constexpr char kStandard[] = "Standard";

int64_t ToInteger(double value) { return std::abs(value) < 0x1p63 ? static_cast<int64_t>(value) : 0; }

struct Encryption {
  const Obj* dict = nullptr;  // null: the document is not encrypted
  std::string filter;
  uint32_t revision = 3;
  int version = 0;
  int key_bits = 40;
};

// A dictionary that makes no sense counts as none.
Encryption ReadEncryption(Document& doc) {
  Encryption result;
  try {
    const Obj* dict = doc.GetObj(0)->FindObj(N::Encrypt);
    if (!dict || !dict->IsDict()) return {};
    result.filter = dict->Get(N::Filter).Value()->GetName();
    if (const Obj* version = dict->FindObj(N::V)) result.version = static_cast<int>(ToInteger(version->GetNumber()));
    if (const Obj* length = dict->FindObj(N::Length))
      result.key_bits = static_cast<int>(ToInteger(length->GetNumber()));
    if (const Obj* revision = dict->FindObj(N::R))
      result.revision = static_cast<uint32_t>(ToInteger(std::nearbyint(revision->GetNumber())));
    if (result.filter == kStandard) result.key_bits = StdSecurityHandler::GetKeyBits(result.version, result.key_bits);
    result.dict = dict;
    return result;
  } catch (const Common::Exception&) {
    return {};
  }
}

std::unique_ptr<DefaultSecurityHandler> CreateStandard(const Encryption& encryption) {
  QOX_REQUIRE_AS("filter == \"Standard\"", encryption.filter == kStandard,
                 "Not a standard security handler. The custom filter needs to be registered.");
  return std::make_unique<DefaultSecurityHandler>(encryption.revision, encryption.version, encryption.key_bits,
                                                  kStandard);
}

std::unique_ptr<StdSecurityHandler> CreateCustom(const Encryption& encryption, const UString& password) {
  const auto& manager = SecurityManager::Instance();
  if (!manager.GetSecurityHandler(encryption.filter, encryption.key_bits, encryption.version, nullptr, false))
    return nullptr;
  const Obj* custom_id = encryption.dict->FindObj(N::V);
  QOX_REQUIRE_AS("Obj::IsNumber(obj)", custom_id && custom_id->IsNumber(), "Invalid Kavello Custom security handler.");
  return std::make_unique<KavelloCustomSecurityHandler>(static_cast<uint32_t>(ToInteger(custom_id->GetNumber())),
                                                        password);
}

// Objects that were read without the key have encrypted strings. They are read again when they are next asked for.
void ForgetUndecrypted(Document& doc) {
  const Obj* encrypt_dict = doc.GetObj(0)->Find(N::Encrypt).Value();
  for (uint64_t number = 1; number < doc.xref.GetSize(); ++number) {
    Indirect* object = doc.xref.FindMade(number);
    if (object && object != encrypt_dict && !object->IsDirty()) object->UnloadDirect();
  }
}

void Replace(Document& doc, std::unique_ptr<SecurityHandler> handler) {
  std::swap(doc.crypt.writing, handler);
  KeptObjects* kept = handler ? doc.FindPart<KeptObjects>() : nullptr;
  if (kept) kept->Keep(std::move(handler));
}

bool UseSecurityHandler(Document& doc, std::unique_ptr<SecurityHandler> handler, const Obj& encrypt_dict) {
  CryptState& crypt = doc.crypt;
  try {
    handler->Initialize(doc, encrypt_dict);
    if (!handler->GetPermission(SecurityHandler::e_doc_open)) return false;
  } catch (const Common::Exception&) {
    return false;
  }
  const bool was_locked = std::exchange(crypt.is_locked, false) != false;
  Replace(doc, std::move(handler));
  crypt.loaded = crypt.writing->Clone();
  crypt.loaded->SetModified(false);
  if (was_locked) ForgetUndecrypted(doc);
  return true;
}

}  // namespace

bool SetUpSecurity(Document& doc) {
  const Encryption encryption = ReadEncryption(doc);
  doc.crypt.is_locked = encryption.dict != nullptr;
  if (!encryption.dict) return true;
  std::unique_ptr<SecurityHandler> handler;
  try {
    handler = SecurityManager::Instance().GetSecurityHandler(encryption.filter, encryption.key_bits, encryption.version,
                                                             nullptr, true);
  } catch (const Common::Exception&) {  // the caller may register it yet
  }
  return handler && UseSecurityHandler(doc, std::move(handler), *encryption.dict);
}

bool InitSecurityHandler(Document& doc, void* custom_data) {
  const Encryption encryption = ReadEncryption(doc);
  if (!encryption.dict) return true;
  const CryptState& crypt = doc.crypt;
  if (!custom_data && crypt.is_locked == false && crypt.writing && !crypt.writing->IsModified())
    return true;  // it is open
  auto handler = SecurityManager::Instance().GetSecurityHandler(encryption.filter, encryption.key_bits,
                                                                encryption.version, custom_data, false);
  if (!handler || !UseSecurityHandler(doc, std::move(handler), *encryption.dict)) return false;
  doc.parts.Unlocked();
  return true;
}

bool InitStdSecurityHandler(Document& doc, const UString& password) {
  const Encryption encryption = ReadEncryption(doc);
  if (!encryption.dict) return true;
  std::unique_ptr<StdSecurityHandler> handler;
  if (encryption.filter.starts_with(KavelloCustomSecurityHandler::kFilterPrefix)) {
    handler = CreateCustom(encryption, password);
  } else {
    auto standard = CreateStandard(encryption);
    standard->OpenWith(password);
    handler = std::move(standard);
  }
  if (!handler || !UseSecurityHandler(doc, std::move(handler), *encryption.dict)) return false;
  doc.parts.Unlocked();
  return true;
}

bool InitStdSecurityHandler(Document& doc, StringRef password) {
  const Encryption encryption = ReadEncryption(doc);
  if (!encryption.dict) return true;
  auto handler = CreateStandard(encryption);
  handler->OpenWith(password);
  if (!UseSecurityHandler(doc, std::move(handler), *encryption.dict)) return false;
  doc.parts.Unlocked();
  return true;
}

void RequireTexts(const Obj* object) {
  Document* const doc = object ? object->GetDoc() : nullptr;
  QOX_REQUIRE(!doc || !doc->IsLocked(),
              "The document is encrypted: its texts can't be read before InitStdSecurityHandler gets its password");
}

void SetSecurityHandler(Document& doc, std::unique_ptr<SecurityHandler> handler) {
  if (handler && handler == doc.crypt.writing) {
    handler.release();  // it is here already
    return;
  }
  if (!handler && doc.IsLocked())
    QOX_FAIL("The document is encrypted: its security can't be removed without its password");
  if (handler) handler->SetModified(true);
  Replace(doc, std::move(handler));
}

void CommitSecurityHandler(Document& doc) {
  doc.crypt.loaded = doc.crypt.writing ? doc.crypt.writing->Clone() : nullptr;
  for (SecurityHandler* handler : {doc.crypt.loaded.get(), doc.crypt.writing.get()})
    if (handler) handler->SetModified(false);
}

}  // namespace qox::SDF
