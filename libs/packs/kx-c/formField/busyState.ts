/** Keeps the page busy while some work goes on, and returns what ends that. Undefined while the field is not in a page. */
export type AddBusyState = (work: string) => (() => void) | undefined;
