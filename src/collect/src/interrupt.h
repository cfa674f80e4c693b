// Ctrl-C, or SIGTERM, during a collection.
#pragma once

// From now on the first of these signals starts the clean-up of all runs, on a thread of its
// own, which ends the process. Further ones are ignored.
void catch_interrupts();

// To be called between the steps of a run. Once a clean-up has begun, it doesn't return: the
// run must neither go on nor end the process before that has done its work.
void wait_if_interrupted();
