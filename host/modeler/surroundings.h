// What cells have around them, in names that last. Cells of one label are told apart by it.
#pragma once

#include <string>
#include <vector>

#include "host/modeler/topology.h"

struct QORCellSurroundings {
  using Names = std::vector<std::string>;

  // The names of each face at the cell, of a face its own. A face has several where others were merged into it.
  std::vector<Names> faces;

  // Two curved surfaces, or one and a plane, may meet in several curves, and three in several points. This tells them
  // apart by the side on which each face lies: '+' or '-', and '.' where a side tells nothing.
  //
  // Edges run so that the first of their faces lies on the left. The sense of an edge is how it runs around or along
  // each of its surfaces, that of a vertex whether the edge between two of its faces starts or ends there.
  std::string sense;
  static bool AreOpposed(const std::string& sense, const std::string& other);

  // What the cell is bounded by: a face's neighbours; the faces at the start ('<') and at the end ('>') of an edge.
  Names neighbours;

  // The faces come by name, or in the order of others that they answer to.
  static QORCellSurroundings Of(const QORCell_var& cell, const std::vector<Names>& order = {});
  // The cells that lie between such faces, in the order of the body.
  static std::vector<QORCell_var> Find(const QORBody_var& body, int dimension, const std::vector<Names>& faces);
};
