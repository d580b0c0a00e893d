/**
 * Keeps whoever waits for the page waiting while some work goes on, and returns what ends that. Returns nothing while the
 * field is not in a page.
 */
export type AddBusyState = (work: string) => (() => void) | undefined;
