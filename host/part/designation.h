// What finds a cell of a part again, in any body that the part makes. For the sources of this folder alone.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "host/modeler/cell_name.h"
#include "host/part/brep_access.h"

namespace part {

using Cells = std::vector<QORCell_var>;

struct Designation {
  unsigned flags = MfDynamicFeatureSupport;
  std::string context = MfDefault3DView;
  QORCellName cell = std::string();
  // Faces that were merged when it was decoded may be apart again, and then it is unknown to which of them it belonged.
  std::vector<std::string> otherLabels;
  // The corners at both ends of a piece that was picked of an edge. It may be cut again between them.
  std::vector<std::string> ends;
  // Of a side that others have joined in the next revision, as the groove between them was gone: the document, the tool
  // and the designation by which it was one of its own. Once they are apart again, it is that. Empty: none has.
  std::string origin;
  // Where it was picked before it came here, in the same way. Empty: here.
  std::string start;
  // What else is left of it in another part, where a groove parts it. It is found anew each time, and not written.
  std::vector<std::string> pieces;

  std::string Write() const;
  bool Read(const std::string& text);  // false when it is none
  const char* GetAccessType() const;
  std::set<int> GetFeatures() const;  // by their numbers: all that it tells

  // That it goes by this label of a merged cell alone. Where others answer to that, too, it stays as it is.
  void MeanLabel(const std::string& label, const QORBody_var& body);

  // That it is only this piece of an edge, whatever else there is of that.
  void MeanPiece(const QORBody_var& body);

  // The cell, and the other pieces of the face or edge that it was split from. Never another cell: rather none.
  Cells FindCells(const QORBody_var& body) const;
  // By its own label: what else belongs to a face that it was merged into is no piece of it.
  QORListValQORBaseUnknown_var FindPieces(const QORBody_var& body) const;
  // Of merged faces that don't lie together any more, what each of them has there now. Empty: they do, or were none.
  QORListValQORBaseUnknown_var FindParted(const QORBody_var& body) const;
  // A piece that others have parted, so that its name is gone, lies between its corners. Where one of these is gone,
  // too, it goes on to where its line ends now. Empty: something else parts the line there, so that it may be any of
  // several.
  Cells FindAtCorners(const QORBody_var& body) const;
  bool HasLostCorner(const QORBody_var& body) const;  // of those of a piece
};

// Pieces of one face lie on one surface, those of one edge on one curve, or a free one was cut at the seams of faces.
bool LieTogether(const QORCell_var& a, const QORCell_var& b);

}  // namespace part
