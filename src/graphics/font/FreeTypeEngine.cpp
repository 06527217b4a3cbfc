/*
 * Starts and ends a FreeType library and opens faces from memory with it. Each face handle carries
 * a shared pointer to its engine, so the library outlives the faces opened with it. Opening and
 * closing both change the library's state and therefore take the same lock. FreeType's error codes
 * become exceptions with a readable text.
 */
#include "graphics/font/FreeTypeEngine.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_MODULE_H

#include <string>

namespace qox::FT {
namespace {

// FT_Error_String knows no texts in the system's library. The header writes a list of them with these macros.
const char* GetErrorText(int error) {
#undef FTERRORS_H_
// The header expands to a whole switch inside the function, one case for each error code.
#define FT_ERROR_START_LIST switch (error) {
#define FT_ERRORDEF(name, code, text) \
  case code:                          \
    return text;
#define FT_ERROR_END_LIST }
#include FT_ERRORS_H
  return "";
}

// A failure that FreeType has no code for is told by its condition.
std::string MessageOf(const char* condition, int error) {
  return std::string("FreeType error: ") + (error ? GetErrorText(error) : condition);
}

}  // namespace

FreeTypeException::FreeTypeException(const char* condition, const char* file, uint32_t line, int error)
    : Exception(condition, line, file, "", MessageOf(condition, error).c_str(), static_cast<uint32_t>(error)) {}

void FaceCloser::operator()(FT_FaceRec_* face) const noexcept {
  std::lock_guard lock(engine->m_lock);
  FT_Done_Face(face);
}

std::shared_ptr<FreeTypeEngine> FreeTypeEngine::Create() { return std::shared_ptr<FreeTypeEngine>(new FreeTypeEngine); }

FreeTypeEngine::FreeTypeEngine() {
  if (const FT_Error error = FT_Init_FreeType(&m_library))
    throw FreeTypeException("Freetype Library Inititialization Failed: ", __FILE__, __LINE__, error);
  // The result is ignored, so a FreeType without its CFF module still starts.
  FT_Bool no_darkening = 1;
  FT_Property_Set(m_library, "cff", "no-stem-darkening", &no_darkening);
}

FreeTypeEngine::~FreeTypeEngine() { FT_Done_FreeType(m_library); }

FaceHandle FreeTypeEngine::OpenFace(std::span<const unsigned char> bytes, int64_t index) {
  FT_Open_Args args{};
  args.flags = FT_OPEN_MEMORY;
  args.memory_base = bytes.data();
  args.memory_size = static_cast<FT_Long>(bytes.size());
  FT_Face face = nullptr;
  {
    std::lock_guard lock(m_lock);
    if (const FT_Error error = FT_Open_Face(m_library, &args, index, &face))
      throw FreeTypeException("FT_Open_Face(mLibrary->get(), &args, id, &mFace)", __FILE__, __LINE__, error);
  }
  // shared_from_this needs an engine that a shared_ptr owns; the private constructor leaves Create
  // as the way to get one.
  return FaceHandle(face, FaceCloser{shared_from_this()});
}

}  // namespace qox::FT
