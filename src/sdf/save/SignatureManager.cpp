/*
 * Keeps signature handlers and signs one dictionary in the course of a save. SetPendingSignature
 * picks the dictionary and its handler, BeforeSave puts placeholders into it, and Sign overwrites
 * them in the finished file without moving a byte. The handler gathers data between calls, so it
 * is reset before and after both the trial and the real signature. Signing does not end the
 * pending state; that takes CancelPendingSignature.
 */
#include "sdf/save/SignatureManager.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/save/SignaturePlace.h"

namespace qox::SDF {

SignatureManager::HandlerId SignatureManager::AddSignatureHandler(std::unique_ptr<SignatureHandler> handler) {
  QOX_REQUIRE(handler, "There is no signature handler");
  const auto id = reinterpret_cast<HandlerId>(handler.get());
  // try_emplace leaves its argument alone when the key exists. Both pointers then own the same
  // object, and releasing this one prevents a second delete.
  if (!m_handlers.try_emplace(id, std::move(handler)).second) handler.release();  // it is here already
  return id;
}

std::unique_ptr<SignatureHandler> SignatureManager::RemoveSignatureHandler(HandlerId id) {
  auto node = m_handlers.extract(id);
  return node ? std::move(node.mapped()) : nullptr;
}

SignatureHandler* SignatureManager::GetSignatureHandler(HandlerId id) const {
  const auto found = m_handlers.find(id);
  return found == m_handlers.end() ? nullptr : found->second.get();
}

void SignatureManager::SetPendingSignature(Obj& field, HandlerId handler) {
  SetPending(field, GetSignatureHandler(handler));
  // Comes after SetPending, which clears m_handler through CancelPendingSignature.
  m_handler = handler;
}

void SignatureManager::SetPendingSignature(Obj& field, std::unique_ptr<SignatureHandler> handler) {
  SetPending(field, handler.get());
  m_own_handler = std::move(handler);
}

void SignatureManager::SetPending(Obj& field, SignatureHandler* handler) {
  Obj* const dict = field.FindObj(N::V);
  QOX_REQUIRE(dict && dict->IsIndirect() && dict->IsDict(), "A signature must be an indirect dictionary");
  // Naming the same dictionary again is allowed and replaces its handler and lock.
  QOX_REQUIRE(!m_dict || m_dict == dict, "Must save document before signing a second signature.");
  if (handler) {
    dict->PutName(N::Filter, handler->GetName().ConvertToAscii());
    handler->CustomizeSigDict(*dict, FindDict(&field, "SV"));
  }
  CancelPendingSignature();
  m_dict = static_cast<Indirect*>(dict);
  if (const Obj* const lock = FindDict(&field, "Lock")) m_lock.reset(lock->Clone());
}

void SignatureManager::CancelPendingSignature() {
  m_dict = nullptr;
  m_lock.reset();
  m_handler = 0;
  m_own_handler.reset();
}

void SignatureManager::Reset(SignatureHandler& handler) const {
  QOX_REQUIRE(handler.Reset(), "Could not reset SignatureHandler with ID %zu", reinterpret_cast<size_t>(&handler));
}

void SignatureManager::BeforeSave(SaveStep step) {
  if (step == SaveStep::signature) MakeRoom();
}

// How long signatures are, one over a few bytes shows.
void SignatureManager::MakeRoom() {
  if (!m_dict) return;
  UpdateAcroFormForSigs(m_doc, m_lock.get());
  SignatureHandler* handler = FindHandler();
  if (!handler) return;
  constexpr unsigned char kProbe[] = {4, 5, 6, 7, 8, 9, 10, 11};
  Reset(*handler);
  handler->AppendData(kProbe, sizeof kProbe);
  // Each byte takes two digits in the file, so a trial of 3000 bytes with 1000 spare ones leaves
  // 8000 digits.
  const std::string room(handler->CreateSignature().size() + handler->GetSpareBytes(), '\0');
  Reset(*handler);
  Obj* ranges = m_dict->PutArray("ByteRange");
  // Ten digits each, so that the real numbers fit; Sign can fill the array's place but not stretch
  // it.
  for (int i = 0; i < 4; ++i) ranges->PushBackNumber(UINT32_MAX);
  m_dict->PutString(N::Contents, room);
}

void SignatureManager::Sign(Filters::Filter& file, uint64_t position) {
  SignatureHandler* handler = m_dict ? FindHandler() : nullptr;
  if (!handler) return;
  file.FlushAll();
  std::unique_ptr<Filters::Filter> saved = file.CreateInputIterator();
  const SignaturePlace place = FindSignature(*saved, position);
  saved->Seek(0, Filters::Filter::e_end);
  const auto size = static_cast<uint64_t>(saved->Tell());
  // The gap takes in the angle brackets. With 200 digits from 1001 on and a file of 1500 bytes,
  // contents is 1000, behind is 1202 and the array becomes [0 1000 1202 298].
  const uint64_t contents = place.contents.offset - 1, behind = contents + place.contents.size + 2;

  std::string ranges =
      "[0 " + std::to_string(contents) + ' ' + std::to_string(behind) + ' ' + std::to_string(size - behind) + ']';
  QOX_REQUIRE(ranges.size() <= place.byte_range.size, "The document is too large to be signed");
  ranges.resize(place.byte_range.size, ' ');
  file.Seek(static_cast<ptrdiff_t>(place.byte_range.offset), Filters::Filter::e_begin);
  Filters::FilterWriter writer(file);
  writer.WriteString(StringRef(ranges));
  writer.FlushAll();

  Reset(*handler);
  // The ranges just written are part of what is signed, so they must be in the file before it is
  // read. The signature itself falls into the gap and goes in last.
  saved = file.CreateInputIterator();
  for (const auto& [start, end] : {std::pair(uint64_t{0}, contents), std::pair(behind, size)}) {
    saved->Seek(static_cast<ptrdiff_t>(start), Filters::Filter::e_begin);
    for (uint64_t rest = end - start; rest;) {
      const size_t n = std::min<uint64_t>(rest, saved->Size());
      QOX_REQUIRE(n, "The saved file could not be read to its end");
      handler->AppendData(saved->Begin(), n);
      saved->Consume(n);
      rest -= n;
    }
  }
  const std::vector<unsigned char> signature = handler->CreateSignature();
  Reset(*handler);
  WriteSignature(file, place.contents, signature);
}

}  // namespace qox::SDF
