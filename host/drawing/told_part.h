// What annotations tell of the part that they are tied to: its number in a balloon, its values in a note.
#pragma once

#include "host/features/document.h"

class QORIDrwEltWithLeader;
using QORIDrwEltWithLeader_var = QORVar<QORIDrwEltWithLeader>;
class QORIProduct;
using QORIProduct_var = QORVar<QORIProduct>;

// Whose part an item shows, or a connector leads to. Null for other elements.
QORIProduct_var QORFindComponent(const QORBaseUnknown_var& element);
// That of this part, which may lack the element by now, then those of the assemblies in which the component stands,
// from the inmost one on. Null: it is closed. Of other elements there are none.
std::vector<QORDocument*> QORListDocumentsShown(const QORBaseUnknown_var& element);
// The identifiers of these assemblies, each behind a blank.
QORUnicodeString QORNameAssembliesAround(const QORIProduct_var& component);
// Where the component stood in assemblies of these names: the former and the present one, where they differ, from the
// inmost one on. None where it stands deeper now, or less deep.
std::vector<std::pair<QORDocument*, QORDocument*>> QORListExchangedAssemblies(const QORIProduct_var& component,
                                                                              const QORUnicodeString& names);

// The annotation is tied to a component that shows another part now, or stands in another assembly: what it has told of
// the former one, it tells of the next one, unless another of its leaders still ends at the former. What the next one
// lacks is lost, until it is there.
void QORTellOfNextPart(const QORISpecObject_var& annotation, QORDocument& former, QORDocument& next);
// Whether the annotation stood at something of that document when it was placed last: then it goes over to the next one
// by itself, as above.
bool QORTellsOfWhatItPointsAt(const QORIDrwEltWithLeader_var& annotation, const QORIDocId_var& document);
