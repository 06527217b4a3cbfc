/*
 * Turns queued one-bit images of a document into JBIG2 streams, in batches that share one symbol
 * dictionary. EncodeQueuedJBIG2Images empties the queue, finds the number under which an image can
 * be found now, leaves out what no longer qualifies and hands runs of the rest to EncodeBatch. A
 * new stream takes over its image's object number by a swap, so what refers to that number needs
 * no change. KeepSmaller comes last, because it compares the finished stream with the alternative
 * that was kept for the same image.
 */
#include "sdf/save/Jbig2Queue.h"

#include <algorithm>
#include <span>
#include <utility>

#include "io/images/jbig2enc/Jbig2Encoder.h"
#include "sdf/doc/SDFDoc.h"

namespace qox::SDF {
namespace {

double GetNumber(const Obj& image, Key key) {
  // An entry that is missing or no number counts as 0, which CanEncode then refuses as a depth,
  // width or height.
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

Obj* CreateStream(SDFDoc& doc, const std::vector<unsigned char>& data) {
  return doc.CreateIndirectStream(data.data(), data.size(), nullptr);
}

Obj* CreateImage(SDFDoc& doc, const Obj& original, const std::vector<unsigned char>& data, const Obj& globals) {
  Obj* image = CreateStream(doc, data);
  for (const auto& [key, value] : original.Entries()) {
    // Length describes the old data. Filter and DecodeParms are set after this loop so that they
    // replace the copied ones.
    if (!key->IsName(N::Length)) image->PutCopy(*key, *value);
  }
  image->PutName(N::Filter, N::JBIG2Decode);
  image->PutDict(N::DecodeParms)->PutCopy(N::JBIG2Globals, globals);
  return image;
}

// All data is there before the first image changes.
void EncodeBatch(SDFDoc& doc, std::span<Obj* const> images, double threshold) {
  Filters::Jbig2Encoder encoder(threshold);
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
    doc.GetImpl().Swap(images[i]->GetObjNum(), encoded[i]->GetObjNum());
    doc.GetImpl().FreeObj(*encoded[i]->GetIndirect());
  }
}

void KeepSmaller(DocImpl& doc, uint32_t image, uint32_t alternative) {
  Indirect& other = *doc.GetObj(alternative);
  if (!other.IsStream()) return;
  // On a tie the image stays as it is. The alternative is freed either way.
  if (other.GetRawStreamLength() < doc.GetObj(image)->GetRawStreamLength()) doc.Swap(image, alternative);
  doc.FreeObj(other);
}

}  // namespace

// The queue is empty from the start: an image that can't be encoded spoils one save, not all that follow.
void DocImpl::EncodeQueuedJBIG2Images() {
  const std::vector<uint32_t> queue = std::exchange(jbig2_queue.images, {});
  const std::map<uint32_t, uint32_t> alternatives = std::exchange(jbig2_queue.alternatives, {});
  std::map<uint32_t, uint32_t> moved;  // from the number that an image was made with to the one that it took over
  // With alternatives {12: 40}, an image queued as 40 is looked up as 12.
  for (const auto& [taken, made_with] : alternatives) moved[made_with] = taken;

  std::vector<Obj*> images;
  for (const uint32_t number : queue) {
    const auto place = moved.find(number);
    Obj* image = GetObj(place == moved.end() ? number : place->second);
    if (CanEncode(*image)) images.push_back(image);
  }
  const double threshold = std::clamp(jbig2_queue.threshold, 0.4, 0.9);
  // A step of 0 would keep the loop below from ending. Seven images in batches of three give 3, 3
  // and 1.
  const size_t batch_size = std::max(jbig2_queue.images_per_dictionary, 1);
  for (size_t i = 0; i < images.size(); i += batch_size)
    EncodeBatch(m_owner, std::span(images).subspan(i, std::min(batch_size, images.size() - i)), threshold);

  for (const Obj* image : images) {
    const auto found = alternatives.find(image->GetObjNum());
    if (found != alternatives.end()) KeepSmaller(*this, found->first, found->second);
  }
}

}  // namespace qox::SDF
