#include "shell/start/startup.h"

int main(int count, char** arguments) { return App_Main(count, arguments); }
