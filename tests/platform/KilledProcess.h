#pragma once

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

// Calls `save` again and again in a process of its own, and kills that so many microseconds after the first success.
template <class Save>
void KillWhileSaving(Save save, unsigned delay)
{
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    const pid_t child = fork();
    if (child == 0) {
        while (save() && write(ends[1], "1", 1) == 1) {
        }
        _exit(1);
    }
    close(ends[1]);
    char isSaved = 0;
    ASSERT_EQ(read(ends[0], &isSaved, 1), 1);
    usleep(delay);
    kill(child, SIGKILL);
    int status = 0;
    waitpid(child, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status));
    close(ends[0]);
}
