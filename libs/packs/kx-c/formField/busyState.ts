/** Keeps the page busy during some work. Returns a function that ends it. Undefined while the field is not in a page. */
export type AddBusyState = (work: string) => (() => void) | undefined;
