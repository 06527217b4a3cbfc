// Characters of text for Java, which has their numbers itself: a record lives only while a call needs it.
#include <algorithm>
#include <array>

#include "com_kavello_pdf_CharData.h"
#include "jni/frame/Call.h"

using namespace qox::java;

namespace {

// Keeps the bytes that char_data points to in the same allocation as the struct, so both end
// together. A copy of a record would still point into the first one.
struct CharRecord : QOX_CharData {
  std::array<uint8_t, 4> code;
};

// Reads the memory directly, so the handle has to be live and not 0.
const QOX_CharData& Of(jlong character) { return *reinterpret_cast<const QOX_CharData*>(character); }

}  // namespace

NATIVE(jlong, pdf_CharData_CharDataCreate, jint code, jdouble x, jdouble y, jbyteArray data) {
  return Enter(env, [&] {
    const Elements<jbyteArray> bytes(env, data);
    auto record = std::make_unique<CharRecord>();
    // Only what fits into code is kept: an array of 6 bytes gives a size of 4, one of 2 bytes
    // gives 2.
    const jsize size = std::min<jsize>(bytes.size, static_cast<jsize>(record->code.size()));
    std::copy_n(bytes.data.get(), size, record->code.begin());
    // Assigns the base part alone, which leaves the bytes just copied into code as they are.
    static_cast<QOX_CharData&>(*record) = {static_cast<uint32_t>(code), x, y, record->code.data(), size};
    // The handle holds the address of the base, because Of and Destroy read it as a QOX_CharData.
    return reinterpret_cast<jlong>(static_cast<QOX_CharData*>(record.release()));
  });
}
// Goes back to CharRecord before the delete, as that is the type that was allocated, so the handle
// must come from CharDataCreate. A handle of 0 does nothing.
NATIVE(void, pdf_CharData_Destroy, jlong character) {
  delete static_cast<CharRecord*>(reinterpret_cast<QOX_CharData*>(character));
}
NATIVE(jbyteArray, pdf_CharData_GetCharData, jlong character) {
  return Enter(
      env, [&] { return NewArray(env, std::span(Of(character).char_data, static_cast<size_t>(Of(character).bytes))); });
}
// Undoes the cast to unsigned in CharDataCreate: a code of -1 is stored as 4294967295 and comes
// back as -1.
NATIVE(jint, pdf_CharData_GetCharCode, jlong character) { return static_cast<jint>(Of(character).char_code); }
NATIVE(jdouble, pdf_CharData_GetGlyphX, jlong character) { return Of(character).x; }
NATIVE(jdouble, pdf_CharData_GetGlyphY, jlong character) { return Of(character).y; }
