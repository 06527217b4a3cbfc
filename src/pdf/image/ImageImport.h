// Puts picture files into a document. JPEG and JPEG 2000 files become images as they are; the samples of others are
// compressed by the encoder hints (see ImageCreation.h), which name Flate when there are none, or keep a fax a fax.
// Opacity, a transparent colour and transparent entries of a palette become a soft mask.
//
// Private entries of the image: /HRes and /VRes in dots per inch, __kavello_exif_orientation for a photo that isn't
// upright, and for a part of a picture __qoxTileFullSz, the size of the whole, and __qoxTilePos.
#pragma once

#include <vector>

#include "graphics/image/ImageFile.h"
#include "pdf/colour/ColorSpace.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

// Of any format that Img::ImageFile reads. Hints may be a dictionary with the /PageNumber of a TIFF file, counted from
// 0.
SDF::Obj* ImportImage(SDF::Document& doc, std::unique_ptr<Filters::Filter> file, const SDF::Obj* hints = nullptr,
                      std::unique_ptr<Filters::Filter> profile = nullptr);
SDF::Obj* ImportImage(SDF::Document& doc, const Img::ImageFile& picture, const SDF::Obj* hints = nullptr);

// Several images that lie beside each other, where JPEG can't hold the picture in one. Without hints, pages of TIFF
// files in JPEG stay that.
std::vector<SDF::Obj*> ImportImageParts(SDF::Document& doc, const Img::ImageFile& picture,
                                        const SDF::Obj* hints = nullptr);

// From the unit square to itself, so that a photo is upright.
Matrix2D GetUprightMatrix(const SDF::Obj& image, bool& swaps_sides);

// The images of each page; pages that are too large for JPEG become several. Nothing for files of other formats.
std::vector<std::vector<SDF::Obj*>> ImportTIFFPages(SDF::Document& doc, std::unique_ptr<Filters::Filter> file);

// Empty when the colours of the picture are unknown.
ColorSpace CreateColorSpaceForRaster(SDF::Document& doc, const Img::ImageFile& picture);

}  // namespace qox::PDF
