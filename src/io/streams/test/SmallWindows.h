// Filters with windows of a few bytes (what works with these works with any), and whole texts through filters.
#pragma once

#include <algorithm>
#include <cstring>
#include <string>

#include "io/streams/FilterRW.h"

namespace qox::Filters {

// Gives out its text in windows of the given size; it adds no seeking or iterators of its own.
class SmallSource : public BufFilter {
public:
  SmallSource(std::string data, size_t window) : BufFilter(nullptr, window, true), m_data(std::move(data)) {}
  const char* GetName() const override { return "SmallSource"; }
  void Flush() override {}

protected:
  size_t Process() override {
    // copy takes what is left, at most one window. At the end it gives 0, which tells readers that
    // the source is empty.
    const size_t n = m_data.copy(reinterpret_cast<char*>(mp_buf_begin), m_buf_size, m_given);
    m_given += n;
    return n;
  }

private:
  std::string m_data;
  size_t m_given = 0;
};

// Appends to the caller's string, which has to outlive the sink.
class SmallSink : public BufFilter {
public:
  SmallSink(std::string& data, size_t window, size_t capacity = SIZE_MAX)
      : BufFilter(nullptr, window, false), m_data(data), m_capacity(capacity) {}
  const char* GetName() const override { return "SmallSink"; }
  void Flush() override {
    m_avail = Process();
    mp_pos = mp_buf_begin;
  }

protected:
  size_t Process() override {
    m_data.append(mp_buf_begin, mp_pos);
    // The room for the next window: with a window of 4 and a capacity of 8 it is 4 after four
    // bytes and 0 after eight.
    return std::min(m_buf_size, m_capacity - m_data.size());
  }

private:
  std::string& m_data;
  size_t m_capacity;
};

// The flush brings the last, partly filled window to the sink.
inline void Write(Filter& sink, const std::string& text) {
  FilterWriter writer(sink);
  writer.WriteString(StringRef(text));
  writer.Flush();
}

// Reads from the current position until a window is empty, and leaves the source there.
inline std::string Rest(Filter& source) {
  std::string text;
  for (size_t n; (n = source.Size()); source.Consume(n)) text.append(reinterpret_cast<char*>(source.Begin()), n);
  return text;
}

}  // namespace qox::Filters
