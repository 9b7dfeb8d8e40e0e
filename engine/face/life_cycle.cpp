extern "C" int InitVorna() { return 0; }
