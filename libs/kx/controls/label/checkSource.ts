import { validateURL } from '../../kernel/dom/validateUrl.ts';

/** Throws unless the address may lead from a field to a page of help. */
export function checkSource(source: string): void {
  try {
    validateURL(source);
  } catch (error) {
    throw new Error(`${error}. The source option (${source}) is invalid.`, { cause: error });
  }
}
