// Where bodies are made, and where they stand.
//
// The kernel's tolerances suit coordinates of some metres. A hundred metres from the origin its rounding errors exceed
// them, and it loses faces without a word. So bodies are made near the origin, and moved to their site as they are;
// operators that look for where shapes meet take them back for as long as they work. For the sources of this folder
// alone.
#pragma once

#include <TopLoc_Location.hxx>
#include <TopoDS_Shape.hxx>

namespace kernel {

TopLoc_Location MakeSite(const gp_Vec& away);
TopLoc_Location GetSite(const TopoDS_Shape& shape);  // identity: it stands where it was made

}  // namespace kernel
