import { validateURL } from '../../kernel/dom/validateUrl.ts';

/** Throws unless the URL is allowed for the help page of a field. */
export function checkSource(source: string): void {
  try {
    validateURL(source);
  } catch (error) {
    throw new Error(`${error}. The source option (${source}) is invalid.`, { cause: error });
  }
}
