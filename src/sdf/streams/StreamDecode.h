// From the name of a stream filter and its parameters to the decoder.
#pragma once

#include <memory>

#include "io/streams/Filter.h"
#include "sdf/objects/Obj.h"

namespace qox::SDF {

// Also knows the short names of inline images. `parameters` may be null, and counts only when it is a dictionary.
// `stream` is the one that the data belongs to, if any: some decoders need to know more about the image.
std::unique_ptr<Filters::Filter> StreamCreateDecodeFilter(const Obj& name, const Obj* parameters,
                                                          std::unique_ptr<Filters::Filter> source, const Obj* stream);

// Undoes the prediction that the parameters ask for; without one, the filter comes back as it is.
std::unique_ptr<Filters::Filter> StreamCreatePredictorFilter(const Obj& parameters,
                                                             std::unique_ptr<Filters::Filter> filter);

}  // namespace qox::SDF
