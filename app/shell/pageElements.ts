/** The code of the page's own elements may come after that of the first screen. */
const isOnItsWay = ({ localName, classList }: Element) =>
  localName.startsWith('kx-') && !classList.contains('kx-complete');

function call(element: Element, operation: string): void {
  const method: unknown = Reflect.get(element, operation);
  if (typeof method === 'function') method.call(element);
}

/**
 * Calls an operation of one of the page's own elements, as soon as that is ready. One that is not in the page has nothing
 * that it could concern.
 */
export function callPageElement(id: string, operation: string): void {
  const element = document.getElementById(id);
  if (!element) return;
  if (!isOnItsWay(element)) {
    call(element, operation);
    return;
  }
  // It ends with the element, should that never get ready.
  const classes = new MutationObserver(() => {
    if (isOnItsWay(element)) return;
    classes.disconnect();
    call(element, operation);
  });
  classes.observe(element, { attributeFilter: ['class'] });
}
