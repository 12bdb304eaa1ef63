#include "host/features/transactional.h"

void QORTransactional::Touch() {}
