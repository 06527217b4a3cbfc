// Areas as C callers borrow them: eight numbers each.
#pragma once

#include "text/search/Highlights.h"

namespace qox::api {

template <class Count>
void LendQuads(const std::vector<Quad>& quads, const double** result, Count* count) {
  *result = quads.empty() ? nullptr : &quads[0][0].x;
  *count = static_cast<Count>(quads.size());
}

}  // namespace qox::api
