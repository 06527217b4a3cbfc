// JBIG2 (ITU-T T.88) by jbig2dec.
#include <jbig2.h>
#include <malloc.h>

#include <algorithm>
#include <cstdlib>

#include "base/core/Exception.h"
#include "io/images/ImageCodecs.h"

namespace qox::Filters {
namespace {

constexpr uint64_t kMaxPageBytes = 1 << 30;
constexpr size_t kMaxMemory = size_t{1} << 30;  // a few bytes of data can ask for any number of large bitmaps

struct LimitedMemory : Jbig2Allocator {
  LimitedMemory() : Jbig2Allocator{Allocate, Free, Resize} {}

  static void* Allocate(Jbig2Allocator* self, size_t size) { return Resize(self, nullptr, size); }

  static void* Resize(Jbig2Allocator* allocator, void* block, size_t size) {
    size_t& used = static_cast<LimitedMemory*>(allocator)->used;
    const size_t others = used - malloc_usable_size(block);
    if (size > kMaxMemory || others > kMaxMemory - size) return nullptr;
    void* resized = std::realloc(block, size);
    if (resized) used = others + malloc_usable_size(resized);
    return resized;
  }

  static void Free(Jbig2Allocator* allocator, void* block) {
    static_cast<LimitedMemory*>(allocator)->used -= malloc_usable_size(block);
    std::free(block);
  }

  size_t used = 0;
};

struct Release {
  void operator()(Jbig2Ctx* context) const { jbig2_ctx_free(context); }
  void operator()(Jbig2GlobalCtx* context) const { jbig2_global_ctx_free(context); }
};
using Context = std::unique_ptr<Jbig2Ctx, Release>;
using Globals = std::unique_ptr<Jbig2GlobalCtx, Release>;

Context MakeContext(LimitedMemory& memory, Jbig2GlobalCtx* globals) {
  const auto say_nothing = [](void*, const char*, Jbig2Severity, uint32_t) {};
  Context context(jbig2_ctx_new(&memory, JBIG2_OPTIONS_EMBEDDED, globals, say_nothing, nullptr));
  if (!context) throw std::bad_alloc();
  return context;
}

bool Feed(Jbig2Ctx* context, Filter& source) {
  for (size_t n; (n = source.Size()); source.Consume(n)) {
    if (jbig2_data_in(context, source.Begin(), n) < 0) return false;
  }
  return true;
}

}  // namespace

JBIG2Decode::JBIG2Decode(std::unique_ptr<Filter> source, std::unique_ptr<Filter> globals, uint32_t width,
                         uint32_t height)
    : StridedExtBufFilter(nullptr, (static_cast<uint64_t>(width) + 63) / 64 * 8, (static_cast<uint64_t>(width) + 7) / 8,
                          0),
      m_globals(std::move(globals)),
      m_height(height) {
  m_attached = std::move(source);
}

unsigned char* JBIG2Decode::Begin() {
  DecodeOnce();
  return StridedExtBufFilter::Begin();
}

size_t JBIG2Decode::Size() {
  DecodeOnce();
  return StridedExtBufFilter::Size();
}

void JBIG2Decode::DecodeOnce() {
  if (m_dec_ok || m_height == 0) return;
  m_dec_ok = DecodePage();
  if (!m_dec_ok) {
    Common::Throw("m_dec_ok", __LINE__, __FILE__, "qox::Filters::JBIG2Decode::Process",
                  "An error occurred while decoding JBIG2 stream");
  }
  m_data = m_page.data();
  m_num_rows = m_height;
}

bool JBIG2Decode::DecodePage() {
  if (m_stride == 0 || static_cast<uint64_t>(m_stride) > kMaxPageBytes / m_height) return false;
  LimitedMemory memory;
  Globals globals;
  if (m_globals) {
    Context context = MakeContext(memory, nullptr);
    if (!Feed(context.get(), *m_globals)) return false;
    globals.reset(jbig2_make_global_ctx(context.release()));
    m_globals.reset();
  }
  const Context context = MakeContext(memory, globals.get());
  if (Feed(context.get(), *m_attached)) jbig2_complete_page(context.get());  // embedded data need not say that it ends
  Jbig2Image* image = jbig2_page_out(context.get());
  if (!image) return false;

  m_page.assign(m_stride * m_height, 0xFF);
  const size_t row_length = std::min<size_t>(image->stride, m_row_length);
  for (uint32_t y = 0; y < std::min(m_height, image->height); ++y) {
    const unsigned char* from = image->data + static_cast<size_t>(y) * image->stride;
    std::transform(from, from + row_length, m_page.data() + y * m_stride, [](unsigned char c) { return ~c; });
  }
  jbig2_release_page(context.get(), image);
  return true;
}

}  // namespace qox::Filters
