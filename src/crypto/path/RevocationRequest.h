#pragma once

#include <optional>
#include <string>

#include "crypto/path/PathValidation.h"
#include "io/net/HTTPClient.h"

namespace qox::Crypto {

// Asks a server that a certificate names. Nothing when it doesn't answer in time, or not with what it was asked for.
std::optional<std::string> SendRevocationRequest(RequestData request, const PathOptions& options, uint64_t max_answer);

}  // namespace qox::Crypto
