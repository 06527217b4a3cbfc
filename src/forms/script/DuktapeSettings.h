/* How Duktape is built: scripts may come from anybody, so they must end, and nest only as deep as the stack allows. */
#ifndef DUKTAPE_SETTINGS_H
#define DUKTAPE_SETTINGS_H

#ifdef __cplusplus
extern "C" {
#endif
int qox_is_script_out_of_time(void* heap_data); /* asked every few thousand steps */
int qox_is_stack_used_up(void);
#ifdef __cplusplus
}
#endif

#define DUK_USE_INTERRUPT_COUNTER
#define DUK_USE_EXEC_TIMEOUT_CHECK(heap_data) qox_is_script_out_of_time(heap_data)
#define DUK_USE_NATIVE_STACK_CHECK() qox_is_stack_used_up()
#undef DUK_USE_COMPILER_RECLIMIT
#define DUK_USE_COMPILER_RECLIMIT 500

#endif
