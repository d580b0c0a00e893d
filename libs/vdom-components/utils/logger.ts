/** Writes to the console as it is, without a level. Callers begin with the name of their component. */
export const Logger: Pick<Console, 'error' | 'warn' | 'info' | 'log'> = globalThis.console;
