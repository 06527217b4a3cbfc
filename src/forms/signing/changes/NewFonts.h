// Who fills or signs fields adds their fonts to resources that pages may use, too. That changes nothing as long as no
// signed text calls for a font of such a name: it had to do without until then.
#pragma once

#include "sdf/doc/DocImpl.h"

namespace qox::PDF {

// Of resource dictionaries, the second one in the signed revision. Also false when a font changed that was there.
bool HaveOnlyUnusedNewFonts(const SDF::Obj& resources, const SDF::Obj& old_resources, SDF::DocImpl& signed_revision);

}  // namespace qox::PDF
