/**
 * Calls an operation of one of the page's own elements. Elements that are not in the page, or not ready, have nothing open
 * that it could concern.
 */
export function callPageElement(id: string, operation: string): void {
  const element = document.getElementById(id);
  if (!element || !(operation in element)) return;
  const method: unknown = Reflect.get(element, operation);
  if (typeof method === 'function') method.call(element);
}
