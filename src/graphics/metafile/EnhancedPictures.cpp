// The records of enhanced metafiles that show pictures. All but two begin with a place, an operation, and where the
// header and the pixels lie.
#include "graphics/metafile/DibPicture.h"
#include "graphics/metafile/MetafilePlayer.h"
#include "graphics/metafile/RasterOperations.h"

namespace qox::Meta {

namespace {

enum Kind : uint32_t {
  copy_bits = 76,
  stretch_bits = 77,
  copy_masked_bits = 78,
  slant_bits = 79,
  set_bitmap = 80,
  stretch_bitmap = 81,
  blend_bits = 114,
  copy_bits_but_one_color = 116,
};

// The offset of a part stands at `offset` and its length in the four bytes behind it, so one
// number is enough to name both.
std::span<const uint8_t> GetPart(const ByteFields& r, size_t offset) {
  return r.GetPart(r.Get<uint32_t>(offset), r.Get<uint32_t>(offset + 4));
}

// A part as large as `size`, or what there is of it
Picture CutPart(const Picture& picture, Point from, Point size) {
  if (!picture) return nullptr;
  // The edges become whole pixels inside the picture. Of a picture 10 pixels wide, a part from 8
  // with a width of 5 gets left 8 and right 10, so 2 columns are left. A size of zero or less, or
  // a place beyond the edge, ends in nullptr.
  const auto begin = [](double at, uint32_t all) { return static_cast<uint32_t>(std::clamp(at, 0.0, double(all))); };
  const uint32_t left = begin(from.x, picture->m_width), top = begin(from.y, picture->m_height),
                 right = begin(from.x + size.x, picture->m_width), bottom = begin(from.y + size.y, picture->m_height);
  return left < right && top < bottom ? CutOut(picture, left, top, right - left, bottom - top) : nullptr;
}

// Both parts are as large as that of the picture.
void DrawMasked(const Picture& picture, const Picture& mask, Point from, Point mask_from, Point size,
                const Matrix2D& area, RasterOperation operation, DeviceContext& context) {
  Picture part = CutPart(picture, from, size);
  if (!part) return;
  // Without a mask the whole part shows. With a mask whose part is empty, nothing does.
  if (mask) {
    const Picture seen = CutPart(mask, mask_from, size);
    if (!seen) return;
    part = CutAlong(part, seen);
  }
  // The part is cut already, so it is taken from its own corner and in its own size, which may be
  // less than what the record asked for.
  Transfer(part, operation, {}, {double(part->m_width), double(part->m_height)}, area, context);
}

// The upper byte of the operation is for what the mask leaves out, which stays.
void CopyMasked(const ByteFields& r, DeviceContext& context) {
  const Point corner = r.GetPoint<int32_t>(24), size = r.GetPoint<int32_t>(32);
  // Only the lower three bytes go on: 0xAACC0020 becomes 0xCC0020.
  const auto operation = static_cast<RasterOperation>(r.Get<uint32_t>(40) & 0xFFFFFF);
  const Picture picture = ReadPicture(r, 84, 80, context.palette);
  if (!picture) return FillPattern(operation, corner, size, context);
  // A record without a mask has an empty header part at 112, for which ReadPicture returns
  // nullptr, and DrawMasked then draws unmasked.
  DrawMasked(picture, ReadPicture(r, 112, 108, context.palette), r.GetPoint<int32_t>(44), r.GetPoint<int32_t>(100),
             size, GetArea(corner, size), operation, context);
}

// Three corners tell where the picture goes: upper left, upper right, lower left.
void Slant(const ByteFields& r, DeviceContext& context) {
  const Point corner = r.GetPoint<int32_t>(24), across = r.GetPoint<int32_t>(32) - corner,
              down = r.GetPoint<int32_t>(40) - corner;
  // The matrix takes the two edges that leave the upper left corner, then the corner itself.
  // Corners at (10, 10), (30, 10) and (10, 50) give the edges (20, 0) and (0, 40).
  DrawMasked(ReadPicture(r, 96, 92, context.palette), ReadPicture(r, 124, 120, context.palette),
             r.GetPoint<int32_t>(48), r.GetPoint<int32_t>(112), r.GetPoint<int32_t>(56),
             {across.x, across.y, down.x, down.y, corner.x, corner.y}, RasterOperation::copy, context);
}

void SetBitmap(const ByteFields& r, bool is_stretched, DeviceContext& context) {
  // Only the stretched kind has a size of its own for the target; the other is drawn as large as
  // the part it is taken from.
  const Point corner = r.GetPoint<int32_t>(24), from_size = r.GetPoint<int32_t>(40),
              size = is_stretched ? r.GetPoint<int32_t>(72) : from_size;
  const auto operation = is_stretched ? r.Get<RasterOperation>(68) : RasterOperation::copy;
  if (GetPart(r, 48).empty()) return FillPattern(operation, corner, size, context);
  const Picture picture = ReadPicture(r, 48, 64, context.palette);
  if (!picture) return;
  Point from = r.GetPoint<int32_t>(32);
  // In a picture 100 pixels high, a part 30 high that begins 10 above the lower edge starts at 100
  // - 10 - 30 = 60 from the top.
  from.y = picture->m_height - from.y - from_size.y;  // counted from below
  Transfer(picture, operation, from, from_size, GetArea(corner, size), context);
}

void CopyBits(uint32_t kind, const ByteFields& r, DeviceContext& context) {
  const Point corner = r.GetPoint<int32_t>(24), size = r.GetPoint<int32_t>(32), from = r.GetPoint<int32_t>(44),
              from_size = kind == copy_bits ? size : r.GetPoint<int32_t>(100);
  const Matrix2D area = GetArea(corner, size);
  // The four bytes at 40 differ by kind: an operation for these two, opacity and flags for
  // blend_bits, and the colour to hide for the last one.
  const bool has_operation = kind == copy_bits || kind == stretch_bits;
  if (has_operation && GetPart(r, 84).empty()) return FillPattern(r.Get<RasterOperation>(40), corner, size, context);
  const bool has_opacities = kind == blend_bits && r.Get<uint8_t>(43) & 1;
  const Picture picture =
      has_opacities ? ReadBlendedDib(GetPart(r, 84), GetPart(r, 92)) : ReadPicture(r, 84, 80, context.palette);
  if (!picture) return;
  if (has_operation) return Transfer(picture, r.Get<RasterOperation>(40), from, from_size, area, context);
  // The byte at 42 is an opacity for the whole picture, where 255 is 1.0 and 51 is 0.2. It applies
  // whether or not the pixels have opacities of their own.
  if (kind == blend_bits)
    return context.DrawPicture(picture, from, from_size, area, Mix::copy, r.Get<uint8_t>(42) / 255.0);
  context.DrawPicture(HideColor(picture, r.Get<uint32_t>(40)), from, from_size, area);
}

}  // namespace

Picture ReadPicture(const ByteFields& r, size_t header, size_t usage, std::span<const uint32_t> palette) {
  constexpr uint32_t kPlacesInPalette = 1;
  const std::span<const uint8_t> found = GetPart(r, header), pixels = GetPart(r, header + 8);
  if (found.empty()) return nullptr;
  // The colour table then holds places in the palette, which have to become colours before the
  // picture is read. With an empty palette the table is taken as it is.
  const bool has_places = !palette.empty() && r.Get<uint32_t>(usage) == kPlacesInPalette;
  return has_places ? ReadDib(ResolveColors(found, palette), pixels) : ReadDib(found, pixels);
}

bool InvertsByPicture(uint32_t kind, const ByteFields& r) {
  // These offsets must agree with those in CopyBits and SetBitmap. 0 stands for kinds that have no
  // such operation, which never count as inverting.
  const size_t operation = kind == copy_bits || kind == stretch_bits ? 40 : kind == stretch_bitmap ? 68 : 0;
  return operation && Inverts(r.Get<RasterOperation>(operation));
}

// True means that the kind belongs here, even when its picture couldn't be read and nothing was
// drawn.
bool PlayEnhancedPicture(uint32_t kind, const ByteFields& r, DeviceContext& context) {
  switch (kind) {
    case copy_bits:
    case stretch_bits:
    case blend_bits:
    case copy_bits_but_one_color:
      CopyBits(kind, r, context);
      return true;
    case copy_masked_bits:
      CopyMasked(r, context);
      return true;
    case slant_bits:
      Slant(r, context);
      return true;
    case set_bitmap:
    case stretch_bitmap:
      SetBitmap(r, kind == stretch_bitmap, context);
      return true;
    default:
      return false;
  }
}

}  // namespace qox::Meta
