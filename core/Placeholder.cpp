namespace Code { extern const char* const ProductName; const char* const ProductName = "Lamplight"; }
