// The handlers that sign a document, and the signature that its next save makes.
//
// The signature's dictionary is saved with room for what only the finished file tells: /ByteRange, the parts of the
// file before and behind /Contents, and /Contents itself, the signature over both. It is signed before it takes the
// place of an older file.
#pragma once

#include <map>
#include <memory>

#include "io/streams/Filter.h"
#include "sdf/doc/DocPart.h"
#include "sdf/objects/Obj.h"
#include "sdf/security/SignatureHandler.h"

namespace qox::SDF {

class SignatureManager final : public DocPart {
public:
  explicit SignatureManager(Document& doc) : m_doc(doc) {}

  using HandlerId = uintptr_t;  // the address of the handler

  HandlerId AddSignatureHandler(std::unique_ptr<SignatureHandler> handler);
  std::unique_ptr<SignatureHandler> RemoveSignatureHandler(HandlerId id);  // null when it is not there
  SignatureHandler* GetSignatureHandler(HandlerId id) const;               // null when it is not there

  // The value of the field is its signature, an indirect dictionary, which the next save signs. One signature a save: a
  // second one must wait for the next.
  void SetPendingSignature(Obj& field, HandlerId handler);
  void SetPendingSignature(Obj& field, std::unique_ptr<SignatureHandler> handler);  // for this signature only
  void CancelPendingSignature();
  Indirect* GetPendingSignature() const { return m_dict; }  // null when there is none

  // For saves. Without its handler the dictionary is saved as it is.
  void BeforeSave(SaveStep step) override;              // makes room
  void Sign(Filters::Filter& file, uint64_t position);  // of the dictionary in the finished file

private:
  void MakeRoom();
  void SetPending(Obj& field, SignatureHandler* handler);
  SignatureHandler* FindHandler() const { return m_own_handler ? m_own_handler.get() : GetSignatureHandler(m_handler); }
  void Reset(SignatureHandler& handler) const;

  Document& m_doc;
  std::map<HandlerId, std::unique_ptr<SignatureHandler>> m_handlers;
  // Of the signature that waits
  Indirect* m_dict = nullptr;
  ObjHolder m_lock;  // its field's /Lock, or null
  HandlerId m_handler = 0;
  std::unique_ptr<SignatureHandler> m_own_handler;
};

// Tells readers that the document has signatures, and makes the fields read-only that a field's /Lock, which may be
// null, names.
void UpdateAcroFormForSigs(Document& doc, const Obj* lock);

}  // namespace qox::SDF
