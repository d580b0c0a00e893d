/**
 * Marks the page as busy while some work is going on. Returns a function that ends this, or undefined while the field
 * isn't in the page.
 */
export type AddBusyState = (work: string) => (() => void) | undefined;
