// How a document gets the handler that its /Encrypt dictionary asks for, and the one of its next save.
#pragma once

#include <memory>

#include "base/core/StringRef.h"

namespace qox {
class UString;
}

namespace qox::SDF {

class DocImpl;
class Obj;
class SecurityHandler;

bool SetUpSecurity(DocImpl& doc);  // of one that is being opened. False: its content can't be read without a password

// These give a document its password, and are true when it can be read.
bool InitSecurityHandler(DocImpl& doc, void* custom_data);  // through the handler that is registered for it
bool InitStdSecurityHandler(DocImpl& doc, const UString& password);
bool InitStdSecurityHandler(DocImpl& doc, StringRef password);

// To be asked before strings are given out as text: while their document waits for its password, that is an error.
// Null is allowed.
void RequireTexts(const Obj* object);

void SetSecurityHandler(DocImpl& doc, std::unique_ptr<SecurityHandler> handler);  // of the next save; null for none
void CommitSecurityHandler(DocImpl& doc);                                         // the document was saved with it

}  // namespace qox::SDF
