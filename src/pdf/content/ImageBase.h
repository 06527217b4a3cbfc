// What every image answers, whether an object of the document or written into content.
#pragma once

#include <memory>

#include "io/streams/Filter.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

class ColorSpace;
enum class RenderingIntent : uint32_t;

class ImageBase {
public:
  virtual ~ImageBase() = default;

  virtual std::unique_ptr<Filters::Filter> GetImageData() const = 0;  // the decoded samples
  virtual uint64_t GetImageDataSize() const = 0;
  virtual ColorSpace GetImageColorSpace() const = 0;
  virtual int GetImageWidth() const = 0;
  virtual int GetImageHeight() const = 0;
  virtual SDF::Obj* GetDecodeArray() const = 0;  // null when there is none; so are both masks
  virtual int GetBitsPerComponent() const = 0;
  virtual int GetComponentNum() const = 0;
  virtual bool IsImageMask() const = 0;
  virtual bool IsImageInterpolate() const = 0;
  virtual SDF::Obj* GetMask() const = 0;
  virtual SDF::Obj* GetSoftMask() const = 0;
  virtual SDF::Obj* GetSDFObj() const = 0;
  virtual RenderingIntent GetImageRenderingIntent() const = 0;
};

}  // namespace qox::PDF
