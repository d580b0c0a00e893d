/** Whether the element's code hasn't been loaded yet. */
const isLoadingElement = ({ localName, classList }: Element) =>
  localName.startsWith('kx-') && !classList.contains('kx-complete');

function call(element: Element, operation: string): void {
  const method: unknown = Reflect.get(element, operation);
  if (typeof method === 'function') method.call(element);
}

/**
 * Calls a method of one of the page's own elements as soon as that is ready. Does nothing if the element isn't in the
 * page.
 */
export function callPageElement(id: string, operation: string): void {
  const element = document.getElementById(id);
  if (!element) return;
  if (!isLoadingElement(element)) {
    call(element, operation);
    return;
  }
  // If the element never gets ready, the observer is released together with it.
  const classObserver = new MutationObserver(() => {
    if (isLoadingElement(element)) return;
    classObserver.disconnect();
    call(element, operation);
  });
  classObserver.observe(element, { attributeFilter: ['class'] });
}
