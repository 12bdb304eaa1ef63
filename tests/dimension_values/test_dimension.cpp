#include "tests/dimension_lines/test_dimension.cpp"  // the same stand-in for the dimension
