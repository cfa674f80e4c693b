// Ctrl-C and SIGTERM, handled on a thread of their own, where any work can be done. So are SIGHUP
// and Ctrl-\ (SIGQUIT), unless the program handles them itself or ignores them, as under nohup.
#pragma once

// An embedding program may well have functions of these names.
namespace gorv::collect {

// The first of these signals calls the action with its number, which has to end the process;
// further ones are ignored. To be called again once something else has set handlers.
void on_interrupt(void (*action)(int));

// To be called between the steps of a run. Once the signal has come, it doesn't return: the run
// must neither go on nor end the process before the action has done its work.
void wait_if_interrupted();

} // namespace gorv::collect

using gorv::collect::on_interrupt;
using gorv::collect::wait_if_interrupted;
