/**
 * Calls back when a fieldset around an element is disabled, which causes no event. Returns a function that stops this.
 */
export function onFieldsetDisabled(element: Element, callback: () => void): () => void {
  const observer = new MutationObserver(() => {
    if (element.closest('fieldset:disabled')) callback();
  });
  let fieldset = element.closest('fieldset');
  while (fieldset) {
    observer.observe(fieldset, { attributeFilter: ['disabled'] });
    fieldset = fieldset.parentElement?.closest('fieldset') ?? null;
  }
  return () => observer.disconnect();
}
