/** The web view's console, for what cannot or shall not go to a log. */
export const printer: Pick<Console, 'log' | 'error'> = console;
