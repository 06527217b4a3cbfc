// How a document gets the handler that its /Encrypt dictionary asks for, and the one of its next save.
#pragma once

#include <memory>

#include "base/core/StringRef.h"

namespace qox {
class UString;
}

namespace qox::SDF {

class Document;
class Obj;
class SecurityHandler;

bool SetUpSecurity(Document& doc);  // of one that is being opened. False: its content can't be read without a password

// These give a document its password, and are true when it can be read.
bool InitSecurityHandler(Document& doc, void* custom_data);  // through the handler that is registered for it
bool InitStdSecurityHandler(Document& doc, const UString& password);
bool InitStdSecurityHandler(Document& doc, StringRef password);

// To be asked before strings are given out as text: while their document waits for its password, that is an error.
// Null is allowed.
void RequireTexts(const Obj* object);

void SetSecurityHandler(Document& doc, std::unique_ptr<SecurityHandler> handler);  // of the next save; null for none
void CommitSecurityHandler(Document& doc);                                         // the document was saved with it

}  // namespace qox::SDF
