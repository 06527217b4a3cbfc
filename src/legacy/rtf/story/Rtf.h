// RTF documents of any program as packages of today.
#pragma once

#include <functional>

#include "base/core/ByteSpan.h"
#include "base/sys/RunInfo.h"
#include "io/opc/OfficePackage.h"

namespace qox::Legacy {

using BodyStart = std::function<void(XML::Tree& tree, const XML::Node& body)>;  // may write what stands first

std::unique_ptr<opc::Package> ConvertRtf(const ByteSpan& file, RunInfo& info, const BodyStart& begin = {});

}  // namespace qox::Legacy
