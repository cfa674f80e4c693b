// What this release calls itself. Needs nothing else of the system.
#pragma once

namespace gorv::version {

inline constexpr char product_name[] = "Kavro(R) Tessaly";
inline constexpr char copyright[] = "Copyright (C) 2021 The Kavro(R) Tessaly authors";
// What users and the embedding API see.
inline constexpr char product[] = "2021 Update 3";
// The same for programs, and the day of the build.
inline constexpr char number[] = "2021.3.1";
inline constexpr char build[] = "20210615";
// Names the folder below ~/.gorv that holds this release's database.
inline constexpr char database[] = "2021.4.0";

// The math library counts for itself.
inline constexpr int vorn_major = 2021;
inline constexpr int vorn_minor = 0;
inline constexpr int vorn_update = 2;
inline constexpr char vorn_build[] = "20210312";

} // namespace gorv::version
