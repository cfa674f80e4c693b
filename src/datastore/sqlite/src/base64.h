// Base64 of RFC 4648, in which captured output is stored so that every byte survives.
#pragma once

#include <string>
#include <vector>

// With padding, without line breaks.
std::string base64_encode(const unsigned char* bytes, unsigned int length);

// Reads up to the first character that is not of the alphabet; padding may be missing.
std::vector<unsigned char> base64_decode(const std::string& text);
