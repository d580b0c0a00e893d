/** Describes an element for messages, as in "kx-button with id 'save'". */
export function getElementInfo(element: Element | null | undefined): string {
  return element ? `${element.localName} with id '${element.id}'` : '';
}

/** Error in an element of a page, or in how it is used. */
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
