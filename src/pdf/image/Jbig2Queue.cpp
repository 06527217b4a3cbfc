/*
 * Compresses the queued images in batches when the save reaches its pictures step. Numbers in the
 * queue are first translated to where the images are now, and those that no longer qualify are
 * passed over. Each batch shares one symbol dictionary, and its results take over the object
 * numbers of the images, so references to them stay valid. Only then are the sizes compared with
 * the alternatives.
 */
#include "pdf/image/Jbig2Queue.h"

#include <algorithm>
#include <span>
#include <utility>

#include "io/images/jbig2enc/Jbig2Encoder.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

using SDF::Document;
using SDF::Indirect;
using SDF::Key;
using SDF::N;
using SDF::Obj;

namespace {

// A missing entry or one of another type counts as 0, which the checks in CanEncode turn down.
double GetNumber(const Obj& image, Key key) {
  const Obj* number = image.FindObj(key);
  return number && number->IsNumber() ? number->GetNumber() : 0;
}

// It may have been deleted or changed since it was made.
bool CanEncode(const Obj& image) {
  if (!image.IsStream() || GetNumber(image, N::BitsPerComponent) != 1) return false;
  const double width = GetNumber(image, N::Width), height = GetNumber(image, N::Height);
  return width >= 1 && width < INT32_MAX && height >= 1 && height < INT32_MAX &&
         Filters::Jbig2Encoder::CanEncode(width, height);
}

Obj* CreateStream(Document& doc, const std::vector<unsigned char>& data) {
  return doc.CreateIndirectStream(data.data(), data.size(), nullptr);
}

Obj* CreateImage(Document& doc, const Obj& original, const std::vector<unsigned char>& data, const Obj& globals) {
  Obj* image = CreateStream(doc, data);
  for (const auto& [key, value] : original.Entries()) {
    // The old length doesn't fit the new data.
    if (!key->IsName(N::Length)) image->PutCopy(*key, *value);
  }
  // After the loop, because the copied entries still describe how the old data was compressed.
  image->PutName(N::Filter, N::JBIG2Decode);
  image->PutDict(N::DecodeParms)->PutCopy(N::JBIG2Globals, globals);
  return image;
}

// All data is there before the first image changes.
void EncodeBatch(Document& doc, std::span<Obj* const> images, double threshold) {
  Filters::Jbig2Encoder encoder(threshold);
  // All pages go in before the dictionary is written, since it has to cover the letters of the
  // whole batch. Their order gives the index for EncodePage.
  for (const Obj* image : images) {
    const std::unique_ptr<Filters::Filter> samples = image->GetDecodedStream();
    Filters::FilterReader rows(*samples);
    encoder.AddPage(rows, GetNumber(*image, N::Width), GetNumber(*image, N::Height));
  }
  const Obj* globals = CreateStream(doc, encoder.EncodeSymbolDictionary());
  std::vector<Obj*> encoded;
  for (size_t i = 0; i < images.size(); ++i)
    encoded.push_back(CreateImage(doc, *images[i], encoder.EncodePage(i), *globals));
  for (size_t i = 0; i < images.size(); ++i) {
    doc.Swap(images[i]->GetObjNum(), encoded[i]->GetObjNum());
    doc.FreeObj(*encoded[i]->GetIndirect());
  }
}

// Compares the compressed sizes; when they are equal, the image stays. The number of the
// alternative is freed either way, unless it holds no stream.
void KeepSmaller(Document& doc, uint32_t image, uint32_t alternative) {
  Indirect& other = *doc.GetObj(alternative);
  if (!other.IsStream()) return;
  if (other.GetRawStreamLength() < doc.GetObj(image)->GetRawStreamLength()) doc.Swap(image, alternative);
  doc.FreeObj(other);
}

}  // namespace

void Jbig2Queue::BeforeSave(SDF::SaveStep step) {
  if (step == SDF::SaveStep::pictures) Encode();
}

// The queue is empty from the start: an image that can't be encoded spoils one save, not all that follow.
void Jbig2Queue::Encode() {
  const std::vector<uint32_t> queue = std::exchange(images, {});
  const std::map<uint32_t, uint32_t> waiting = std::exchange(alternatives, {});
  std::map<uint32_t, uint32_t> moved;  // from the number that an image was made with to the one that it took over
  // If an image made as 30 took the place of 12, `alternatives` holds 12 → 30 and the queue holds
  // 30. The image is then found at 12, while 30 is the old one.
  for (const auto& [taken, made_with] : waiting) moved[made_with] = taken;

  std::vector<Obj*> usable;
  for (const uint32_t number : queue) {
    const auto place = moved.find(number);
    Obj* image = m_doc.GetObj(place == moved.end() ? number : place->second);
    if (CanEncode(*image)) usable.push_back(image);
  }
  const double correlation = std::clamp(threshold, 0.4, 0.9);
  // At least 1, or the loop below would never advance. Five images with two per dictionary make
  // batches of 2, 2 and 1.
  const size_t batch_size = std::max(images_per_dictionary, 1);
  for (size_t i = 0; i < usable.size(); i += batch_size)
    EncodeBatch(m_doc, std::span(usable).subspan(i, std::min(batch_size, usable.size() - i)), correlation);

  // Has to follow the encoding, so that the JBIG2 size is the one compared.
  for (const Obj* image : usable) {
    const auto found = waiting.find(image->GetObjNum());
    if (found != waiting.end()) KeepSmaller(m_doc, found->first, found->second);
  }
}

}  // namespace qox::PDF
