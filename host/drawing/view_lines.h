// The lines that a view shows of its products: what its plane, section, detail and breaks make of their bodies. For the
// sources of this folder alone.
#pragma once

#include <optional>

#include "host/drawing/generated.h"
#include "host/drawing/project.h"

// A body that a view shows, and the product that puts it there.
struct QORShownBody {
  QORIProduct_var product;
  QORMathTransformation position;
  QORBody_var body;
};

// A line of the view, and where it comes from.
struct QORViewLine {
  QORProjectedLine shown;
  const QORShownBody* source;
  QORBaseUnknown_var element;  // of the section's profile
  QORBaseUnknown_var feature;  // that offers the curve; then there is no cell
  QORUnicodeString curveName;
};

// Edges and faces that were cut have several pieces, of which the first stands for all.
inline QORCell_var QORGetFirstPiece(const QORCell_var& cell) { return cell ? cell->GetFirstPiece() : QORCell_var(); }

// The order of pieces on one straight line in space, from whichever side it is seen. None: the curve isn't straight.
std::optional<QORMathPoint> QORFindMiddle(const QORPLine_var& line, const QORMathPlane& plane);
bool QORLiesBefore(const std::optional<QORMathPoint>& middle, const std::optional<QORMathPoint>& other);

// Appends the bodies of the products. False: the features of one fail at the moment.
bool QORListShownBodies(const QORIDftGenData_var& generation, std::vector<QORShownBody>& bodies);
// The cell of a product that the view shows. Null: it shows none.
QORIBRepAccess_var QORFindShownCell(const QORIDftGenData_var& generation, const QORCell_var& cell,
                                    const QORIProduct_var& product);
// The lines refer to the bodies, which have to outlive them. A section takes the cuts that it knows, and leaves those
// of now.
std::vector<QORViewLine> QORMakeViewLines(const QORIDftGenData_var& generation, const std::vector<QORShownBody>& bodies,
                                          QORBodyCuts& cuts);

// Where a view with breaks shows what lies there without them. None: it was cut out.
std::optional<QORMathPoint2D> QORPassBreaks(const QORIDftGenData_var& generation, const QORMathPoint2D& place);
