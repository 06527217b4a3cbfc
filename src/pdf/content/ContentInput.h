// The decoded bytes of content: of one stream, or of the streams of an array, one behind the other. Between them comes
// a line end, since tokens end where a stream does.
#pragma once

#include <memory>

#include "io/streams/Filter.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

// An error that a stream raises ends that stream: who reads on gets the next one.
class ContentInput final : public Filters::Filter {
public:
  explicit ContentInput(const SDF::Obj& stream) : m_stream(stream.GetDecodedStream()) {}
  // A stream or an array of them, which are opened when it is their turn. Others than streams are passed over.
  struct Parts {
    const SDF::Obj& contents;
  };
  explicit ContentInput(Parts parts)
      : m_parts(&parts.contents), m_part_count(m_parts->IsArray() ? m_parts->Size() : 1) {}

  bool HasSkipped() const noexcept { return m_has_skipped; }

  const char* GetName() const override { return "ContentInput"; }
  unsigned char* Begin() override;
  size_t Size() override;
  void Consume(size_t n) override;
  size_t Count() const override { return m_count; }
  size_t SetCount(size_t n) override { return std::exchange(m_count, n); }
  void Flush() override {}
  bool IsInputFilter() const override { return true; }

private:
  size_t Process() override;

  std::unique_ptr<Filters::Filter> m_stream;
  const SDF::Obj* m_parts = nullptr;
  size_t m_part_count = 0, m_next = 0;
  size_t m_count = 0;
  unsigned char m_separator = '\n';
  bool m_at_separator = false;
  bool m_has_skipped = false;
};

}  // namespace qox::PDF
