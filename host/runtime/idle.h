// Objects keep the extensions that were ever asked for, which takes far more room than their data.
#pragma once

class QORBaseUnknown;

// Lets go of those that nobody holds and that keep no data: the next query makes them again. Call it where nothing is
// being done with the object, as pointers from QORExtensionOf may end here.
void QORDropIdleExtensions(QORBaseUnknown* object);
