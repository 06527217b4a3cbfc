// What the programs get that look at the picture of a page, ocr and barcodes: a file in JSON says where the picture is
// and what is wanted. The picture is grey, a byte a pixel. A failure is a line of output, which the library reads.
#pragma once

#include <rapidjson/document.h>
#include <rapidjson/istreamwrapper.h>

#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <string>
#include <vector>

[[noreturn]] inline void Fail(const std::string& reason) {
  std::puts(reason.c_str());
  std::fflush(stdout);
  std::_Exit(1);
}

class PageRequest {
public:
  explicit PageRequest(const char* path) {
    std::ifstream file(path);
    rapidjson::IStreamWrapper stream(file);
    if (m_json.ParseStream(stream).HasParseError() || !m_json.IsObject()) Fail("The request can't be read");
  }

  // An entry of another kind is empty or 0, a missing one a failure.
  const char* GetText(const char* name) const { return Find(name).IsString() ? Find(name).GetString() : ""; }
  int GetNumber(const char* name) const { return Find(name).IsInt() ? Find(name).GetInt() : 0; }
  uint32_t GetBits(const char* name) const { return Find(name).IsUint() ? Find(name).GetUint() : 0; }
  bool IsTrue(const char* name) const { return Find(name).IsTrue(); }

private:
  const rapidjson::Value& Find(const char* name) const {
    const auto found = m_json.FindMember(name);
    if (found == m_json.MemberEnd()) Fail(std::string("The request has no ") + name);
    return found->value;
  }

  rapidjson::Document m_json;
};

// `stride` is the number of bytes from one row to the next.
inline std::vector<uint8_t> ReadPixels(const std::string& path, int width, int height, int stride) {
  constexpr int kMost = 1 << 16;  // the engines take no larger ones
  const bool has_size = width > 0 && width < kMost && height > 0 && height < kMost;
  if (!has_size || stride < width || stride > kMost) Fail("The picture has no size");
  std::vector<uint8_t> pixels(size_t(stride) * height);
  std::ifstream file(path, std::ios::binary);
  if (!file.read(reinterpret_cast<char*>(pixels.data()), pixels.size())) Fail("The picture can't be read");
  return pixels;
}

inline void WriteResult(const std::string& path, const std::string& text) {
  std::ofstream file(path, std::ios::binary);
  if (!(file << text) || !file.flush()) Fail("The result can't be written");
}
