// lifelike_family PEOPLE > FILE.ged
#include <cstdlib>
#include <iostream>

#include "lifelike_family/lifelike_family.h"

int main(int count, char** arguments) {
    // Text that atoi can't read gives 0, so it ends in the usage line like a missing argument.
    const int people = count == 2 ? std::atoi(arguments[1]) : 0;
    if (people < 1) return std::cerr << "lifelike_family PEOPLE > FILE.ged\n", 1;
    std::cout << LifelikeFamily(people);
}
