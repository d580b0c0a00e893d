/** "kx-button with id 'save'", as messages name an element. */
export function getElementInfo(element: Element | null | undefined): string {
  return element ? `${element.localName} with id '${element.id}'` : '';
}

/** Something is wrong with one element of a page, or with how it is used. */
export class KestrixElementError extends Error {
  constructor(
    readonly element: Element | null | undefined,
    message: string,
    options?: ErrorOptions,
  ) {
    super(element ? `${getElementInfo(element)}: ${message}` : message, options);
    this.name = 'KestrixElementError';
  }
}
