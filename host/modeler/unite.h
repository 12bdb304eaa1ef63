// Puts together what a join or a cut leaves in pieces.
#pragma once

#include <BRepTools_History.hxx>
#include <TopoDS_Shape.hxx>

namespace kernel {

// The same shape with neighbours of one surface or curve in one piece. The history goes on with what became of its
// cells.
TopoDS_Shape Unite(const TopoDS_Shape& shape, BRepTools_History& history);

}  // namespace kernel
