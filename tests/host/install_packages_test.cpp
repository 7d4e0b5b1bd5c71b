/*
 * Runs tools/install-packages against a made-up package database and checks which packages it
 * picks.
 */
#include "Shell.h"

#include <gtest/gtest.h>

// Of the packages of a system that the test describes. Nothing is installed.
TEST(InstallPackages, ChoosesThoseThatTheCompilerCannotUse)
{
    if (RunCommand("command -v dpkg-query").status != 0) GTEST_SKIP() << "this system has no Debian packages";
    // DPKG_ADMINDIR and PATH lead the script to the status file and the empty apt-get and sudo
    // made here. The first call, with an empty status, yields the full list to describe. Chosen
    // are packages that are absent (cmake), removed except for their settings (flex) or installed
    // only for another architecture (libicu-dev).
    const Outcome outcome = RunCommand(R"~(
mkdir bin info updates; printf '#!/bin/sh\n' >bin/apt-get; cp bin/apt-get bin/sudo; chmod +x bin/*
export DPKG_ADMINDIR=$PWD PATH=$PWD/bin:$PATH; : >status
choose() { ")~" PROJECT R"~(/tools/install-packages" tests 2>&1; }
describe() { printf 'Package: %s\nArchitecture: %s\nStatus: %b\nVersion: 1\nMaintainer: -\nDescription: -\n\n' "$@"; }
all=$(choose); own=$(dpkg --print-architecture); other=s390x
for package in ${all#Installing }; do
    case $package in
    cmake) ;;
    flex) describe $package $own 'deinstall ok config-files' ;;
    libicu-dev) describe $package $other 'install ok installed' ;;
    libexpat1-dev) for each in $own $other; do describe $package $each 'install ok installed\nMulti-Arch: same'; done ;;
    locales) describe $package all 'install ok installed' ;;
    *) describe $package $own 'install ok installed' ;;
    esac
done >status
choose)~");
    EXPECT_EQ(outcome.output, "Installing cmake flex libicu-dev\n") << outcome.error;
}
