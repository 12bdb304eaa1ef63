// Joins shapes and cuts them out of each other.
#pragma once

#include <BRepTools_History.hxx>
#include <TopTools_ListOfShape.hxx>
#include <TopoDS_Shape.hxx>

namespace kernel {

// The bases with the tools joined to them, or cut out of them, in pieces that aren't united yet. Null when nothing
// is left; throws Standard_Failure when all that the kernel makes is wrong. The history tells what became of the cells.
TopoDS_Shape Operate(const TopTools_ListOfShape& bases, const TopTools_ListOfShape& tools, bool removes,
                     BRepTools_History& history);

}  // namespace kernel
