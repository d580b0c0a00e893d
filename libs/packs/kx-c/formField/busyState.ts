/**
 * Marks the page as busy while some work is going on. Returns a function that ends the busy state, or undefined if the
 * field isn't in the page.
 */
export type AddBusyState = (work: string) => (() => void) | undefined;
