// Systems of linear equations, solved by the kernel.
#pragma once

#include <vector>

// Of as many equations as there are unknowns: the matrix row by row, and the right side, which becomes the solution.
// False: there is none, or more than one.
bool QORSolveLinear(const std::vector<double>& matrix, std::vector<double>& values);
