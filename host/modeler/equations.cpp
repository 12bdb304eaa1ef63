/*
 * Runs the kernel's Gauss elimination on the caller's own arrays, so the solution overwrites the
 * right side; an empty system counts as solved, a singular matrix leaves the values unchanged.
 */
#include "host/modeler/equations.h"

#include <math_Gauss.hxx>
#include <math_Matrix.hxx>
#include <math_Vector.hxx>

bool QORSolveLinear(const std::vector<double>& matrix, std::vector<double>& values) {
  const int count = static_cast<int>(values.size());
  if (count == 0) return true;
  math_Matrix rows(const_cast<double*>(matrix.data()), 1, count, 1, count);  // reads it in place
  const math_Gauss solver(rows);
  if (!solver.IsDone()) return false;
  math_Vector solution(values.data(), 1, count);
  solver.Solve(solution);
  return true;
}
