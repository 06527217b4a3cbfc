// The handle of an image that is an object of a document. It owns nothing: the document keeps the stream.
//
// Private entries of the dictionary: /HRes and /VRes, the resolution in dots per inch.
#pragma once

#include "pdf/content/ImageBase.h"

namespace qox::PDF {

class Image : public ImageBase {
public:
  enum Compression : int32_t {
    e_jbig2 = 0,
    e_ccitt = 1,
    e_jpeg = 2,
    e_jpx = 3,
    e_flate = 4,
    e_lzw = 5,
    e_run_length = 6,
    e_none = 7  // or something else
  };

  explicit Image(SDF::Obj* stream) noexcept : m_stream(stream) {}

  bool IsValid() const;  // false for null, and for what is no image

  std::unique_ptr<Filters::Filter> GetImageData() const override;
  uint64_t GetImageDataSize() const override;
  // The colour space that the dictionary names, unless JPEG 2000 data say better.
  ColorSpace GetImageColorSpace() const override;
  int GetImageWidth() const override;
  int GetImageHeight() const override;
  SDF::Obj* GetDecodeArray() const override;
  int GetBitsPerComponent() const override;
  int GetComponentNum() const override;
  bool IsImageMask() const override;
  bool IsImageInterpolate() const override;
  SDF::Obj* GetMask() const override;  // a stencil, or the array of a colour key
  SDF::Obj* GetSoftMask() const override;
  SDF::Obj* GetSDFObj() const override { return m_stream; }
  RenderingIntent GetImageRenderingIntent() const override;

  double GetHRes() const;  // 96 when nobody knows; so is the other one
  double GetVRes() const;
  // The image codec among the filters, or else the last of the others.
  Compression GetCompression() const;

  // All raise an error for a stencil.
  void SetMask(const Image& stencil);
  void SetMask(SDF::Obj* color_key);
  void SetSoftMask(const Image& soft_mask);
  // The soft mask, if there is one, gives way to a stencil whose dots are as dense as it is opaque.
  void SoftMaskToStencilMask();

private:
  SDF::Obj* m_stream;
};

}  // namespace qox::PDF
