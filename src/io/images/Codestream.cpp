/*
 * Opens a JPEG 2000 codestream and hands out its samples row by row, decoding when a row outside
 * the decoded band is asked for. The constructor inspects the data, completes them if they are cut
 * off, and plans the bands. Row then goes through Decode, which plans a band, runs the decoder and
 * checks the result. Work that can be left decodes on another thread; if it is left, m_decoding
 * and the m_next members keep what is under way for the next call.
 */
#include "io/images/Codestream.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <system_error>

#include "base/core/Exception.h"
#include "base/sys/LongWork.h"
#include "base/sys/Task.h"
#include "io/images/CodestreamChecks.h"
#include "io/images/CutCodestream.h"

namespace qox::Filters::JPX {
namespace {

constexpr uint64_t kMaxSamplesAtOnce = 1 << 26;  // beyond, the image is decoded in bands
constexpr uint64_t kSamplesOfBand = 1 << 24;
constexpr uint32_t kBandAlignment = 64;  // so that bands begin with a sample of every component
constexpr uint64_t kMaxSamplesOfBand = 1 << 27;

[[noreturn]] void Fail() {
  QOX_REQUIRE_AS("!m_should_raise_message_exception", false, "JPXDecode: An error occurred reading the image");
}

// What it decodes has to outlive whoever asked.
struct Decoder final : iTask {
  explicit Decoder(std::shared_ptr<OpenedCodestream> from) : opened(std::move(from)) { opened->KeepData(); }
  bool Run() override {
    result.set_value(opened->Decode());
    return false;
  }
  const std::shared_ptr<OpenedCodestream> opened;
  std::promise<bool> result;
};

}  // namespace

Codestream::Codestream(Bytes data) : m_data(data) {
  const Inspection inspection = Inspect(data);
  if (!inspection.is_modest) Fail();
  if (inspection.cut) m_data = m_completed = Complete(data, *inspection.cut);
  Open();
  const opj_image_comp_t& first = m_opened->image->comps[0];
  // Kept here because opj_set_decode_area later narrows the components in the image to one band.
  m_left = first.x0;
  m_top = first.y0;
  m_width = first.w;
  m_height = first.h;
  PlanBands();
}

// Three components of 20000 x 20000 are too many samples to decode at once. A row has 60001 by
// this count, 2^24 / 60001 is 279, and rounding down to a multiple of 64 gives bands of 256 rows.
void Codestream::PlanBands() {
  uint64_t samples = 0;
  for (uint32_t i = 0; i < NumComponents(); ++i) {
    samples += static_cast<uint64_t>(m_opened->image->comps[i].w) * m_opened->image->comps[i].h;
  }
  m_rows_at_once = m_height;
  if (samples <= kMaxSamplesAtOnce) return;
  const uint64_t samples_per_row = samples / std::max(m_height, 1u) + 1;
  m_rows_at_once = std::max<uint64_t>(kSamplesOfBand / samples_per_row / kBandAlignment, 1) * kBandAlignment;
  // A band has at least 64 rows however wide they are, so very wide images can still ask for too
  // much.
  if (samples_per_row * std::min(m_rows_at_once, m_height) > kMaxSamplesOfBand) Fail();
}

void Codestream::Open() {
  m_opened = std::make_shared<OpenedCodestream>();
  if (!m_opened->Open(m_data)) Fail();
}

void Codestream::PlanDecoding(uint32_t y) {
  if (m_next_end) Open();  // a decoder serves once
  m_band_end = 0;          // the rows before went with the old one
  m_next_begin = 0;
  m_next_end = m_height;
  if (m_rows_at_once >= m_height) return;
  opj_image_t& image = *m_opened->image;
  // Bands align to the component's own coordinates, not to its first row. With m_top 10, y 100 and
  // 256 rows at once, top is 64 and bottom 320, which are rows 54 to 309 of the image.
  const uint32_t top = (m_top + y) / kBandAlignment * kBandAlignment;
  const uint32_t bottom = top + m_rows_at_once;
  m_next_begin = std::max(top, m_top) - m_top;
  m_next_end = std::min(bottom - m_top, m_height);
  // Brings rows of component 0 to the reference grid, in which OpenJPEG wants the area.
  const uint32_t step = image.comps[0].dy;
  if (!opj_set_decode_area(m_opened->codec.get(), &image, image.x0, std::max(top * step, image.y0), image.x1,
                           std::min(bottom * step, image.y1))) {
    Fail();
  }
}

bool Codestream::RunDecoder() {
  constexpr std::chrono::milliseconds kPatience(5);
  const std::atomic<bool>* const leaves = LongWork::CurrentFlag();
  SoloTaskRunner* const runner = leaves ? SoloTaskRunner::Instance() : nullptr;
  // A valid future belongs to a decoding that an earlier call left; then there is nothing to
  // start, only to wait for.
  if (!m_decoding.valid()) {
    if (!runner) return m_opened->Decode();
    auto decoder = std::make_shared<Decoder>(m_opened);
    std::future<bool> result = decoder->result.get_future();
    try {
      runner->Run(std::move(decoder), "JPEG 2000");
    } catch (const std::system_error&) {  // no thread is left
      return m_opened->Decode();
    }
    m_decoding = std::move(result);
  }
  // Wakes every 5 ms to look at the flag. On leaving, m_decoding stays valid and the thread goes
  // on with its own share of the codestream.
  while (m_decoding.wait_for(kPatience) != std::future_status::ready)
    if (leaves && *leaves) throw LongWork::Left();
  return m_decoding.get();
}

void Codestream::Decode(uint32_t y) {
  // While a decoding is pending, the plan and m_opened belong to it and must not change.
  if (!m_decoding.valid()) PlanDecoding(y);
  if (!RunDecoder()) Fail();
  m_band_begin = m_next_begin;
  m_band_end = m_next_end;
  for (uint32_t i = 0; i < NumComponents(); ++i) {
    const opj_image_comp_t& component = m_opened->image->comps[i];
    if (!component.data || component.w == 0 || component.h == 0) Fail();
  }
}

const int32_t* Codestream::Row(uint32_t index, uint32_t y) {
  if (y < m_band_begin || y >= m_band_end) Decode(y);
  const opj_image_comp_t& component = m_opened->image->comps[index];
  const opj_image_comp_t& first = m_opened->image->comps[0];
  const auto place = [](uint64_t position, uint32_t begin, uint32_t size) {
    return std::clamp<int64_t>(static_cast<int64_t>(position) - begin, 0, size - 1);
  };
  // Finds the row by its place on the reference grid. The component's y0 is subtracted because its
  // data begin with the band, and the clamp catches rounding at the edges.
  const int64_t row = place(static_cast<uint64_t>(m_top + y) * first.dy / component.dy, component.y0, component.h);
  const int32_t* samples = component.data + row * component.w;
  const bool on_grid = component.dx == first.dx && component.w == m_width;
  if (on_grid && !component.sgnd) return samples;

  m_row.resize(m_width);
  // Moves signed samples up to begin at 0: with 8 bits, -128 to 127 become 0 to 255.
  const int32_t zero = component.sgnd ? 1 << (component.prec - 1) : 0;
  for (uint32_t x = 0; x < m_width; ++x) {
    // With dx 2 against 1, the pixels 4 and 5 both take sample 2.
    const uint64_t position = static_cast<uint64_t>(m_left + x) * first.dx / component.dx;
    m_row[x] = samples[on_grid ? x : place(position, component.x0, component.w)] + zero;
  }
  return m_row.data();
}

}  // namespace qox::Filters::JPX
