// What annotations tell of the part that they are tied to: its number in a balloon, its values in a note.
#pragma once

#include "host/features/document.h"

class QORIDrwEltWithLeader;
using QORIDrwEltWithLeader_var = QORVar<QORIDrwEltWithLeader>;
class QORIProduct;
using QORIProduct_var = QORVar<QORIProduct>;

// That of the part that the item shows, then those of the assemblies in which its component stands, from the inmost one
// on. Null: it is closed. Of other elements there are none.
std::vector<QORDocument*> QORListDocumentsShown(const QORBaseUnknown_var& item);
// The identifiers of these assemblies, each behind a blank.
QORUnicodeString QORNameAssembliesAround(const QORIProduct_var& component);

// The annotation is tied to a component that shows another part now, or stands in another assembly: what it has told of
// the former one, it tells of the next one, unless another of its leaders still ends at the former. What the next one
// lacks is lost, until it is there.
void QORTellOfNextPart(const QORISpecObject_var& annotation, QORDocument& former, QORDocument& next);
// Whether the annotation stood at something of that document when it was placed last: then it goes over to the next one
// by itself, as above.
bool QORTellsOfWhatItPointsAt(const QORIDrwEltWithLeader_var& annotation, const QORIDocId_var& document);
