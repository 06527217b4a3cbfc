// Text sinks: a writer asks for room, fills it and may hand back what it did not use.
// Every sink keeps a zero byte behind its text.
#pragma once

#include <string>

#include "base/core/FlexVector.h"

namespace qox {

// Writable room inside a sink, valid until the next call on it.
struct WritableSpan {
  char* data;
  uint32_t size;
};

class iBufferStream {
public:
  virtual WritableSpan AppendSpace(uint32_t n) = 0;  // the room is zeroed
  virtual void GiveBackSpace(uint32_t n) = 0;
  virtual StringRef GetStringRef() const = 0;
  virtual void Clear() = 0;

protected:
  ~iBufferStream() = default;
};

class iStringStream : public iBufferStream {
public:
  virtual WritableSpan AppendStringSpace(uint32_t n) = 0;

protected:
  ~iStringStream() = default;
};

iStringStream& operator<<(iStringStream& out, StringRef text);

template <uint32_t N>
class FlexStringStream final : public iStringStream {
public:
  WritableSpan AppendSpace(uint32_t n) override {
    const uint32_t old = m_text.size();
    if (uint64_t{old} + n > kMaxArrayBytes) ThrowArrayTooLarge(uint64_t{old} + n);
    m_text.Reserve(old + n);
    m_text.Resize(old + n);
    return {m_text.data() + old, n};
  }
  WritableSpan AppendStringSpace(uint32_t n) override { return AppendSpace(n); }
  void GiveBackSpace(uint32_t n) override { m_text.Resize(m_text.size() - std::min(n, m_text.size())); }
  StringRef GetStringRef() const override { return m_text.GetStringRef(); }
  void Clear() override { m_text.Clear(); }

private:
  FlexVector<char, N> m_text;
};

class StdStringStream final : public iStringStream {
public:
  WritableSpan AppendSpace(uint32_t n) override {
    const size_t old = m_text.size();
    m_text.resize(old + n);
    return {m_text.data() + old, n};
  }
  WritableSpan AppendStringSpace(uint32_t n) override { return AppendSpace(n); }
  void GiveBackSpace(uint32_t n) override { m_text.resize(m_text.size() - std::min<size_t>(n, m_text.size())); }
  StringRef GetStringRef() const override { return m_text; }
  void Clear() override { m_text.clear(); }
  std::string& Text() noexcept { return m_text; }

private:
  std::string m_text;
};

}  // namespace qox
