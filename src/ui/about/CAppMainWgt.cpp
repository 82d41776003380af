#include "CAppMainWgt.h"

#include "moc_CAppMainWgt.cpp"
