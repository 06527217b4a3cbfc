// What signs a document: it gets the bytes that the signature covers and returns the signature.
#pragma once

#include <cstddef>
#include <vector>

#include "base/text/UString.h"

namespace qox::SDF {

class Obj;

class SignatureHandler {
public:
  virtual ~SignatureHandler() = default;
  virtual UString GetName() = 0;  // the /Filter of its signatures
  // Completes a new signature before it is saved. The field's /SV, which may be null, says how it wants to be signed.
  virtual void CustomizeSigDict(Obj& /*signature*/, const Obj* /*seed_values*/) {}
  virtual void AppendData(const unsigned char* data, size_t size) = 0;
  virtual bool Reset() = 0;                                  // forgets the data; false when it can't start again
  virtual std::vector<unsigned char> CreateSignature() = 0;  // of all data since the last Reset
  // By how much a signature may be longer than one over other data.
  virtual size_t GetSpareBytes() const { return 64; }
};

}  // namespace qox::SDF
