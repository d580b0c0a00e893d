/** The console, for messages that can't or must not go to a log. */
export const printer: Pick<Console, 'log' | 'error'> = console;
