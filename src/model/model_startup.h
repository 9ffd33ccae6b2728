#pragma once
// Ties the model to the layers below: what the storage asks of names, titles and facts. Once, before the
// first file.

void Model_Startup();
