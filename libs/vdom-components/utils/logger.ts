/** The console itself, without log levels. Callers begin their messages with the name of their component. */
export const Logger: Pick<Console, 'error' | 'warn' | 'info' | 'log'> = globalThis.console;
