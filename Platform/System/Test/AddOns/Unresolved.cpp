// Gives a C-named entry point whose callee is declared here without a body.
void FunctionOfNoLibrary();

extern "C" void Start14052() { FunctionOfNoLibrary(); }
