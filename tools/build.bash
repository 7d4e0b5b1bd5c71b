# How ./run and ./test build. They set "here", the folder of the project.

# What was built fits no other system or compiler.
system=$(source /etc/os-release 2>/dev/null; echo "${ID-} ${VERSION_ID-} ${CXX-}")

# Whether the files of a preset were built on this system. Nobody notes it when cmake is called by hand.
fits_system() {
  [[ ! -e $here/build/$1/system || $(<"$here/build/$1/system") == "$system" ]]
}

# CMake takes no folder that was moved or copied.
fits_folder() {
  local cache=$here/build/$1/CMakeCache.txt
  [[ ! -e $cache ]] || grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$here" "$cache"
}

# build PRESET TARGET [OPTION OF CMAKE...]
build() {
  local folder=$here/build/$1 log=$here/build/$1.log
  { fits_system "$1" && fits_folder "$1"; } || rm -r "$folder"
  mkdir -p "$folder"
  echo "$system" >"$folder/system"
  echo "Building $2 ($1)" >&2
  if ! (cd "$here" && cmake --preset "$1" "${@:3}" && cmake --build --preset "$1" --target "$2") >"$log" 2>&1; then
    cat "$log" >&2
    return 1
  fi
}
