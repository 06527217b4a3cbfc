// FreeType itself: an instance of it, the faces opened with it, and its errors.
//
// Opening and closing faces takes the engine's lock. Beyond that, a face may be used by one thread at a time, and
// different faces by different threads.
#pragma once

#include <memory>
#include <mutex>
#include <span>

#include "base/core/Exception.h"

struct FT_LibraryRec_;
struct FT_FaceRec_;

namespace qox::FT {

class FreeTypeException : public Common::Exception {
public:
  FreeTypeException(const char* condition, const char* file, uint32_t line, int error);
  const char* GetName() const noexcept override { return "FreeTypeException"; }
};

class FreeTypeEngine;

struct FaceCloser {
  std::shared_ptr<FreeTypeEngine> engine;
  void operator()(FT_FaceRec_* face) const noexcept;
};
using FaceHandle = std::unique_ptr<FT_FaceRec_, FaceCloser>;  // keeps the engine alive

class FreeTypeEngine : public std::enable_shared_from_this<FreeTypeEngine> {
public:
  static std::shared_ptr<FreeTypeEngine> Create();
  ~FreeTypeEngine();
  FreeTypeEngine(const FreeTypeEngine&) = delete;
  FreeTypeEngine& operator=(const FreeTypeEngine&) = delete;

  // The bytes must outlive the face. The index counts the fonts of the file; its upper 16 bits are the number of a
  // named instance of a variable font. Raises a FreeTypeException when this is no font.
  FaceHandle OpenFace(std::span<const unsigned char> bytes, int64_t index = 0);

  FT_LibraryRec_* get() const noexcept { return m_library; }

private:
  friend FaceCloser;
  FreeTypeEngine();

  std::mutex m_lock;  // of opening and closing
  FT_LibraryRec_* m_library = nullptr;
};

}  // namespace qox::FT
