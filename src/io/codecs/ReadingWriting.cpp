// What the byte codecs of Codecs.h have in common: the reader of their source, the writer to their sink.
#include <algorithm>

#include "io/codecs/Codecs.h"

namespace qox::Filters {
namespace {

constexpr size_t kLeastBufferSize = 64;

}  // namespace

ReadingFilter::ReadingFilter(std::unique_ptr<Filter> source, size_t buffer_size)
    : BufFilter(std::move(source), buffer_size, true) {
  if (m_attached) m_reader.AttachFilter(*m_attached);
}

void ReadingFilter::AttachFilter(std::unique_ptr<Filter> source) {
  m_reader = source ? FilterReader(*source) : FilterReader();
  BufFilter::AttachFilter(std::move(source));
}

std::unique_ptr<Filter> ReadingFilter::ReleaseAttachedFilter() {
  m_reader.ReturnWindow();
  m_reader = FilterReader();
  return BufFilter::ReleaseAttachedFilter();
}

WritingFilter::WritingFilter(std::unique_ptr<Filter> sink, size_t buffer_size)
    : BufFilter(std::move(sink), std::max(buffer_size, kLeastBufferSize), false) {
  if (m_attached) m_writer.AttachFilter(*m_attached);
}

void WritingFilter::AttachFilter(std::unique_ptr<Filter> sink) {
  m_writer = sink ? FilterWriter(*sink) : FilterWriter();
  BufFilter::AttachFilter(std::move(sink));
}

std::unique_ptr<Filter> WritingFilter::ReleaseAttachedFilter() {
  m_writer.ReturnWindow();
  m_writer = FilterWriter();
  return BufFilter::ReleaseAttachedFilter();
}

void WritingFilter::EmptyBuffer() {
  m_avail = Process();
  mp_pos = mp_buf_begin;
}

}  // namespace qox::Filters
