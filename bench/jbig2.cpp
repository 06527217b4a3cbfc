// bench_jbig2 PAGE.pbm ..: JBIG2 against fax data of the same pages (raw PBM files), in time and size
#include <cstdio>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

#include "Ratio.h"
#include "io/images/ImageCodecs.h"
#include "io/images/jbig2enc/Jbig2Encoder.h"
#include "io/streams/CountFilter.h"

using namespace qox::Filters;

namespace {

// Reads bilevel pages and encodes all of them in three ways: as fax data, as JBIG2 page by page,
// and as JBIG2 with one symbol dictionary for all pages. Each way returns its total size in bytes,
// and main times both JBIG2 ways against fax. The fax encoder takes the rows as the file has them,
// while the JBIG2 encoders read the inverted copy through ReadRows. Both copies are made while
// reading, so inverting isn't part of the timing.
struct Page {
  uint32_t width = 0, height = 0;
  std::string rows;      // 1 is black
  std::string inverted;  // 0 is black
};

// Expects three tokens, such as P4 2480 3508, and then the packed rows. The kind is read only to
// get past it.
Page ReadPage(const char* path) {
  std::ifstream file(path, std::ios::binary);
  std::string kind;
  Page page;
  file >> kind >> page.width >> page.height;
  // Skips exactly the one whitespace byte that ends the header. Skipping all whitespace could eat
  // pixel bytes such as 0x20.
  file.get();
  page.rows.assign(std::istreambuf_iterator<char>(file), {});
  // Turns whole bytes, so the padding bits at the end of a row flip, too: 0xF0 becomes 0x0F.
  for (const char c : page.rows) page.inverted += static_cast<char>(~c);
  return page;
}

size_t EncodeFax(const std::vector<Page>& pages) {
  size_t size = 0;
  for (const Page& page : pages) {
    auto counter = std::make_unique<CountFilter>();
    // The encoder takes over the counter, so a reference is kept to ask for the size. It is valid
    // as long as the encoder lives.
    CountFilter& count = *counter;
    CCITTFaxEncode encoder(std::move(counter), page.width);
    FilterWriter writer(encoder);
    writer.WriteBuffer(reinterpret_cast<const unsigned char*>(page.rows.data()), page.rows.size());
    // Must come before Tell(), or bytes still held by the writer or the encoder would be missing
    // from the size.
    writer.FlushAll();
    size += count.Tell();
  }
  return size;
}

template <class Use>
void ReadRows(const Page& page, Use use) {
  ExtBufInputFilter source(reinterpret_cast<const unsigned char*>(page.inverted.data()), page.inverted.size());
  FilterReader rows(source);
  use(rows, page.width, page.height);
}

size_t EncodeLossless(const std::vector<Page>& pages) {
  size_t size = 0;
  for (const Page& page : pages)
    ReadRows(page, [&](auto&... arguments) { size += Jbig2EncodePage(arguments...).size(); });
  return size;
}

// All pages are added before the dictionary is encoded, since it serves all of them. Its size
// counts once, and the pages are then encoded by their index in the order of adding.
size_t EncodeShared(const std::vector<Page>& pages) {
  Jbig2Encoder encoder(0.85);
  for (const Page& page : pages) ReadRows(page, [&](auto&... arguments) { encoder.AddPage(arguments...); });
  size_t size = encoder.EncodeSymbolDictionary().size();
  for (size_t i = 0; i < pages.size(); ++i) size += encoder.EncodePage(i).size();
  return size;
}

}  // namespace

int main(int argc, char** argv) {
  std::vector<Page> pages;
  for (int i = 1; i < argc; ++i) pages.push_back(ReadPage(argv[i]));
  if (pages.empty()) return 1;
  // The actions assign these totals and don't add to them, so they stay right however often
  // PrintRatio runs an action.
  size_t fax = 0, lossless = 0, shared = 0;
  const auto encode_fax = [&] { fax = EncodeFax(pages); };
  PrintRatio(
      "lossless", [&] { lossless = EncodeLossless(pages); }, encode_fax);
  PrintRatio(
      "shared letters", [&] { shared = EncodeShared(pages); }, encode_fax);
  std::printf("bytes: fax %zu, lossless %zu, shared letters %zu\n", fax, lossless, shared);
}
