// Where annotations and leaders go when the line that they are tied to is seen from another side, cut, or gone.
#pragma once

#include <optional>
#include <vector>

#include "host/drawing/elements_2d.h"

class QORIDrwAssociativePosition;
using QORIDrwAssociativePosition_var = QORVar<QORIDrwAssociativePosition>;
class QORTieRecord;

// Where a tie stands now that its edge is seen as this element, perhaps elsewhere and from another side.
QORMathPoint2D QORCarryPlace(QORTieRecord tie, const QORBaseUnknown_var& element);
// Where its place is seen now that these elements show it: the one that has it nearest tells.
QORMathPoint2D QORSeeNearest(const QORTieRecord& tie, const std::vector<QORBaseUnknown_var>& elements);
// What the view of a connector shows of its part, or what a drawn element refers to. Null: nothing now.
QORBaseUnknown_var QORFindShown(const QORBaseUnknown_var& reference);
// Where the annotation stands that a tie belongs to, or where the leader ends.
QORMathPoint2D QORPlaceOfOwner(const QORISpecObject_var& tie);

// On a curve or point. None: the element is something else.
std::optional<QORMathPoint2D> QORFindNearest(const QORBaseUnknown_var& element, const QORMathPoint2D& point);
double QORGetDistance(const QORBaseUnknown_var& element, const QORMathPoint2D& point);  // then infinite
// Ties an annotation or a leader to what shows the same now as its element did, and puts it there. What stood on the
// element stands on the other one too, and not beside it.
void QORTieToHeir(const QORIDrwAssociativePosition_var& tie, const QORBaseUnknown_var& heir,
                  const QORMathPoint2D& place);
// Lets a tie go on at what shows the same of the part as another kind of element: it knows its place there.
void QORGoOnAt(const QORIDrwAssociativePosition_var& tie, const QORBaseUnknown_var& heir);
// Places everything anew that is tied to an edge which runs otherwise in its part than before, or whose part lies
// otherwise. The view may look the same, such as where it shows the edge from its end, or cuts a part that has turned
// half.
void QORFollowPart(const QORISpecObject_var& item);
// Pieces of an edge grow together, and are cut in two. Everything that was tied to one that is gone, and each leader,
// goes on at the piece that reaches its place now, and else at the nearest, unless only those at its place may be
// meant. Where an edge has got longer or shorter, what counts from its end goes along with that, unless the piece only
// has other ends since another edge has grown together with it, or has come apart from it.
enum class QORHeirs { AtPlaceOrNearest, AtPlace };
enum class QOREnds { Same, Others };
void QORHandOver(const QORISpecObject_var& piece, const std::vector<QORBaseUnknown_var>& present, QOREnds ends,
                 QORHeirs heirs = QORHeirs::AtPlaceOrNearest);
// The same where those that are present show it as another kind of element, since it is seen from elsewhere, or where
// another line of a section cuts it. Each tie goes on at the nearest, and forgets nothing.
void QORHandOverAsItIs(const QORISpecObject_var& gone, const std::vector<QORBaseUnknown_var>& present);
// The same where they show an edge of the face, or a face at the edge: a section cuts faces where their edges were
// seen, and these are seen again once it is deleted. They are meant where they run through the place.
void QORHandToNeighbours(const QORISpecObject_var& gone, const std::vector<QORBaseUnknown_var>& present);
// Where nothing is left of it, and others have come in its place. Those of them that are sure to lie where it was, or
// beside that, tell how far its place has moved. What stood beside a rim stays as far from that.
void QORHandToNearest(const QORISpecObject_var& gone, const std::vector<QORBaseUnknown_var>& present,
                      const std::vector<QORBaseUnknown_var>& sure);
// The same for a flat face that is still seen from its edge, as these pieces of one line, wherever that lies now. What
// would come to stand where none of them runs stays behind.
void QORHandAlong(const QORISpecObject_var& gone, const std::vector<QORBaseUnknown_var>& inLine);
// The piece has grown together with others, so that one of its ends is none any more. What is tied to it stays at its
// place.
void QORStayInPlace(const QORISpecObject_var& piece, QOREnds ends);
// The piece is surely the same one, whatever has become of others on its line. What is tied to it goes along with it.
void QORGoAlongWithPiece(const QORISpecObject_var& piece);
