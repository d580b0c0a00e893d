const inside = 'kx-helper-element-in-dialog-with-accesskey';
const outside = 'kx-helper-element-with-accesskey';
const kept = 'data-kxaccesskey';

/**
 * Leaves only the access keys inside a dialog in force. Returns what gives back those that it took: with one dialog above
 * another, each takes what the one below has left.
 */
export function suspendAccessKeys(dialog: Element): () => void {
  const elements = [...document.querySelectorAll('[accesskey]')];
  const own = elements.filter((element) => dialog.contains(element));
  const taken = elements.filter((element) => !dialog.contains(element));
  for (const { classList } of own) classList.add(inside);
  for (const element of taken) {
    element.classList.add(outside);
    element.setAttribute(kept, element.getAttribute('accesskey') ?? '');
    element.removeAttribute('accesskey');
  }
  return () => {
    for (const { classList } of own) classList.remove(inside);
    for (const element of taken) {
      element.setAttribute('accesskey', element.getAttribute(kept) ?? '');
      element.removeAttribute(kept);
      element.classList.remove(outside);
    }
  };
}
