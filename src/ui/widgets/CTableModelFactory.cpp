/*
 * Keeps one factory for the whole program, built at the first getInstance() call, so registrations
 * made during static initialisation find it ready.
 */
#include "CTableModelFactory.h"

CTableModelFactory* CTableModelFactory::getInstance()
{
    static CTableModelFactory factory;
    return &factory;
}
